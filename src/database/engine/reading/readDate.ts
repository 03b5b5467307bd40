import { parseDateText } from "../../../formula/dates/parseDateText.ts";
import { formatLocalDateTime, parseDateValue } from "../../../model/dateValues.ts";
import type { DateValue } from "../../../model/records.ts";
import { withEnglishMonth } from "./englishMonths.ts";
import { latinText } from "./latinText.ts";

/** "03/04/2025", "3-4-25": whether the month comes first is for the country to say. */
const shortDate = /^(\d{1,2})([/-])(\d{1,2})\2(?=(?:\d{4}|\d{2})(?!\d))/;

/** "13. 4. 2025" and "2025. 4. 13.": some countries put blanks behind the points. */
const spacedPoints = /^(\d{1,4})\. ?(\d{1,2})\. ?(?=\d)/;
const yearFirst = /^(\d{4})\.(\d{1,2})\.(\d{1,2})\.?/;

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

/** The moment that a text names as people, spreadsheets and programs write it. */
export function readMoment(text: string, isDayFirst: boolean): Date | undefined {
  const plain = withEnglishMonth(latinText(text))
    .replace(spacedPoints, "$1.$2.")
    .replace(yearFirst, "$1/$2/$3")
    .replace(shortDate, (_all, first, _sign, second) => {
      // No month has a number above 12, whatever the country.
      const swaps = isDayFirst ? Number(second) <= 12 : Number(first) > 12;
      return swaps ? `${second}/${first}/` : `${first}/${second}/`;
    });
  const date = parseDateText(plain);
  // 31 February is no day, and least of all one in March. What programs write may have its day in another time zone.
  const isReal =
    /^\d{4}-/.test(plain) || plain.match(/\d+/g)?.some((part) => Number(part) === date?.getDate());
  return date && isReal ? date : undefined;
}

/** The same as dates are stored, with the time of day if there is one. */
export function readDate(text: string, isDayFirst: boolean): DateValue | undefined {
  const plain = text.trim();
  if (parseDateValue(plain)) return plain;
  // A year or a month stands for its first day, here and not in Greenwich.
  if (/^\d{4}(-\d{2})?$/.test(plain)) return readDate(`${plain}-01-01`.slice(0, 10), isDayFirst);
  const date = readMoment(plain, isDayFirst);
  return date && formatLocalDateTime(date, date.getHours() + date.getMinutes() > 0);
}
