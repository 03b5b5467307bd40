import { hasVariables } from "../../../model/buttons.ts";
import { cellFormOf } from "../../../model/kinds/propertyKinds.ts";
import type { CellValue, Column } from "../../../model/records.ts";
import { tagList } from "../cells/cellValues.ts";
import { readDate } from "../reading/readDate.ts";
import { readNumber } from "../reading/readNumber.ts";
import { readTick } from "../reading/readTick.ts";
import type { Region } from "../reading/region.ts";

/**
 * The cell value that a button writes for the text in its settings; nothing when the text does not fit the property.
 * An empty text clears.
 */
export function readActionValue(column: Column, text: string, region: Region): CellValue | undefined {
  const isEmpty = text.trim() === "";
  switch (cellFormOf(column.type)) {
    case "checkbox":
      return isEmpty ? false : readTick(text);
    case "number":
      return isEmpty ? "" : readNumber(text, region);
    case "date":
      return isEmpty ? "" : readDate(text, region);
    case "multiselect":
      return tagList(column, text);
    default:
      return text;
  }
}

/**
 * What the settings of a button keep of a text that somebody of the region wrote, so that it means the same on every
 * device; nothing when it does not fit the property. What variables bring is read at the press.
 */
export function keptActionValue(column: Column, text: string, region: Region): string | undefined {
  const form = cellFormOf(column.type);
  const isRead = form === "number" || form === "date" || form === "checkbox";
  if (!isRead || text.trim() === "" || hasVariables(text)) return text;
  const value = readActionValue(column, text, region);
  return value === undefined ? undefined : String(value);
}
