/*
 * Turns loosely written records into rows of one database. Each value is matched to a column and
 * becomes a cell, waits as a link in `pending`, or is noted in `unfit` for the builder; the
 * finished rows are then added in one go.
 */
import { addRows as addMadeRows } from "../../../database/engine/rows/addRows.ts";
import { defaultRowCells } from "../../../model/constructors.ts";
import { newId } from "../../../model/ids.ts";
import type { Column, Row } from "../../../model/records.ts";
import { isBlankValue, looseCellValue } from "../looseCells.ts";
import { parseRowIconCover, quoteSnippet } from "../toolRecords.ts";
import { planRecord } from "./planValues.ts";
import { isClosedToTools, NewTags, rowSpecialKeys } from "./rowValues.ts";
import type { WorkspaceBuilder } from "./workspaceBuilder.ts";

const valueText = (value: unknown) => (typeof value === "string" ? value : JSON.stringify(value));

/** Adds rows that map the names of properties to values. What they link to by title is for `finishLinks`. */
export function addRows(builder: WorkspaceBuilder, databaseId: string, rows: readonly unknown[]): void {
  if (rows.length === 0) return;
  const database = builder.get(databaseId);
  const { by, people } = builder.context;
  const tags = new NewTags();
  // Keeps the column found for a name, so 200 rows with the same five names ask the builder five
  // times, not 1000.
  const known = new Map<string, Column>();
  const columnNamed = (name: string) => {
    const column = known.get(name) ?? builder.column(database, name);
    known.set(name, column);
    return column;
  };

  const made = rows.map((entry): Row => {
    const values = planRecord(entry);
    const id = newId("row");
    const cells = defaultRowCells(database);
    for (const [name, value] of Object.entries(values)) {
      if (rowSpecialKeys.includes(name)) continue;
      const column = columnNamed(name);
      // Skipping a blank value leaves the default cell of the column in place.
      if (isClosedToTools(column) || isBlankValue(value)) continue;
      if (column.type === "relation") {
        // The row is not added yet, but its id is fixed already, so the link can name it.
        builder.pending.push({ databaseId: database.id, rowId: id, columnId: column.id, titles: value });
        continue;
      }
      const cell = looseCellValue(column, value, people);
      // A value that does not fit is reported with its column, and the row is still made, with the
      // default there.
      if (cell === undefined) builder.unfit.push(`${quoteSnippet(valueText(value))} (${column.name})`);
      else cells[column.id] = cell;
      if (cell !== undefined) tags.note(column, cell);
    }
    const { icon, cover } = parseRowIconCover(values);
    return {
      id,
      cells,
      ...(icon && { icon }),
      ...(cover && { cover }),
      createdAt: by.now,
      updatedAt: by.now,
      ...(by.userId !== undefined && { createdBy: by.userId }),
    };
  });
  // Tags come before the rows, so that no row is added with a tag its column lacks.
  builder.edits.update(database.id, (latest) => tags.addTo(latest));
  addMadeRows(builder.edits, database.id, made, by);
  builder.counts.rows += made.length;
}
