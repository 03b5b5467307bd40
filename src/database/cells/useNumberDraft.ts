import type { CellValue } from "../../model/records.ts";
import { plainNumberText } from "../engine/cells/numberFormat.ts";
import { readTypedNumber } from "./typedNumber.ts";
import { useCellDraft } from "./useCellDraft.ts";

/** A field for a number, which shows and reads it as people of the country write it. */
export function useNumberDraft(value: CellValue | undefined, onChange: (value: number | "") => void) {
  const read = (typed: string) => {
    const number = readTypedNumber(typed);
    return number === undefined ? undefined : plainNumberText(number);
  };
  return useCellDraft(plainNumberText(value), read, (shown) =>
    onChange(readTypedNumber(String(shown)) ?? ""),
  );
}
