import { type FormulaValue, isList } from "../../../formula/formulaValue.ts";
import { valueToText } from "../../../formula/values/valueToText.ts";
import { formatDateValue, hasTime, parseDateValue } from "../../../model/dateValues.ts";
import { cellFormOf } from "../../../model/kinds/propertyKinds.ts";
import type { Column, Row } from "../../../model/records.ts";
import { plainNumberText } from "./numberFormat.ts";

/** A computed value as people of the country read it. Formulas themselves always write numbers with a point. */
export function valueLabel(value: FormulaValue): string {
  if (isList(value)) return value.map(valueLabel).join(", ");
  const text = valueToText(value);
  return typeof value === "number" ? plainNumberText(text) : text;
}

/** What computing would leave out of a cell: all digits of its number, and the time and the end of its date. */
export function wholeCellText({ type, id }: Column, row: Row): string | undefined {
  const cell = row.cells[id];
  const form = cellFormOf(type);
  // Texts that became numbers with their property are stored as they were.
  const number = typeof cell === "string" && cell.trim() ? Number(cell) : cell;
  if (form === "number" && typeof number === "number" && Number.isFinite(number)) return String(number);
  const date = form === "date" && typeof cell === "string" ? parseDateValue(cell) : null;
  if (!date || !(date.end || hasTime(date.start))) return undefined;
  // Reminders are for the people here.
  return formatDateValue({ start: date.start, ...(date.end && { end: date.end }) });
}
