import { mirrorLinks, withoutTakenLinks } from "../../database/engine/relations/rowLinks.ts";
import { findRow } from "../../database/engine/rows/findRow.ts";
import { insertRowBelow, nextRowNumberOf } from "../../database/engine/rows/newRow.ts";
import { stampRow } from "../../database/views/cellEdits.ts";
import { cloneBlocks } from "../../model/blocks/cloneBlock.ts";
import { idList } from "../../model/databaseIndex.ts";
import { newId } from "../../model/ids.ts";
import type { DatabaseEdits } from "../../model/operations/databases.ts";
import { isEditableColumn } from "../../model/pageRules.ts";
import type { Column, DatabaseBlock, Row } from "../../model/records.ts";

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

/** Removes a row or template; new rows no longer begin with a template that is gone. */
export function removeRow(database: DatabaseBlock, { rowId, template }: RowOrTemplate): DatabaseBlock {
  const isOther = ({ id }: Row) => id !== rowId;
  if (!template) return { ...database, rows: database.rows.filter(isOther) };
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
  return { ...row, id: newId("row"), ...(blocks && { blocks: cloneBlocks(blocks) }) };
}

/** Puts a copy behind the templates. */
export function duplicateTemplate(database: DatabaseBlock, template: Row): [DatabaseBlock, Row] {
  const copy = copyOf(template);
  return [{ ...database, templates: [...(database.templates ?? []), copy] }, copy];
}

/**
 * Puts a copy right below a row, made now by somebody, and answers its id. What was said about the original
 * stays there. The other sides of its relations hear of the copy, as far as they can belong to two rows.
 */
export function duplicateRow(
  databases: DatabaseEdits,
  databaseId: string,
  rowId: string,
  userId: string | undefined,
  now = Date.now(),
): string | undefined {
  const database = databases.get(databaseId);
  const row = database && findRow(database, rowId);
  if (!row) return undefined;
  const { comments: _said, createdBy: _maker, updatedBy: _editor, ...same } = copyOf(row);
  const made = { createdAt: now, updatedAt: now, ...(userId !== undefined && { createdBy: userId }) };
  const copy = { ...same, ...made, number: nextRowNumberOf(database) };
  const linked = withoutTakenLinks(databases, databaseId, copy);
  databases.update(databaseId, (latest) => insertRowBelow(latest, linked, rowId));
  mirrorLinks(databases, databaseId, copy.id, stampRow);
  return copy.id;
}

/** The properties on the page of a row, below its title. */
export function propertiesOnPage({ columns }: DatabaseBlock, row: Row, isTemplate: boolean): Column[] {
  return columns.slice(1).filter((column) => {
    if (isTemplate && !isEditableColumn(column)) return false;
    if (column.pageVisibility === "hide") return false;
    return column.pageVisibility !== "hide_empty" || idList(row.cells[column.id]).length > 0;
  });
}
