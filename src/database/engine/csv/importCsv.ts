import { newId } from "../../../model/ids.ts";
import { cellFormOf } from "../../../model/kinds/propertyKinds.ts";
import type { CellValue, Column, DatabaseBlock, Row } from "../../../model/records.ts";
import { tagList } from "../cells/cellValues.ts";
import { isTagType } from "../properties/propertyTypes.ts";
import { addOptions, tagSpeller } from "../properties/tagOptions.ts";
import { readDate } from "../reading/readDate.ts";
import { decimalSignOf, readNumber } from "../reading/readNumber.ts";
import { readTick } from "../reading/readTick.ts";
import { type Region, regionOf, regionOfColumn } from "../reading/region.ts";
import { appendRows } from "../rows/addRows.ts";
import { mapCells } from "../rows/mapCells.ts";
import type { RowMaking } from "../rows/newRow.ts";
import { readCsv } from "./parseCsv.ts";

/**
 * The place of the property that each column of the file fills, and all properties with those made for it.
 * The first column names the rows, whatever it is called.
 */
function placeColumns(headings: readonly string[], known: readonly Column[]) {
  const columns = [...known];
  // A later column may have the name of the title property; it must not take the place of the first.
  const places = [0];
  for (const [index, heading] of headings.slice(1).entries()) {
    const name = heading.trim();
    const isNamed = (column: Column) => column.name.trim().toLowerCase() === name.toLowerCase();
    // Several properties may have one name: each takes a column, as an export wrote them.
    const free = columns.findIndex((column, at) => isNamed(column) && !places.includes(at));
    const place = free === -1 && name ? columns.findIndex((column, at) => at > 0 && isNamed(column)) : free;
    if (place === -1) {
      columns.push({ id: newId("col"), name: name || `Column ${index + 2}`, type: "text", width: 180 });
    }
    places.push(place === -1 ? columns.length - 1 : place);
  }
  return { columns, places };
}

/** The headings, with empty ones for what stands beyond the last: it gets properties as well, and is not lost. */
function wholeHeadings([headings = [], ...records]: readonly string[][]): string[] {
  let width = headings.length;
  for (const record of records) {
    width = Math.max(width, record.findLastIndex((field) => field.trim() !== "") + 1);
  }
  return Array.from({ length: width }, (_, index) => headings[index] ?? "");
}

function readField(column: Column, field: string, region: Region): CellValue | undefined {
  switch (cellFormOf(column.type)) {
    case null:
    case "relation":
    case "files":
      return undefined;
    case "number":
      return field.trim() && (readNumber(field, region) ?? field);
    case "checkbox":
      return readTick(field) ?? false;
    case "multiselect":
      return tagList(column, field);
    case "date":
      return readDate(field, region) ?? field;
    default:
      return field;
  }
}

/** Appends the rows of a CSV file, with new properties for columns that the database lacks. */
export function importCsv(
  database: DatabaseBlock,
  text: string,
  { userId, now = Date.now() }: RowMaking = {},
  device = regionOf(),
): DatabaseBlock {
  const { records: read, separator } = readCsv(text.replace(/^\uFEFF/, ""));
  const records = read.slice(1);
  if (records.length === 0) return database;
  const { columns, places } = placeColumns(wholeHeadings(read), database.columns);
  const texts = places.map((_place, position) => records.map((record) => record[position] ?? ""));
  // Where commas separate fields, decimals have a point, as in the files that are exported here, unless other numbers
  // of the file show a comma.
  const numbers = texts.filter(
    (_texts, at) => cellFormOf(columns[places[at] ?? -1]?.type ?? "text") === "number",
  );
  const pointed: Region =
    separator === "," ? { ...device, decimals: decimalSignOf(numbers.flat()) ?? "." } : device;
  const regions = places.map((place, at) =>
    regionOfColumn(columns[place] as Column, texts[at] ?? [], pointed),
  );
  let rows = records.map((record): Row => {
    const cells: Row["cells"] = {};
    for (const [position, field] of record.entries()) {
      const column = columns[places[position] ?? -1];
      const value = column && readField(column, field, regions[position] ?? device);
      if (value !== undefined) cells[column?.id ?? ""] = value;
    }
    const stamp = { createdAt: now, updatedAt: now, ...(userId !== undefined && { createdBy: userId }) };
    return { id: newId("row"), cells, ...stamp };
  });
  for (const [place, column] of columns.entries()) {
    if (!isTagType(column.type)) continue;
    const tags = rows.flatMap((row) => tagList(column, row.cells[column.id]));
    const next = addOptions(column, tags);
    columns[place] = next;
    rows = mapCells(rows, column.id, tagSpeller(next));
  }
  return appendRows({ ...database, columns }, rows);
}
