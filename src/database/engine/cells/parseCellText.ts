import { parseDateText } from "../../../formula/dates/parseDateText.ts";
import { formatLocalDay, parseDateValue } from "../../../model/dateValues.ts";
import type { CellValue, Column } from "../../../model/records.ts";
import { findOption } from "../properties/tagOptions.ts";
import { valueList } from "./cellValues.ts";
import { readNumber } from "./readNumber.ts";

/** The number in a text, whatever stands around its digits. */
function findNumber(text: string): number | undefined {
  const plain = readNumber(text);
  const number = Number.isNaN(plain) ? Number(text.replace(/[^\d.-]/g, "") || Number.NaN) : plain;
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
      return findNumber(text);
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
