import { cloneBlocks } from "../../../model/blocks/cloneBlock.ts";
import { nextRowNumberOf } from "../../../model/blocks/databases.ts";
import { newId } from "../../../model/ids.ts";
import type { DatabaseEdits } from "../../../model/operations/databases.ts";
import type { DatabaseBlock, Row } from "../../../model/records.ts";
import { mirrorLinks, withoutTakenLinks } from "../relations/rowLinks.ts";
import { findRow } from "./findRow.ts";
import { insertRowBelow } from "./newRow.ts";
import type { Signature } from "./stampRow.ts";

/** One of the rows of a database, or one of its row templates. */
export interface RowOrTemplate {
  rowId: string;
  template?: boolean;
}

/** Changes a row or template as it is by now; nothing when it is gone or the change leaves it as it is. */
export function changeRow(
  database: DatabaseBlock,
  { rowId, template }: RowOrTemplate,
  change: (row: Row) => Row,
): DatabaseBlock {
  const list = template ? "templates" : "rows";
  const entries = database[list] ?? [];
  const index = entries.findIndex(({ id }) => id === rowId);
  const row = entries[index];
  const next = row && change(row);
  return next && next !== row ? { ...database, [list]: entries.with(index, next) } : database;
}

export function removeRows(database: DatabaseBlock, ids: ReadonlySet<string>): DatabaseBlock {
  const rows = database.rows.filter(({ id }) => !ids.has(id));
  return rows.length === database.rows.length ? database : { ...database, rows };
}

/** Removes a row or template; new rows no longer begin with a template that is gone. */
export function removeRow(database: DatabaseBlock, { rowId, template }: RowOrTemplate): DatabaseBlock {
  const isOther = ({ id }: Row) => id !== rowId;
  if (!template) return removeRows(database, new Set([rowId]));
  const { defaultTemplateId, ...rest } = database;
  return {
    ...rest,
    templates: database.templates?.filter(isOther),
    ...(defaultTemplateId !== undefined && defaultTemplateId !== rowId && { defaultTemplateId }),
  };
}

/** The same content under ids of its own. */
function copyOf(row: Row): Row {
  const { blocks } = row;
  const id = newId("row");
  return { ...row, id, ...(blocks && { blocks: cloneBlocks(blocks, { from: row.id, to: id }) }) };
}

/** Puts a copy behind the templates. */
export function duplicateTemplate(database: DatabaseBlock, template: Row): [DatabaseBlock, Row] {
  const copy = copyOf(template);
  return [{ ...database, templates: [...(database.templates ?? []), copy] }, copy];
}

/**
 * Puts a copy right below a row, and answers its id. What was said about the original
 * stays there. The other sides of its relations hear of the copy, as far as they can belong to two rows.
 */
export function duplicateRow(
  databases: DatabaseEdits,
  databaseId: string,
  rowId: string,
  by: Signature,
): string | undefined {
  const database = databases.get(databaseId);
  const row = database && findRow(database, rowId);
  if (!row) return undefined;
  const { comments: _said, createdBy: _maker, updatedBy: _editor, ...same } = copyOf(row);
  const { userId, now } = by;
  const made = { createdAt: now, updatedAt: now, ...(userId !== undefined && { createdBy: userId }) };
  const copy = { ...same, ...made, number: nextRowNumberOf(database) };
  const linked = withoutTakenLinks(databases, databaseId, copy);
  databases.update(databaseId, (latest) => insertRowBelow(latest, linked, rowId));
  mirrorLinks(databases, databaseId, [copy.id], by);
  return copy.id;
}
