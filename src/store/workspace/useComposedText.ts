import { type ChangeEvent, type CompositionEvent, useState } from "react";
import { keepCaret } from "../../ui/fields/keepCaret.ts";
import { merging } from "../merging.ts";

type Field = HTMLInputElement | HTMLTextAreaElement;

interface ComposedText {
  /** What the field shows. */
  text: string;
  /** What it showed when others last changed the stored text, and what they made of that. */
  base: string;
  theirs: string;
}

const joinTheirs = ({ text, base, theirs }: ComposedText): string =>
  // Before this code is here, nothing that others write reaches the page.
  base === theirs ? text : (merging.part?.mergeWords(base, text, theirs) ?? text);

/**
 * The text of a field that stores each letter. A change from outside would break off what an input method is
 * composing there: the field shows it once that has ended, and what is stored meanwhile holds the words of both.
 */
export function useComposedText(stored: string, write: (text: string) => void) {
  const [composed, setComposed] = useState<ComposedText | null>(null);
  const goOn = (now: ComposedText, text: string): ComposedText => {
    const isOwn = joinTheirs(now) === stored;
    return isOwn ? { ...now, text } : { text, base: now.text, theirs: stored };
  };
  return {
    value: composed?.text ?? stored,
    onChange: ({ target: { value } }: ChangeEvent<Field>) => {
      const next = composed && goOn(composed, value);
      setComposed(next);
      write(next ? joinTheirs(next) : value);
    },
    onCompositionStart: () => {
      void merging.fetch().catch(() => {});
      setComposed({ text: stored, base: stored, theirs: stored });
    },
    onCompositionEnd: ({ currentTarget: { value } }: CompositionEvent<Field>) => {
      if (!composed) return;
      const text = joinTheirs(goOn(composed, value));
      keepCaret();
      setComposed(null);
      if (text !== stored) write(text);
    },
  };
}
