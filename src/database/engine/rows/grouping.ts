import { type DatabaseIndex, rowTitle } from "../../../model/databaseIndex.ts";
import { formatLocalDay, parseLocalDateTime } from "../../../model/dateValues.ts";
import { cellFormOf } from "../../../model/kinds/propertyKinds.ts";
import { type Person, personNameIn } from "../../../model/people.ts";
import type { CellValue, Column, DatabaseBlock, Row } from "../../../model/records.ts";
import { isTicked, plainCellText, tagList } from "../cells/cellValues.ts";
import { formatColumnNumber } from "../cells/numberFormat.ts";
import { isGroupableType, isTagType } from "../properties/propertyTypes.ts";
import { dateInCell } from "../reading/readDate.ts";
import { findRow } from "./findRow.ts";

/** The key of the group of rows without a value. */
export const noGroupKey = "__norvi_no_group__";

/** The groups that a row is in; none means that it has no value. */
export function groupKeysOfRow(property: Column, row: Row): string[] {
  const cell = row.cells[property.id];
  switch (cellFormOf(property.type)) {
    case "select":
    case "multiselect":
    case "relation":
    case "person":
      return tagList(property, cell);
    case "checkbox":
      return [String(isTicked(cell))];
    case "date": {
      const text = plainCellText(cell);
      const month = /^\d{4}-\d{2}/.exec(text)?.[0];
      if (month || text === "") return month ? [month] : [];
      // Imported dates stay as they were written.
      const date = dateInCell(text);
      return date ? [formatLocalDay(date).slice(0, 7)] : [];
    }
    default: {
      const text = plainCellText(cell).trim();
      return text === "" ? [] : [text];
    }
  }
}

/** Every group that a property can make: its options, then other values as they appear, then none. */
export function groupKeys(property: Column, rows: readonly Row[]): string[] {
  const keys = new Set(isTagType(property.type) ? property.options : []);
  for (const row of rows) for (const key of groupKeysOfRow(property, row)) keys.add(key);
  keys.delete(noGroupKey);
  return [...keys, noGroupKey];
}

/** The cell that puts a row into a group. */
export function cellForGroupKey({ type }: Column, key: string): CellValue {
  const hasValue = key !== noGroupKey;
  switch (cellFormOf(type)) {
    case "multiselect":
    case "relation":
    case "person":
      return hasValue ? [key] : [];
    case "checkbox":
      return key === "true";
    case "date":
      return hasValue ? `${key}-01` : "";
    case "number":
      return hasValue && Number.isFinite(Number(key)) ? Number(key) : "";
    default:
      return hasValue ? key : "";
  }
}

function monthLabel(key: string): string {
  const month = parseLocalDateTime(`${key}-01`);
  // Of a month that no calendar has, the platform writes nothing but an error.
  if (Number.isNaN(month.getTime())) return key;
  return month.toLocaleDateString(undefined, { month: "short", year: "numeric" });
}

/** What a group is called. */
export function groupLabel(
  property: Column,
  key: string,
  databases: DatabaseIndex,
  people: readonly Person[],
): string {
  if (key === noGroupKey) return `No ${property.name.toLowerCase()}`;
  switch (cellFormOf(property.type)) {
    case "date":
      return monthLabel(key);
    case "checkbox":
      return key === "true" ? "Checked" : "Unchecked";
    case "number":
      // Cells that were made for texts may hold some still.
      return Number.isNaN(Number(key)) ? key : formatColumnNumber(Number(key), property.number);
    case "person":
      return personNameIn(people, key);
    case "relation": {
      const related = databases.get(property.relationDatabaseId ?? "")?.block;
      const row = related && findRow(related, key);
      return related && row ? rowTitle(related, row) : "Untitled";
    }
    default:
      return key;
  }
}

/** Whether people gave a group its name; any other is a word of the interface. */
export function hasOwnName({ type }: Column, key: string, label: string): boolean {
  const form = cellFormOf(type);
  if (key === noGroupKey || form === "checkbox" || form === "date") return false;
  return !(form === "person" && label === "Former member") && !(form === "relation" && label === "Untitled");
}

/** The rows of a table that belong together; an ungrouped table is one group without a key. */
export interface TableGroup {
  key: string | null;
  rows: readonly Row[];
}

/** The property that a table is grouped by, as long as it can be. */
export function groupingProperty({ columns, groupColumnId }: DatabaseBlock): Column | undefined {
  const property = columns.find(({ id }) => id === groupColumnId);
  return property && isGroupableType(property.type) ? property : undefined;
}

/** The cells that put a new row into the group of another. */
export function cellsOfGroup(database: DatabaseBlock, rowId: string): Row["cells"] {
  const property = groupingProperty(database);
  const row = findRow(database, rowId);
  const [key] = property && row && property.type !== "relation" ? groupKeysOfRow(property, row) : [];
  return property && key !== undefined ? { [property.id]: cellForGroupKey(property, key) } : {};
}

/** The rows by the groups that they are in, which may be several for each. */
export function rowsByGroup(property: Column, rows: readonly Row[]): ReadonlyMap<string, readonly Row[]> {
  const groups = new Map<string, Row[]>();
  for (const row of rows) {
    const keys = groupKeysOfRow(property, row);
    for (const key of keys.length === 0 ? [noGroupKey] : new Set(keys)) {
      const group = groups.get(key);
      if (group) group.push(row);
      else groups.set(key, [row]);
    }
  }
  return groups;
}

/** The groups of a table with the rows that are shown. Of tags every group shows, of others those with rows. */
export function tableGroups(
  database: DatabaseBlock,
  shown: readonly Row[],
  databases: DatabaseIndex,
  people: readonly Person[],
): TableGroup[] {
  const property = groupingProperty(database);
  if (!property) return [{ key: null, rows: shown }];
  const groups = rowsByGroup(property, shown);
  if (isTagType(property.type)) {
    return groupKeys(property, database.rows).map((key) => ({ key, rows: groups.get(key) ?? [] }));
  }
  const form = cellFormOf(property.type);
  const isByKey = form === "date" || form === "checkbox";
  const entries = [...groups].map(([key, rows]) => ({
    key,
    rows,
    label: isByKey ? key : groupLabel(property, key, databases, people),
    // The group without a value is the last one, and numbers stand before texts.
    rank: key === noGroupKey ? 2 : form === "number" && Number.isNaN(Number(key)) ? 1 : 0,
  }));
  const isByNumber = (rank: number) => form === "number" && rank === 0;
  entries.sort(
    (a, b) =>
      a.rank - b.rank ||
      (isByNumber(a.rank) ? Number(a.key) - Number(b.key) : a.label.localeCompare(b.label)),
  );
  return entries.map(({ key, rows }) => ({ key, rows }));
}
