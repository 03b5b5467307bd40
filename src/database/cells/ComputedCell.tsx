import { valueToText } from "../../formula/values/valueToText.ts";
import type { Column } from "../../model/records.ts";
import type { CellResult } from "../engine/cellResult.ts";

export interface ComputedCellProps {
  result: CellResult;
  column: Column;
}

/** The value of a formula, a rollup or a stamp, to read; of one that failed, what is wrong. */
export function ComputedCell({ result }: ComputedCellProps) {
  return <span dir="auto">{result.error ?? valueToText(result.value)}</span>;
}
