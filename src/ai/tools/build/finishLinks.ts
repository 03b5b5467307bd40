import { setRelationCells } from "../../../database/engine/relations/setRelationCell.ts";
import { findRow } from "../../../database/engine/rows/findRow.ts";
import { idList } from "../../../model/databaseIndex.ts";
import type { Column, DatabaseBlock } from "../../../model/records.ts";
import { RowNames, readLinks } from "../relatedRows.ts";
import type { PendingLink, WorkspaceBuilder } from "./workspaceBuilder.ts";

/** Looks for rows by their titles, and notes on the builder which titles led nowhere. */
class LinkReader {
  readonly #names = new Map<string, RowNames>();

  constructor(readonly builder: WorkspaceBuilder) {}

  read(column: Column, titles: unknown): string[] {
    const { edits, unmatched, surplus } = this.builder;
    const { name, relationDatabaseId: targetId = "" } = column;
    const target = edits.get(targetId) && this.builder.get(targetId);
    const links = readLinks(column, titles, target ? this.#namesIn(target) : null);
    if (!links) return [];
    const place = target ? `in ${target.title || "Untitled"}` : `"${name}" links to no database`;
    unmatched.push(...links.unmatched.map((title) => `${title} (${place})`));
    surplus.push(...links.surplus.map((title) => `${title} (${name})`));
    return links.ids;
  }

  #namesIn(target: DatabaseBlock): RowNames {
    // Links change no titles, so that one list serves for all of them.
    const names = this.#names.get(target.id) ?? new RowNames(target);
    this.#names.set(target.id, names);
    return names;
  }
}

/** What the rows link to by one property, with the links that they keep. */
function linksOf(
  reader: LinkReader,
  database: DatabaseBlock,
  column: Column,
  pending: readonly PendingLink[],
) {
  const links = new Map<string, Set<string>>();
  const isOne = column.relationLimit === "one";
  for (const { rowId, titles, isWhole } of pending) {
    const ids = reader.read(column, titles);
    if (ids.length === 0) continue;
    const kept = isWhole ? [] : idList(findRow(database, rowId)?.cells[column.id]);
    const before = isOne ? [] : (links.get(rowId) ?? kept);
    links.set(rowId, new Set([...before, ...ids]));
  }
  // Rows of one database are linked from both sides by the same property, which the list of neither may contradict.
  const isWithin = column.relationDatabaseId === database.id && !column.relationPairColumnId;
  if (isWithin && !isOne) for (const [rowId, ids] of links) for (const id of ids) links.get(id)?.add(rowId);
  return links;
}

/** Links all rows that were named by their titles, once every row of the call is there. */
export function finishLinks(builder: WorkspaceBuilder): void {
  const reader = new LinkReader(builder);
  const groups = new Map<string, PendingLink[]>();
  for (const link of builder.pending.splice(0)) {
    const group = groups.get(link.columnId);
    if (group) group.push(link);
    else groups.set(link.columnId, [link]);
  }
  for (const [propertyId, group] of groups) {
    const databaseId = group[0]?.databaseId ?? "";
    const database = builder.get(databaseId);
    const column = database.columns.find(({ id }) => id === propertyId);
    if (!column) continue;
    const links = linksOf(reader, database, column, group);
    setRelationCells(builder.edits, { databaseId, propertyId }, links, builder.context.by);
  }
}
