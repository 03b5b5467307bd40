import { FormulaError, quoted } from "../formulaValue.ts";

/** Units that always last the same. */
export const unitMilliseconds = { minutes: 60_000, hours: 3_600_000, days: 86_400_000, weeks: 604_800_000 };

const { minutes, hours, days, weeks } = unitMilliseconds;

/** Units of the calendar last a number of months, the others a number of milliseconds. */
const dateUnits = new Map<string, { months: number } | { milliseconds: number }>([
  ["year", { months: 12 }],
  ["quarter", { months: 3 }],
  ["month", { months: 1 }],
  ["week", { milliseconds: weeks }],
  ["day", { milliseconds: days }],
  ["hour", { milliseconds: hours }],
  ["minute", { milliseconds: minutes }],
  ["second", { milliseconds: 1000 }],
  ["millisecond", { milliseconds: 1 }],
]);

/** "Days", "DAY" and "days" are one unit. */
function readUnit(text: string) {
  const name = text.toLowerCase().replace(/s$/, "");
  const length = dateUnits.get(name);
  if (!length) throw new FormulaError(`Unknown date unit ${quoted(text)}`);
  return { name, ...length };
}

/** A day that the month does not have rolls over: 31 January and a month is 2 or 3 March. */
export function addToDate(date: Date, amount: number, unit: string): Date {
  const length = readUnit(unit);
  const later = new Date(date);
  if (length.name === "year") later.setFullYear(date.getFullYear() + amount);
  else if ("months" in length) later.setMonth(date.getMonth() + amount * length.months);
  // A day later the clock shows the same time, also when the day lasted 23 or 25 hours.
  else if (length.name === "day") later.setDate(date.getDate() + amount);
  else later.setTime(date.getTime() + amount * length.milliseconds);
  return later;
}

/** Whole units from b to a, negative when a is the earlier one. */
export function dateDifference(a: Date, b: Date, unit: string): number {
  const length = readUnit(unit);
  const units =
    "months" in length
      ? monthsBetween(a, b) / length.months
      : (a.getTime() - b.getTime()) / length.milliseconds;
  // Without the sum, a part of a unit backwards would be a negative zero.
  return Math.trunc(units) + 0;
}

/** Whole calendar months from b to a; the time of day plays no part. */
export function monthsBetween(a: Date, b: Date): number {
  const months = (a.getFullYear() - b.getFullYear()) * 12 + a.getMonth() - b.getMonth();
  if (months > 0 && a.getDate() < b.getDate()) return months - 1;
  return months < 0 && a.getDate() > b.getDate() ? months + 1 : months;
}
