import type { Column, Row } from "../../model/records.ts";
import { ComputedCell } from "./ComputedCell.tsx";
import type { CellHost } from "./cellHost.ts";

export interface CardPropertyProps {
  view: Pick<CellHost, "cellOf">;
  row: Row;
  column: Column;
}

/** One property of a row on a card or a line, to read; draws nothing for a cell without a value. */
export function CardProperty({ view, row, column }: CardPropertyProps) {
  const result = view.cellOf(row, column);
  const { value } = result;
  const isBlank = value === null || value === "" || (Array.isArray(value) && value.length === 0);
  if (!result.error && (isBlank || value === false)) return null;
  return (
    <span data-tip={column.name} translate="no">
      <ComputedCell result={result} column={column} />
    </span>
  );
}
