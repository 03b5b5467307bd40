import { useRef, useState } from "react";
import { usePageLeaving } from "../../../ui/fields/usePageLeaving.ts";
import { useLayer } from "../../../ui/layers.ts";
import { isImeKey } from "../../../ui/shortcuts/keyCombos.ts";

interface OptionNameInputProps {
  option: string;
  /** All options, since no two can have the same name. */
  siblings: readonly string[];
  onRename(name: string): void;
}

/** The name of an option; what cannot be its name is taken back when the field is left. */
export function OptionNameInput({ option, siblings, onRename }: OptionNameInputProps) {
  const field = useRef<HTMLInputElement>(null);
  const [draft, setDraft] = useState<string | null>(null);
  const isGivenUp = useRef(false);
  const text = draft ?? option;

  /** The menu around the field takes the focus, so that the keys still lead on. */
  const leave = () => field.current?.closest<HTMLElement>('[tabindex="-1"]')?.focus();
  const commit = () => {
    const name = text.trim();
    const isTaken = siblings.some((other) => other !== option && other.toLowerCase() === name.toLowerCase());
    setDraft(null);
    if (!isGivenUp.current && name && name !== option && !isTaken) onRename(name);
    isGivenUp.current = false;
  };
  usePageLeaving(commit);
  useLayer(() => {
    isGivenUp.current = true;
    leave();
  }, text !== option);

  return (
    <input
      ref={field}
      type="text"
      dir="auto"
      className="option-name"
      aria-label="Option name"
      value={text}
      onChange={(event) => setDraft(event.target.value)}
      onBlur={commit}
      onKeyDown={(event) => {
        if (event.key === "Enter" && !isImeKey(event.nativeEvent)) leave();
      }}
    />
  );
}
