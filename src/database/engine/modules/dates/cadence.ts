import type { Cadence } from "../moduleResult.ts";
import { dayDifference, shiftDays } from "./calendarDays.ts";

/** The length of each period in days, for rings that fill up to the next time. */
export const cadencePeriods: Readonly<Record<Cadence, number>> = {
  daily: 1,
  weekly: 7,
  monthly: 30.44,
  quarterly: 91.3,
  yearly: 365.25,
};

/** The first that fits counts: the Arabic word for "quarterly" is written with that for "yearly". */
const cadenceWords: readonly (readonly [Cadence, RegExp])[] = [
  ["daily", /daily|يومي/],
  ["weekly", /week|أسبوعي/],
  ["quarterly", /quarter|ربع/],
  ["monthly", /month|شهري/],
  ["yearly", /year|annual|سنوي/],
];

/** How often something comes back, as somebody wrote it: "Every week", "شهري". */
export function parseCadence(text: string): Cadence | undefined {
  const words = text.toLowerCase();
  return cadenceWords.find(([, pattern]) => pattern.test(words))?.[0];
}

/** The same day some months later; in a month that lacks it, its last one. */
export function shiftMonthsClamped(date: Date, months: number): Date {
  const [year, month] = [date.getFullYear(), date.getMonth() + months];
  const lastDay = new Date(year, month + 1, 0).getDate();
  const day = Math.min(date.getDate(), lastDay);
  return new Date(year, month, day, date.getHours(), date.getMinutes());
}

const monthSteps: Partial<Record<Cadence, number>> = { monthly: 1, quarterly: 3, yearly: 12 };

/** The first time on or after a day. Months are always counted from the first date: a 31st comes back. */
export function rollForwardRepeat(date: Date, cadence: Cadence, day: Date): Date {
  const days = dayDifference(date, day);
  if (days <= 0) return date;
  const months = monthSteps[cadence];
  if (!months) {
    const step = cadence === "weekly" ? 7 : 1;
    return shiftDays(date, Math.ceil(days / step) * step);
  }
  const passed = (day.getFullYear() - date.getFullYear()) * 12 + day.getMonth() - date.getMonth();
  for (let times = Math.max(1, Math.floor(passed / months)); ; times++) {
    const next = shiftMonthsClamped(date, times * months);
    if (dayDifference(day, next) >= 0) return next;
  }
}
