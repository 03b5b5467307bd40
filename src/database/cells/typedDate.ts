import { formatLocalDateTime } from "../../model/dateValues.ts";
import { readMoment } from "../engine/reading/readDate.ts";
import { regionOf } from "../engine/reading/region.ts";

/**
 * The stored form of a date as somebody types it, with its time if there is one; without a year it is in this one.
 * Nothing for other texts.
 */
export function readTypedDate(
  typed: string,
  year = new Date().getFullYear(),
  { isDayFirst } = regionOf(),
): string | undefined {
  const text = typed.trim();
  for (const form of [text, `${text} ${year}`, `${text}/${year}`, `${text}.${year}`, `${text}${year}`]) {
    const date = readMoment(form, isDayFirst);
    if (date) return formatLocalDateTime(date, text.includes(":"));
  }
  return undefined;
}
