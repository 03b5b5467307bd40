import { localize } from "../../i18n/localize.ts";
import { formatLocalDateTime } from "../../model/dateValues.ts";
import { foldedText } from "../../model/searchFolding.ts";
import { readMoment } from "../engine/reading/readDate.ts";
import { regionOf } from "../engine/reading/region.ts";

/** The days that the interface itself calls by a word, and how far they are from today. */
const namedDays = { Yesterday: -1, Today: 0, Tomorrow: 1 };

function readNamedDay(text: string, now: Date): string | undefined {
  const wanted = foldedText(text);
  for (const [name, days] of Object.entries(namedDays)) {
    if (![name, localize(name)].some((word) => foldedText(word) === wanted)) continue;
    return formatLocalDateTime(new Date(now.getFullYear(), now.getMonth(), now.getDate() + days), false);
  }
  return undefined;
}

/**
 * The stored form of a date as somebody types it, with its time if there is one; without a year it is in this one.
 * Nothing for other texts.
 */
export function readTypedDate(
  typed: string,
  now = new Date(),
  { isDayFirst } = regionOf(),
): string | undefined {
  const text = typed.trim();
  const year = now.getFullYear();
  for (const form of [text, `${text} ${year}`, `${text}/${year}`, `${text}.${year}`, `${text}${year}`]) {
    const date = readMoment(form, isDayFirst);
    if (date) return formatLocalDateTime(date, text.includes(":"));
  }
  return readNamedDay(text, now);
}
