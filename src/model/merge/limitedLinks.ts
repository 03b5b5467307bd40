import { idList } from "../databaseIndex.ts";
import { mapShared } from "../mapShared.ts";
import type { Column, DatabaseBlock, Row } from "../records.ts";
import { finderIn, isSameList } from "./mergeLists.ts";

export const hasOneLink = ({ type, relationLimit }: Column) => type === "relation" && relationLimit === "one";

/** Of two versions of a row the one changed last, whichever of them is the local one. */
function laterOf(row: Row, other: Row, id: string): Row {
  const lead = (row.updatedAt ?? 0) - (other.updatedAt ?? 0);
  return lead > 0 || (lead === 0 && idList(row.cells[id]).join() < idList(other.cells[id]).join())
    ? row
    : other;
}

/**
 * Lists of links are joined. Where a row has one at most, and both sides chose another, that of the row changed last
 * stays. `PairedRelations` then tells the other side of the relation.
 */
export function keepLinkLimits(
  merged: DatabaseBlock,
  local: DatabaseBlock,
  remote: DatabaseBlock,
): DatabaseBlock {
  const limited = merged.columns.filter(hasOneLink);
  if (limited.length === 0 || merged.rows === local.rows || merged.rows === remote.rows) return merged;
  const [here, there] = [finderIn(local.rows), finderIn(remote.rows)];
  const rows = mapShared(merged.rows, (row) => {
    const [own, other] = [here(row.id), there(row.id)];
    if (!own || !other || row === own || row === other) return row;
    const chosen = limited.flatMap(({ id }) => {
      const links = idList(row.cells[id]);
      const isJoined = [own, other].every(({ cells }) => !isSameList(idList(cells[id]), links));
      return isJoined && links.length > 1 ? [[id, laterOf(own, other, id).cells[id]]] : [];
    });
    return chosen.length > 0 ? { ...row, cells: { ...row.cells, ...Object.fromEntries(chosen) } } : row;
  });
  return rows === merged.rows ? merged : { ...merged, rows };
}
