import { parseDateText } from "../../../formula/dates/parseDateText.ts";
import { formatLocalDay } from "../../../model/dateValues.ts";

/** A day as exports and formulas write it becomes a date again; any other text stays as it is. */
export function readDay(text: string): string {
  const date = /^[a-z]{3} \d{1,2}, \d{4}$/i.test(text) ? parseDateText(text) : null;
  return date ? formatLocalDay(date) : text;
}
