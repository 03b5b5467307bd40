import { localize } from "../../i18n/localize.ts";
import { formatLocalDateTime } from "../../model/dateValues.ts";
import { foldedText } from "../../model/searchFolding.ts";
import { latinText } from "../engine/reading/latinText.ts";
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

/** "3/4 14:30": where the time of day begins. */
const timeOfDay = /,?(?: at)? \d{1,2}:\d{2}.*$/i;

/**
 * The stored form of a date as somebody types it, with its time if there is one; without a year it is in this one.
 * Nothing for other texts.
 */
export function readTypedDate(typed: string, now = new Date(), habits = regionOf()): string | undefined {
  const text = latinText(typed);
  const year = now.getFullYear();
  const [time = ""] = timeOfDay.exec(text) ?? [];
  const day = text.slice(0, text.length - time.length);
  for (const form of [day, `${day} ${year}`, `${day}/${year}`, `${day}.${year}`, `${day}${year}`]) {
    const date = readMoment(form + time, habits);
    if (date) return formatLocalDateTime(date, text.includes(":"));
  }
  return readNamedDay(text, now);
}
