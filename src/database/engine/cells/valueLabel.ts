import { type FormulaValue, isList } from "../../../formula/formulaValue.ts";
import { valueToText } from "../../../formula/values/valueToText.ts";
import { formatDateValue, hasTime, parseDateValue } from "../../../model/dateValues.ts";
import { cellFormOf } from "../../../model/kinds/propertyKinds.ts";
import type { Column, Row } from "../../../model/records.ts";
import { dateInCell } from "../reading/readDate.ts";
import { plainCellText } from "./cellValues.ts";
import { plainNumberText } from "./numberFormat.ts";

/** A computed value as people of the country read it. Formulas themselves always write numbers with a point. */
export function valueLabel(value: FormulaValue): string {
  if (isList(value)) return value.map(valueLabel).join(", ");
  const text = valueToText(value);
  return typeof value === "number" ? plainNumberText(text) : text;
}

/** What computing would leave out of a cell: all digits of a number, the time and end of a date, and texts instead. */
export function wholeCellText({ type, id }: Column, row: Row): string | undefined {
  const cell = row.cells[id];
  const form = cellFormOf(type);
  if (form === "number") {
    return plainCellText(cell).trim();
  }
  if (form !== "date" || typeof cell !== "string") return undefined;
  if (!dateInCell(cell)) return cell;
  const date = parseDateValue(cell);
  if (!date || !(date.end || hasTime(date.start))) return undefined;
  // Reminders are for the people here.
  return formatDateValue({ start: date.start, ...(date.end && { end: date.end }) });
}
