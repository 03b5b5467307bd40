import { parseDateText } from "../../formula/dates/parseDateText.ts";
import { formatLocalDateTime } from "../../model/dateValues.ts";
import { latinDigits } from "./typedNumber.ts";

/**
 * The stored form of a date as somebody types it, with its time if there is one; without a year it is in this one.
 * Nothing for other texts.
 */
export function readTypedDate(typed: string, year = new Date().getFullYear()): string | undefined {
  const text = latinDigits(typed.trim());
  const numbers = text.match(/\d+/g)?.map(Number) ?? [];
  for (const form of [text, `${text} ${year}`, `${text}/${year}`, `${text}.${year}`, `${text}${year}`]) {
    const date = parseDateText(form);
    // 31 February is no day, and least of all one in March.
    if (date && numbers.includes(date.getDate())) return formatLocalDateTime(date, text.includes(":"));
  }
  return undefined;
}
