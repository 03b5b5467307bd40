import { parseDateText } from "../../../formula/dates/parseDateText.ts";
import { formatLocalDateTime, hasTimeOfDay, parseDateValue } from "../../../model/dateValues.ts";
import type { DateValue } from "../../../model/records.ts";
import { withEnglishMonth, withoutWeekday } from "./dateWords.ts";
import { latinText } from "./latinText.ts";

/** How people write dates: whether the day comes first, and in which language, else in that of the device. */
export interface DateHabits {
  isDayFirst: boolean;
  locale?: string;
}

/** "03/04/2025", "3-4-25": whether the month comes first is for the country to say. */
const shortDate = /^(\d{1,2})([/-])(\d{1,2})\2(?=(?:\d{4}|\d{2})(?!\d))/;

/** "13. 4. 2025" and "2025. 4. 13.": some countries put blanks behind the points. */
const spacedPoints = /^(\d{1,4})\. ?(\d{1,2})\. ?(?=\d)/;
const yearFirst = /^(\d{4})[.年](\d{1,2})[.月](\d{1,2})[.日]?/;

/** "2025" and "2025-04" stand for their first day. */
const isYearOrMonth = (text: string): boolean => /^\s*\d{4}(-\d{2})?\s*$/.test(text);

/** Whether dates of numbers alone begin with their day, when only that or only the contrary fits all these texts. */
export function isDayFirstIn(texts: readonly string[]): boolean | undefined {
  const dates = texts.flatMap((text) => {
    const [, first, , second] = shortDate.exec(latinText(text.slice(0, 20))) ?? [];
    return first && second ? [[Number(first), Number(second)] as const] : [];
  });
  const fitsDayFirst = dates.every(([, month]) => month <= 12);
  const fitsMonthFirst = dates.every(([month]) => month <= 12);
  return fitsDayFirst === fitsMonthFirst ? undefined : fitsDayFirst;
}

function readPlain(text: string, { isDayFirst, locale }: DateHabits): Date | undefined {
  const plain = withEnglishMonth(text, locale)
    .replace(spacedPoints, "$1.$2.")
    .replace(yearFirst, "$1/$2/$3")
    .replace(shortDate, (_all, first, _sign, second) => {
      // No month has a number above 12, whatever the country.
      const swaps = isDayFirst ? Number(second) <= 12 : Number(first) > 12;
      return swaps ? `${second}/${first}/` : `${first}/${second}/`;
    });
  return parseDateText(plain) ?? undefined;
}

const longestDate = 200;

/** The moment that a text names as people, spreadsheets and programs write it. */
export function readMoment(text: string, habits: DateHabits): Date | undefined {
  if (text.length > longestDate) return undefined;
  const plain = latinText(text);
  const date = readPlain(plain, habits);
  if (date || !/^\p{L}/u.test(plain)) return date;
  const rest = withoutWeekday(plain, habits.locale);
  return rest === plain ? undefined : readPlain(rest, habits);
}

/** The same as dates are stored, with the time of day if there is one. */
export function readDate(text: string, habits: DateHabits): DateValue | undefined {
  const plain = text.trim();
  if (parseDateValue(plain)) return plain;
  const date = isYearOrMonth(plain) ? dateInCell(plain) : readMoment(plain, habits);
  return date ? formatLocalDateTime(date, hasTimeOfDay(date)) : undefined;
}

/**
 * The moment in a date cell, which may still be written as it was before the property was one for dates. A year or a
 * month begins here and not in Greenwich.
 */
export const dateInCell = (text: string): Date | null =>
  parseDateText(text.length < 10 && isYearOrMonth(text) ? `${text.trim()}-01-01`.slice(0, 10) : text);
