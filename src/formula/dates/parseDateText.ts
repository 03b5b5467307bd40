import { parseDateValue, parseLocalDateTime } from "../../model/dateValues.ts";
import { monthNames } from "./formatDatePattern.ts";

/** "2024", "2024-05" or "2024-05-01", with a time of day and a time zone if need be. */
const isoForm = /^\d{4}(-\d{2}){0,2}([T ]\d{2}:\d{2}(:\d{2}(\.\d{1,9})?)?(Z|[+-]\d{2}:\d{2})?)?$/;

/** "Jan 5, 2024", "5 January 2024", "5-Jan-24" and the short dates of spreadsheets, each with or without a time of day. */
const writtenForms = [
  String.raw`(?<name>[a-z]{3,9})\.? (?<day>\d{1,2}),? (?<year>\d{4})`,
  String.raw`(?<day>\d{1,2}) (?<name>[a-z]{3,9})\.?,? (?<year>\d{4})`,
  String.raw`(?<day>\d{1,2})-(?<name>[a-z]{3,9})-(?<year>\d{4}|\d{2})`,
  // "1405/9/13" is a day of our time in Iran.
  String.raw`(?<year>(?!1[34])\d{4})/(?<month>\d{1,2})/(?<day>\d{1,2})`,
  String.raw`(?<month>\d{1,2})/(?<day>\d{1,2})/(?<year>\d{4}|\d{2})`,
  String.raw`(?<day>\d{1,2})\.(?<month>\d{1,2})\.(?<year>\d{4}|\d{2})\.?`,
].map(
  (form) =>
    new RegExp(
      `^${form}(?:,? (?:at )?(?<hour>\\d{1,2}):(?<minute>\\d{2})(?::(?<second>\\d{2}))?(?: ?(?<half>[ap])m)?)?$`,
      "i",
    ),
);

/** Looking for dates in texts that fill pages would take its time. */
const longestDate = 200;

/** The moment that a text names: the start of a stored date, else a date as programs and people write it. */
export function parseDateText(text: string): Date | null {
  if (text.length > longestDate) return null;
  const stored = parseDateValue(text);
  const date = stored ? parseLocalDateTime(stored.start) : parseOtherForms(text.trim());
  return date && !Number.isNaN(date.getTime()) ? date : null;
}

function parseOtherForms(text: string): Date | null {
  if (isoForm.test(text)) return new Date(text.replace(" ", "T"));
  for (const form of writtenForms) {
    const parts = form.exec(text)?.groups;
    if (parts) return readParts(parts);
  }
  return null;
}

function readParts(parts: Record<string, string | undefined>): Date | null {
  const name = parts.name?.toLowerCase();
  let month = name
    ? monthNames.findIndex((known) => known.toLowerCase().startsWith(name)) + 1
    : Number(parts.month);
  let day = Number(parts.day);
  // "31/12/2024" can only begin with its day.
  if (!name && month > 12) [month, day] = [day, month];
  if (month < 1 || month > 12 || day < 1 || day > 31) return null;

  // Two digits stand for the years 1950 to 2049.
  const century = parts.year?.length === 2 ? (Number(parts.year) < 50 ? 2000 : 1900) : 0;
  const year = century + Number(parts.year);
  // "4/12/2569" is a day of our time in Thailand.
  if (year >= 2400 && year < 2700) return null;
  const hour = Number(parts.hour ?? 0);
  const halfDay = parts.half?.toLowerCase();
  const date = new Date(2000, 0, 1);
  date.setFullYear(year, month - 1, day);
  // 31 February is no day, and least of all one in March.
  if (date.getDate() !== day) return null;
  date.setHours(
    halfDay ? (hour % 12) + (halfDay === "p" ? 12 : 0) : hour,
    Number(parts.minute ?? 0),
    Number(parts.second ?? 0),
  );
  return date;
}
