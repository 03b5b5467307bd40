/*
 * Fits the general cell draft to numbers: texts are read and written by the rules of the region,
 * and one that is no number is refused with a message when the field is left.
 */
import type { CellValue } from "../../model/records.ts";
import { plainNumberText } from "../engine/cells/numberFormat.ts";
import { readTypedNumber } from "./typedNumber.ts";
import { useCellDraft } from "./useCellDraft.ts";
import { useRefusal } from "./useRefusal.ts";

/** A field for a number, which shows and reads it as people of the country write it. */
export function useNumberDraft(value: CellValue | undefined, onChange: (value: number | "") => void) {
  const read = (typed: string) => {
    const number = readTypedNumber(typed);
    return number === undefined ? undefined : plainNumberText(number);
  };
  const stored = plainNumberText(value);
  const refuse = useRefusal();
  const draft = useCellDraft(stored, read, (shown) => onChange(readTypedNumber(String(shown)) ?? ""));
  return {
    ...draft,
    onBlur() {
      // `draft.onBlur` stores nothing for such a text and drops it, so the message tells why it is
      // gone.
      if (draft.value !== stored && read(draft.value) === undefined) refuse("number");
      draft.onBlur();
    },
  };
}
