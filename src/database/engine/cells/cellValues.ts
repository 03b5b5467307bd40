import { parseDateValue } from "../../../model/dateValues.ts";
import { parseFileCells } from "../../../model/fileCells.ts";
import type { CellValue, Column } from "../../../model/records.ts";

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

/** The tags in a cell. A text that is an option as a whole is one tag, commas and all. */
export function tagList(property: Pick<Column, "options">, value: CellValue | undefined): string[] {
  if (typeof value === "string" && value.includes(",") && property.options?.includes(value)) return [value];
  return valueList(value);
}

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
  switch (property.type) {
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
