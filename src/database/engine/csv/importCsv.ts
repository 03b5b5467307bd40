import { newId } from "../../../model/ids.ts";
import type { CellValue, Column, DatabaseBlock, Row } from "../../../model/records.ts";
import { tagList } from "../cells/cellValues.ts";
import { isDerivedProperty, isTagType } from "../properties/propertyTypes.ts";
import { addOptions } from "../properties/tagOptions.ts";
import { nextRowNumberOf, type RowMaking } from "../rows/newRow.ts";
import { parseCsv } from "./parseCsv.ts";

/**
 * The place of the property that each column of the file fills, and all properties with those made for it.
 * The first column names the rows, whatever it is called.
 */
function placeColumns(headings: readonly string[], known: readonly Column[]) {
  const columns = [...known];
  const places = headings.map((heading, index) => {
    if (index === 0) return 0;
    const name = heading.trim();
    // A second column may have the name of the title property; it must not take the place of the first.
    const place = columns.findIndex(
      (column, at) => at > 0 && column.name.toLowerCase() === name.toLowerCase(),
    );
    if (place !== -1 && name !== "") return place;
    return (
      columns.push({ id: newId("col"), name: name || `Column ${index + 1}`, type: "text", width: 180 }) - 1
    );
  });
  return { columns, places };
}

function readField(column: Column, field: string): CellValue | undefined {
  if (isDerivedProperty(column)) return undefined;
  switch (column.type) {
    case "relation":
    case "files":
      return undefined;
    case "number": {
      const number = field.trim() === "" ? Number.NaN : Number(field.replaceAll(",", ""));
      // What is no number could not be stored: the cell would change by itself.
      return Number.isFinite(number) ? number : "";
    }
    case "checkbox":
      return /^(true|yes|1|x|✓)$/i.test(field.trim());
    case "multiselect":
      return tagList(column, field);
    default:
      return field;
  }
}

/** Appends the rows of a CSV file, with new properties for columns that the database lacks. */
export function importCsv(
  database: DatabaseBlock,
  text: string,
  { userId, now = Date.now() }: RowMaking = {},
): DatabaseBlock {
  const [headings = [], ...records] = parseCsv(text.replace(/^\uFEFF/, ""));
  if (records.length === 0) return database;
  const { columns, places } = placeColumns(headings, database.columns);
  const firstNumber = nextRowNumberOf(database);
  const rows = records.map((record, index): Row => {
    const cells: Row["cells"] = {};
    for (const [position, field] of record.entries()) {
      const column = columns[places[position] ?? -1];
      const value = column && readField(column, field);
      if (value !== undefined) cells[column?.id ?? ""] = value;
    }
    const stamp = { createdAt: now, updatedAt: now, ...(userId !== undefined && { createdBy: userId }) };
    return { id: newId("row"), cells, ...stamp, number: firstNumber + index };
  });
  const withTags = (column: Column) =>
    addOptions(
      column,
      rows.flatMap((row) => tagList(column, row.cells[column.id])),
    );
  return {
    ...database,
    columns: columns.map((column) => (isTagType(column.type) ? withTags(column) : column)),
    rows: [...database.rows, ...rows],
    nextRowNumber: firstNumber + rows.length,
  };
}
