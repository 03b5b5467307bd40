import { cellFormOf } from "../../../model/kinds/propertyKinds.ts";
import type { CellValue, Column, DatabaseBlock, Row } from "../../../model/records.ts";
import { tagList } from "../../engine/cells/cellValues.ts";
import { isTagType } from "../../engine/properties/propertyTypes.ts";
import { cellForGroupKey, noGroupKey } from "../../engine/rows/grouping.ts";
import { moveById } from "../../engine/rows/moveById.ts";

/** The property whose values are the columns of the board. */
export function boardProperty({ columns, boardColumnId }: DatabaseBlock): Column | undefined {
  const tags = columns.filter(({ type }) => isTagType(type));
  return tags.find(({ id }) => id === boardColumnId) ?? tags[0];
}

/** A sort decides the order within the columns, unless it only orders the columns themselves. */
export function isSortedBoard({ columns, sort }: DatabaseBlock, property: Column): boolean {
  if (!columns.some(({ id }) => id === sort?.columnId)) return false;
  return sort?.columnId !== property.id || cellFormOf(property.type) === "multiselect";
}

/** Where a dragged card would land: beside another card, or at the end of a column. */
export interface CardPlace {
  key: string;
  rowId: string | null;
  after: boolean;
}

export const isSamePlace = (a: CardPlace | null, b: CardPlace | null) =>
  a?.key === b?.key && a?.rowId === b?.rowId && a?.after === b?.after;

/** Before which card of a column room is made for the dragged one; none while it lands elsewhere. */
export function slotIndex(
  cards: readonly Row[],
  key: string,
  place: CardPlace | null,
  draggedId: string | null,
): number {
  if (place?.key !== key) return -1;
  const at = cards.findIndex(({ id }) => id === place.rowId);
  const index = at === -1 ? cards.length : at + Number(place.after);
  // The dragged card has folded away: the room opens behind it.
  return cards[index]?.id === draggedId ? index + 1 : index;
}

interface CardDrop {
  property: Column;
  rowId: string;
  /** The columns that the card comes from and lands in. */
  from: string;
  to: string;
  place: CardPlace | null;
  /** The rows shown in the column that it lands in. */
  landing: readonly Row[];
  stamp(row: Row): Row;
}

/** Of several tags only the one of the column that the card leaves gives way to the new one. */
function cellAfterDrop({ property, from, to }: CardDrop, row: Row): CellValue {
  if (cellFormOf(property.type) !== "multiselect" || to === noGroupKey) return cellForGroupKey(property, to);
  const kept = tagList(property, row.cells[property.id]).filter((tag) => tag !== from || tag === to);
  return kept.includes(to) ? kept : [...kept, to];
}

/** A card dropped on a column: its row takes the column's value and, where nothing sorts them, its place. */
export function dropCard(database: DatabaseBlock, drop: CardDrop): DatabaseBlock {
  const { property, rowId, to, place, landing, stamp } = drop;
  const row = database.rows.find(({ id }) => id === rowId);
  if (!row) return database;
  const moved = stamp({ ...row, cells: { ...row.cells, [property.id]: cellAfterDrop(drop, row) } });
  const rows = database.rows.map((other) => (other === row ? moved : other));
  if (isSortedBoard(database, property) || place?.key !== to) return { ...database, rows };
  const last = landing.findLast(({ id }) => id !== rowId)?.id;
  const anchor = place.rowId ?? last;
  const isBehind = place.rowId === null || place.after;
  return { ...database, rows: (anchor && moveById(rows, rowId, anchor, isBehind)) || rows };
}
