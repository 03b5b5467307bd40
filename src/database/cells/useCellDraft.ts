import { type ChangeEvent, type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from "react";
import type { CellValue } from "../../model/records.ts";
import { isPlainKey } from "../../ui/shortcuts/keyCombos.ts";
import { plainCellText } from "../engine/cells/cellValues.ts";

/** Without a letter for so long, what was typed is stored although the cell still has the focus. */
const restTime = 600;

interface Draft {
  text: string;
  /** The text of the stored cell over which this is written. */
  over: string;
}

/** What a field of one line shows: by itself it would join the words on either side of a line break. */
export const inOneLine = (text: string): string => text.replace(/\r?\n/g, " ");

type Field = HTMLInputElement | HTMLTextAreaElement;

/**
 * The text of a cell while it is written. It is stored when the typing rests and when the cell is left, not
 * with every letter: each would filter and sort the rows anew, and the row could jump away meanwhile. `read`
 * answers nothing for a text that the cell cannot hold.
 */
export function useCellDraft(
  stored: CellValue | undefined,
  read: (text: string) => CellValue | undefined,
  write: (value: CellValue) => void,
) {
  const [draft, setDraft] = useState<Draft | null>(null);
  /** A cell that is left may go before it is drawn again, and would be stored twice. */
  const isStored = useRef(false);
  const storedText = plainCellText(stored);
  // Undo or somebody else changed the cell meanwhile: what is stored now shows.
  const isCurrent = draft && (draft.over === storedText || plainCellText(read(draft.text)) === storedText);
  const text = isCurrent ? draft.text : storedText;

  const store = () => {
    const value = isCurrent && !isStored.current ? read(text) : undefined;
    if (value === undefined || plainCellText(value) === storedText) return;
    isStored.current = true;
    write(value);
    setDraft({ text, over: plainCellText(value) });
  };
  const storeNow = useEffectEvent(store);
  useEffect(() => {
    if (!draft) return;
    const onRest = () => storeNow();
    const timer = setTimeout(onRest, restTime);
    // Before the workspace hears of it, and keeps its last words.
    window.addEventListener("pagehide", onRest, true);
    document.addEventListener("visibilitychange", onRest, true);
    return () => {
      clearTimeout(timer);
      window.removeEventListener("pagehide", onRest, true);
      document.removeEventListener("visibilitychange", onRest, true);
    };
  }, [draft]);
  useEffect(() => () => storeNow(), []);

  return {
    value: text,
    onChange: ({ target }: ChangeEvent<Field>) => {
      isStored.current = false;
      setDraft({ text: target.value, over: storedText });
    },
    onBlur: () => {
      store();
      setDraft(null);
    },
    onKeyDown: (event: KeyboardEvent<Field>) => {
      // Undo takes back what was typed last, so that has to be stored first.
      if (!isPlainKey(event)) store();
    },
  };
}
