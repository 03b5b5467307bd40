import { parseDateValue } from "../../../model/dateValues.ts";
import { parseFileCells } from "../../../model/fileCells.ts";
import { cellFormOf } from "../../../model/kinds/propertyKinds.ts";
import type { CellValue, Column } from "../../../model/records.ts";
import { readTick } from "../reading/readTick.ts";

export { isEmptyCell } from "../../../model/blocks/databases.ts";

const splitAtCommas = (text: string): string[] =>
  text
    .split(",")
    .map((part) => part.trim())
    .filter(Boolean);

/** The texts in a cell: a list as it is, anything else split at its commas. */
export function valueList(value: CellValue | undefined): string[] {
  if (Array.isArray(value)) return value;
  return value === undefined || value === null ? [] : splitAtCommas(String(value));
}

const tagKey = (parts: readonly string[]) => parts.join().toLowerCase();

/** The tags in a cell. An option that has commas itself is one tag, also among others. */
export function tagList({ options = [] }: Pick<Column, "options">, value: CellValue | undefined): string[] {
  const parts = valueList(value);
  if (Array.isArray(value) || parts.length < 2) return parts;
  const split = options
    .filter((name) => name.includes(","))
    .map((name) => [name, splitAtCommas(name)] as const);
  if (split.length === 0) return parts;
  const names = new Map(split.map(([name, pieces]) => [tagKey(pieces), name]));
  const most = Math.max(...split.map(([, pieces]) => pieces.length));
  const tags: string[] = [];
  for (let at = 0; at < parts.length; at++) {
    let count = Math.min(most, parts.length - at);
    while (count > 1 && !names.has(tagKey(parts.slice(at, at + count)))) count--;
    tags.push(names.get(tagKey(parts.slice(at, at + count))) ?? (parts[at] as string));
    at += count - 1;
  }
  return tags;
}

/** Whether a checkbox is ticked. It may hold a text from before it was one, of which all but a "no" counts as a tick. */
export const isTicked = (value: CellValue | undefined): boolean =>
  typeof value === "string" ? (readTick(value) ?? value !== "") : Boolean(value);

/** The text that an input shows for a cell. */
export function plainCellText(value: CellValue | undefined): string {
  if (Array.isArray(value)) return value.join(", ");
  return value === undefined || value === null ? "" : String(value);
}

const isTextList = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((item) => typeof item === "string");

/**
 * A value from outside, when it has the form in which cells of the property store theirs. Anything else
 * could keep every later drawing of the database from working.
 */
export function acceptCellValue(property: Pick<Column, "type">, value: unknown): CellValue | undefined {
  switch (cellFormOf(property.type)) {
    case "number":
      return Number.isFinite(value) || value === "" ? (value as CellValue) : undefined;
    case "checkbox":
      return typeof value === "boolean" ? value : undefined;
    case "multiselect":
    case "person":
    case "relation":
      return isTextList(value) ? [...value] : undefined;
    case "files":
      return isTextList(value) && parseFileCells(value).length === value.length ? [...value] : undefined;
    case "date":
      return value === "" || (typeof value === "string" && parseDateValue(value)) ? value : undefined;
    default:
      return typeof value === "string" ? value : undefined;
  }
}
