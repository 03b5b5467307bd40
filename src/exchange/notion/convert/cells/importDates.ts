import { isDayFirstIn } from "../../../../database/engine/reading/readDate.ts";
import { regionOf } from "../../../../database/engine/reading/region.ts";
import { monthNames } from "../../../../formula/dates/formatDatePattern.ts";
import type { DateValue } from "../../../../model/records.ts";

/** What comes first in a date of numbers alone. */
export type DayMonthOrder = "md" | "dm";

const clockTime = /^(\d{1,2}):(\d{2})(?::\d{2}(?:\.\d+)?)?\s*(?:([ap])\.?m\.?)?$/i;
const isoTime = /^T(\d{2}):(\d{2})(?::\d{2}(?:\.\d+)?)?(?:Z|[+-]\d{2}:?\d{2})?$/i;

const twoDigits = (number: number) => String(number).padStart(2, "0");

/** The time of day as stored dates have it; empty when there is none, null for any other text. */
export function parseImportTime(text: string): string | null {
  const time = text
    .trim()
    .replace(/^(?:at\b|,)/i, "")
    .replace(/\((?:GMT|UTC)[^()]*\)$/i, "")
    .trimEnd()
    .replace(/(?:GMT|UTC)(?:[+-]?[\d:]+)?$/i, "")
    .trim();
  if (time === "") return "";

  const [, hourText, minute, half] = clockTime.exec(time) ?? isoTime.exec(time) ?? [];
  let hour = Number(hourText);
  if (half) {
    if (hour < 1 || hour > 12) return null;
    hour = (hour % 12) + (half.toLowerCase() === "p" ? 12 : 0);
  }
  return hour < 24 && Number(minute) < 60 ? `T${twoDigits(hour)}:${minute}` : null;
}

/** The number of an English month, from its first three letters on; 0 for any other word. */
export function monthIndex(name: string): number {
  const word = name.toLowerCase();
  if (word === "sept") return 9;
  if (word.length < 3) return 0;
  return monthNames.findIndex((month) => month.toLowerCase().startsWith(word)) + 1;
}

const dateForms = [
  /^(?<name>[a-z]{3,9})\.?\s+(?<day>\d{1,2})(?:st|nd|rd|th)?,?\s+(?<year>\d{4})/i,
  /^(?<day>\d{1,2})\s+(?<name>[a-z]{3,9})\.?,?\s+(?<year>\d{4})/i,
  /^(?<year>\d{4})[-/.](?<month>\d{1,2})[-/.](?<day>\d{1,2})/,
  /^(?<day>\d{1,2})\.(?<month>\d{1,2})\.(?<year>\d{4})/,
  /^(?<first>\d{1,2})[-/](?<second>\d{1,2})[-/](?<year>\d{4})/,
];

function monthAndDay(parts: Record<string, string | undefined>, order: DayMonthOrder): [number, number] {
  const { name, month, day, first, second } = parts;
  if (first) return order === "dm" ? [Number(second), Number(first)] : [Number(first), Number(second)];
  return [name ? monthIndex(name) : Number(month), Number(day)];
}

function daysInMonth(year: number, month: number): number {
  const isLeapYear = year % 4 === 0 && (year % 100 !== 0 || year % 400 === 0);
  if (month === 2) return isLeapYear ? 29 : 28;
  return [4, 6, 9, 11].includes(month) ? 30 : 31;
}

/** A day, with its time if there is one, as stored dates have it; null for any other text. */
export function parseImportDate(text: string, order: DayMonthOrder): DateValue | null {
  const date = text.trim().replace(/^@/, "");
  const match = dateForms.map((form) => form.exec(date)).find((found) => found !== null);
  if (!match?.groups) return null;
  const year = match.groups.year ?? "";
  const [month, day] = monthAndDay(match.groups, order);
  if (month < 1 || month > 12 || day < 1 || day > daysInMonth(Number(year), month)) return null;
  const time = parseImportTime(date.slice(match[0].length));
  return time === null ? null : `${year}-${twoDigits(month)}-${twoDigits(day)}${time}`;
}

/** Decided for a whole column: one day above 12 tells how all of its dates are written, else the device does. */
export function dayMonthOrder(values: readonly string[]): DayMonthOrder {
  return (isDayFirstIn(values) ?? regionOf().isDayFirst) ? "dm" : "md";
}

/** A date, or two joined by an arrow or a dash, as they are stored; null for any other text. */
export function parseImportDateRange(text: string, order: DayMonthOrder = "md"): DateValue | null {
  const dates = text.split(/(?<=\s)(?:→|->|–|—)(?=\s)/).map((date) => parseImportDate(date, order));
  return dates.length <= 2 && !dates.includes(null) ? dates.join("_") : null;
}
