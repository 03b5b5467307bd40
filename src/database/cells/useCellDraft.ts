import {
  type ChangeEvent,
  type KeyboardEvent,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { diffRegion } from "../../model/merge/diffRegion.ts";
import type { CellValue } from "../../model/records.ts";
import { isPlainKey } from "../../ui/shortcuts/keyCombos.ts";
import { plainCellText } from "../engine/cells/cellValues.ts";

/** Without a letter for so long, what was typed is stored although the cell still has the focus. */
const restTime = 600;
/** So often it is stored while somebody types on. */
const longestWait = 3000;

interface Draft {
  text: string;
  /** The text of the stored cell that this was written from. */
  base: string;
}

/** What a field of one line shows: by itself it would join the words on either side of a line break. */
export const inOneLine = (text: string): string => text.replace(/\r?\n/g, " ");

/** What somebody made of a text in such a field, with the line breaks that it doesn't show. */
function withLineBreaks(text: string, typed: string): string {
  const lines = text.replace(/\r\n/g, "\n");
  const { start, end, text: added } = diffRegion(inOneLine(lines), typed);
  return lines.slice(0, start) + added + lines.slice(end);
}

/** Joins what is typed with what others stored meanwhile, both written from one base. */
type JoinTexts = (base: string, typed: string, stored: string) => string;
const keepTyped: JoinTexts = (_base, typed) => typed;

type Field = HTMLInputElement | HTMLTextAreaElement;

/**
 * The text of a cell while it is written. It is stored when the typing rests and when the cell is left, not
 * with every letter: each would filter and sort the rows anew, and the row could jump away meanwhile. `read`
 * answers nothing for a text that the cell cannot hold. What others store meanwhile is joined with it as it is
 * where two devices meet: `join` tells how for texts, and without it the value that is being typed stays.
 */
export function useCellDraft(
  stored: CellValue | undefined,
  read: (text: string) => CellValue | undefined,
  write: (value: CellValue) => void,
  join = keepTyped,
) {
  const [draft, setDraft] = useState<Draft | null>(null);
  /** A cell that is left may go before it is drawn again, and would be stored twice. */
  const isStored = useRef(false);
  const isComposing = useRef(false);
  const storedText = plainCellText(stored);

  /** The draft as it goes on from what is stored now. */
  const follow = (now: Draft): Draft => {
    const { text, base } = now;
    if (base === storedText) return now;
    const value = read(text);
    const typed = value === undefined ? undefined : plainCellText(value);
    if (typed === storedText) return { text, base: storedText };
    return { text: typed === base ? storedText : join(base, text, storedText), base: storedText };
  };
  /** Whether there was something to store. */
  const store = (): boolean => {
    if (!draft || isStored.current) return false;
    const value = read(follow(draft).text);
    if (value === undefined || plainCellText(value) === storedText) return false;
    isStored.current = true;
    write(value);
    return true;
  };

  /** What a keyboard is still composing must not change under it. */
  const followStored = useEffectEvent(() => {
    if (draft && !isComposing.current) setDraft(follow(draft));
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: undo or somebody else changed the cell
  useLayoutEffect(() => followStored(), [storedText]);

  /** What is half composed is no word yet: stored, it would be joined with the word that it becomes. */
  const storeInTime = useEffectEvent(() => {
    if (!isComposing.current) store();
  });
  /** Nobody knows whether the page will be seen again, so it keeps what stands there. */
  const storeInLeaving = useEffectEvent(() => {
    // Whoever composes on does so from what is stored now.
    if (store() && draft && isComposing.current) setDraft({ text: draft.text, base: draft.text });
  });
  useEffect(() => {
    if (!draft) return;
    const timer = setTimeout(() => storeInTime(), restTime);
    return () => clearTimeout(timer);
  }, [draft]);
  const isWritten = draft !== null;
  useEffect(() => {
    if (!isWritten) return;
    const timer = setInterval(() => storeInTime(), longestWait);
    const onLeaving = () => storeInLeaving();
    // Before the workspace hears of it, and keeps its last words.
    window.addEventListener("pagehide", onLeaving, true);
    document.addEventListener("visibilitychange", onLeaving, true);
    return () => {
      clearInterval(timer);
      window.removeEventListener("pagehide", onLeaving, true);
      document.removeEventListener("visibilitychange", onLeaving, true);
    };
  }, [isWritten]);
  useEffect(() => () => storeInLeaving(), []);

  return {
    value: draft?.text ?? storedText,
    onChange: ({ target }: ChangeEvent<Field>) => {
      isStored.current = false;
      const { text, base } = draft ?? { text: storedText, base: storedText };
      const isOneLine = target instanceof HTMLInputElement && text.includes("\n");
      setDraft({ text: isOneLine ? withLineBreaks(text, target.value) : target.value, base });
    },
    onBlur: () => {
      isComposing.current = false;
      store();
      setDraft(null);
    },
    onKeyDown: (event: KeyboardEvent<Field>) => {
      // Undo takes back what was typed last, so that has to be stored first.
      if (!isPlainKey(event) && !isComposing.current) store();
    },
    onCompositionStart: () => {
      isComposing.current = true;
    },
    onCompositionEnd: () => {
      isComposing.current = false;
      // A new draft, for which the time to store it begins.
      if (draft) setDraft({ ...follow(draft) });
    },
  };
}
