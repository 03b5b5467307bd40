import { parseDateValue } from "../../../model/dateValues.ts";
import { parseFileCells } from "../../../model/fileCells.ts";
import { cellFormOf } from "../../../model/kinds/propertyKinds.ts";
import type { CellValue, Column } from "../../../model/records.ts";
import { readTick } from "../reading/readTick.ts";

export { isEmptyCell } from "../../../model/blocks/databases.ts";
export { tagList, valueList } from "../../../model/properties/tagList.ts";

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
