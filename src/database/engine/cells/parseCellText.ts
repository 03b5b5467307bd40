import { parseDateText } from "../../../formula/dates/parseDateText.ts";
import { formatLocalDay, parseDateValue } from "../../../model/dateValues.ts";
import type { CellValue, Column } from "../../../model/records.ts";
import { findOption } from "../properties/tagOptions.ts";
import { valueList } from "./cellValues.ts";

const decimalNumber = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i;

/** The number in a text such as "$1,234.50"; a plain one is taken as it is, exponent included. */
function readNumber(text: string): number | undefined {
  const plain = text.replaceAll(",", "");
  const digits = decimalNumber.test(plain) ? plain : text.replace(/[^\d.-]/g, "");
  const number = digits === "" ? Number.NaN : Number(digits);
  return Number.isFinite(number) ? number : undefined;
}

function readDate(text: string): string | undefined {
  if (parseDateValue(text)) return text;
  const date = parseDateText(text);
  return date ? formatLocalDay(date) : undefined;
}

/**
 * A pasted text as a cell value of the property; nothing when it does not fit, and the cell should stay as
 * it is. Tags that are no options yet are for the caller to add.
 */
export function parseCellText(property: Column, pasted: string): CellValue | undefined {
  const text = pasted.trim();
  switch (property.type) {
    case "checkbox":
      return /^(true|yes|1|x|✓|☑|done)$/i.test(text);
    case "multiselect": {
      const whole = findOption(property, text);
      return whole ? [whole] : valueList(text).map((part) => findOption(property, part) ?? part);
    }
  }
  if (text === "") return "";
  switch (property.type) {
    case "number":
      return readNumber(text);
    case "date":
      return readDate(text);
    case "select":
      return findOption(property, text) ?? text;
    case "status":
      return findOption(property, text);
    case "person":
      return undefined;
    default:
      return text;
  }
}
