import { mapShared } from "../mapShared.ts";
import type { DatabaseBlock } from "../records.ts";

/** Makes a two-way relation one-way. */
export function withoutPair(database: DatabaseBlock, propertyId: string): DatabaseBlock {
  const columns = mapShared(database.columns, (column) => {
    if (column.id !== propertyId || column.relationPairColumnId === undefined) return column;
    const { relationPairColumnId: _pair, ...rest } = column;
    return rest;
  });
  return columns === database.columns ? database : { ...database, columns };
}
