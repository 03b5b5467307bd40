import { coerceCellValue } from "../../../src/ai/mcp/coerceCellValue.ts";
import { isClosedToTools, NewTags } from "../../../src/ai/tools/build/rowValues.ts";
import { WorkspaceBuilder } from "../../../src/ai/tools/build/workspaceBuilder.ts";
import { isBlankValue } from "../../../src/ai/tools/looseCells.ts";
import { RowNames, readLinks } from "../../../src/ai/tools/relatedRows.ts";
import type { ToolContext } from "../../../src/ai/tools/tool.ts";
import { setRelationCells } from "../../../src/database/engine/relations/setRelationCell.ts";
import { removeRows } from "../../../src/database/engine/rows/rowEdits.ts";
import { stampRow } from "../../../src/database/engine/rows/stampRow.ts";
import { indexDatabases } from "../../../src/model/databaseIndex.ts";
import type { Column, DatabaseBlock, Row, Workspace } from "../../../src/model/records.ts";

export interface RowChange {
  id: string;
  /** By name; null and empty texts clear. */
  properties: Record<string, unknown>;
}

export interface UpdatedRows {
  updated: string[];
  /** What was named and is not there: rows, and titles in relations. */
  unmatched: string[];
}

/** Sets cells of rows that are named by their ids. */
export function updateRowsById(
  workspace: Workspace,
  databaseId: string,
  changes: readonly RowChange[],
  context: ToolContext,
): [Workspace, UpdatedRows] {
  const builder = new WorkspaceBuilder(workspace, context);
  const index = indexDatabases(workspace.pages);
  const database = builder.get(databaseId);
  const rows = new Map(database.rows.map((row) => [row.id, row]));
  const tags = new NewTags();
  const names = new Map<string, RowNames | null>();
  const links = new Map<string, Map<string, string[]>>();
  const updated = new Set<string>();
  const unmatched: string[] = [];

  const relatedTo = ({ relationDatabaseId: id = "" }: Column): RowNames | null => {
    const known = names.get(id);
    if (known !== undefined) return known;
    const related = index.get(id);
    // What needs the notes password names no rows.
    const found = related && !related.isLocked ? new RowNames(related.block) : null;
    names.set(id, found);
    return found;
  };
  const link = (row: Row, column: Column, value: unknown) => {
    const named = isBlankValue(value)
      ? { ids: [], unmatched: [] }
      : readLinks(column, value, relatedTo(column));
    if (!named) return;
    unmatched.push(...named.unmatched);
    // Of names that no row has nothing could be linked in place of what is there.
    if (named.ids.length === 0 && named.unmatched.length > 0) return;
    const cells = links.get(column.id) ?? new Map<string, string[]>();
    links.set(column.id, cells.set(row.id, named.ids));
  };

  for (const { id, properties } of changes) {
    const row = rows.get(id);
    if (!row) {
      unmatched.push(id);
      continue;
    }
    const cells = { ...row.cells };
    for (const [name, value] of Object.entries(properties)) {
      const column = builder.column(database, name);
      if (isClosedToTools(column)) continue;
      if (column.type === "relation") {
        link(row, column, value);
        continue;
      }
      const cell = coerceCellValue(column, value, context.people, cells[column.id]);
      if (cell === undefined) delete cells[column.id];
      else {
        cells[column.id] = cell;
        tags.note(column, cell);
      }
    }
    rows.set(id, stampRow({ ...row, cells }, context.by));
    updated.add(id);
  }

  const write = (latest: DatabaseBlock): DatabaseBlock =>
    tags.addTo({ ...latest, rows: latest.rows.map((row) => rows.get(row.id) ?? row) });
  if (updated.size > 0) builder.edits.update(databaseId, write);
  for (const [propertyId, cells] of links)
    setRelationCells(builder.edits, { databaseId, propertyId }, cells, context.by);
  return [builder.commit()[0], { updated: [...updated], unmatched }];
}

/** Deletes rows; sub-pages that were linked from their pages alone go to the trash. */
export function deleteRowsById(
  workspace: Workspace,
  databaseId: string,
  ids: readonly string[],
  context: ToolContext,
): [Workspace, { deleted: number }] {
  const builder = new WorkspaceBuilder(workspace, context);
  const { rows } = builder.get(databaseId);
  const wanted = new Set(ids);
  builder.edits.update(databaseId, (latest) => removeRows(latest, wanted));
  return [builder.commit()[0], { deleted: rows.filter(({ id }) => wanted.has(id)).length }];
}
