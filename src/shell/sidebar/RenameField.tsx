import { useEffect, useRef } from "react";
import { usePageLeaving } from "../../ui/fields/usePageLeaving.ts";
import { isImeKey } from "../../ui/shortcuts/keyCombos.ts";

/** Edits a page's title in its row. Enter, and leaving the field, keep the text; Escape gives it up. */
export function RenameField({
  title,
  onRename,
  onEnd,
}: {
  title: string;
  onRename(title: string): void;
  onEnd(): void;
}) {
  const field = useRef<HTMLInputElement>(null);
  const isGivenUp = useRef(false);
  useEffect(() => {
    // A menu that closes gives the focus back first.
    const timer = setTimeout(() => {
      field.current?.focus();
      field.current?.select();
    });
    return () => clearTimeout(timer);
  }, []);

  const store = () => {
    if (field.current && !isGivenUp.current) onRename(field.current.value);
  };
  usePageLeaving(store);
  return (
    <input
      ref={field}
      dir="auto"
      className="tree-rename"
      aria-label="Page title"
      defaultValue={title}
      onClick={(event) => event.stopPropagation()}
      onKeyDown={(event) => {
        event.stopPropagation();
        if (isImeKey(event.nativeEvent)) return;
        if (event.key === "Escape") isGivenUp.current = true;
        if (event.key === "Escape" || event.key === "Enter") event.currentTarget.blur();
      }}
      onBlur={() => {
        store();
        onEnd();
      }}
    />
  );
}
