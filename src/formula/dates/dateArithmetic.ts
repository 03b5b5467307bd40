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
  // A day or a week later the clock shows the same time, also when a day lasted 23 or 25 hours.
  else if (length.name === "day") later.setDate(date.getDate() + amount);
  else {
    const wholeWeeks = length.name === "week" ? Math.trunc(amount) : 0;
    if (wholeWeeks !== 0) later.setDate(date.getDate() + wholeWeeks * 7);
    later.setTime(later.getTime() + (amount * length.milliseconds - wholeWeeks * weeks));
  }
  return later;
}

/** What the clock on the wall shows, in milliseconds: there every day has 24 hours. */
function wallTime(date: Date): number {
  const shown = date.getTime() - date.getTimezoneOffset() * minutes;
  // Where clocks go forward at midnight, a day begins at 1:00.
  const isDayStart = date.getTime() === new Date(date).setHours(0, 0, 0, 0);
  return isDayStart ? Math.round(shown / days) * days : shown;
}

/** Whole units from b to a, negative when a is the earlier one. */
export function dateDifference(a: Date, b: Date, unit: string): number {
  const length = readUnit(unit);
  // Without the sum, a part of a unit backwards would be a negative zero.
  if ("months" in length) return Math.trunc(monthsBetween(a, b) / length.months) + 0;
  const isCalendar = length.name === "day" || length.name === "week";
  const passed = isCalendar ? wallTime(a) - wallTime(b) : a.getTime() - b.getTime();
  return Math.trunc(passed / length.milliseconds) + 0;
}

/** Whole calendar months from b to a; the time of day plays no part. */
export function monthsBetween(a: Date, b: Date): number {
  const months = (a.getFullYear() - b.getFullYear()) * 12 + a.getMonth() - b.getMonth();
  if (months > 0 && a.getDate() < b.getDate()) return months - 1;
  return months < 0 && a.getDate() > b.getDate() ? months + 1 : months;
}
