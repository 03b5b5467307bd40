import { mapShared } from "../../../model/mapShared.ts";
import type { Row } from "../../../model/records.ts";

export { mapCells } from "../../../model/properties/mapCells.ts";

/** Takes the entries of one property out of the rows. */
export function dropCells(rows: Row[], propertyId: string): Row[] {
  return mapShared(rows, (row) => {
    if (!Object.hasOwn(row.cells, propertyId)) return row;
    const { [propertyId]: _gone, ...cells } = row.cells;
    return { ...row, cells };
  });
}
