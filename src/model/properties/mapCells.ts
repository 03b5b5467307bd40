import { mapShared } from "../mapShared.ts";
import type { CellValue, Row } from "../records.ts";

/** Changes what the rows hold for one property; rows whose cell stays the same are the same objects. */
export function mapCells(
  rows: Row[],
  propertyId: string,
  change: (cell: CellValue | undefined) => CellValue | undefined,
): Row[] {
  return mapShared(rows, (row) => {
    const cell = row.cells[propertyId];
    const changed = change(cell);
    return changed === cell ? row : { ...row, cells: { ...row.cells, [propertyId]: changed } };
  });
}
