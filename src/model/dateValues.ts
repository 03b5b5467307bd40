import { localize } from "../i18n/localize.ts";
import type { DateValue } from "./records.ts";

/** A date of a cell or chip, read: local texts without a time zone, and a reminder in minutes from the start. */
export interface ParsedDateValue {
  start: string;
  end?: string;
  remind?: number;
  /** The person whom the reminder is for. */
  owner?: string;
}

const dateValuePattern = /^\d{4}-\d{2}-\d{2}(?:T\d{2}:\d{2})?$/;

export const timedReminderPresets = [
  { minutes: 0, label: "At time of event" },
  { minutes: -5, label: "5 minutes before" },
  { minutes: -10, label: "10 minutes before" },
  { minutes: -15, label: "15 minutes before" },
  { minutes: -30, label: "30 minutes before" },
  { minutes: -60, label: "1 hour before" },
  { minutes: -120, label: "2 hours before" },
  { minutes: -1440, label: "1 day before" },
  { minutes: -2880, label: "2 days before" },
];

export const allDayReminderPresets = [
  { minutes: 540, label: "On day of event (9:00 AM)" },
  { minutes: -900, label: "1 day before (9:00 AM)" },
  { minutes: -2340, label: "2 days before (9:00 AM)" },
  { minutes: -9540, label: "1 week before (9:00 AM)" },
];

export function parseDateValue(text: DateValue | null | undefined): ParsedDateValue | null {
  // Databases hold thousands of plain dates.
  if (text?.length === 10 && dateValuePattern.test(text)) return { start: text };
  const [dates = "", settings = ""] = (text ?? "").trim().split("|");
  const [start = "", end] = dates.split("_");
  if (!dateValuePattern.test(start) || (end !== undefined && !dateValuePattern.test(end))) return null;

  const entries = new Map(
    settings.split(";").map((entry) => {
      const at = entry.indexOf("=");
      return [entry.slice(0, at), entry.slice(at + 1)];
    }),
  );
  const remind = entries.get("r") ?? "";
  const owner = entries.get("o") ?? "";
  return {
    start,
    ...(end !== undefined && { end }),
    ...(/^-?\d{1,6}$/.test(remind) && { remind: Number(remind) }),
    ...(/^[\w.-]{1,60}$/.test(owner) && { owner }),
  };
}

export function formatDateValue(value: ParsedDateValue): DateValue {
  const dates = value.end ? `${value.start}_${value.end}` : value.start;
  if (value.remind === undefined) return dates;
  return `${dates}|r=${value.remind}${value.owner ? `;o=${value.owner}` : ""}`;
}

export function hasTime(text: string): boolean {
  return text.includes("T");
}

/** Whether a moment says more than its day. Where clocks go forward at midnight, as in Egypt, a day begins at 1:00. */
export const hasTimeOfDay = (date: Date): boolean =>
  date.getHours() + date.getMinutes() > 0 && date.getTime() - new Date(date).setHours(0, 0, 0, 0) >= 60_000;

const twoDigits = (number: number) => String(number).padStart(2, "0");

/** A day as "YYYY-MM-DD" in local time. */
export function formatLocalDay(date: Date): string {
  const year = String(date.getFullYear()).padStart(4, "0");
  return `${year}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
}

export function formatLocalDateTime(date: Date, withTime: boolean): string {
  const day = formatLocalDay(date);
  return withTime ? `${day}T${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}` : day;
}

/** Where this device is by its clock: on a journey the same date text names another moment. */
export const localZone = (): string => new Intl.DateTimeFormat().resolvedOptions().timeZone;

/** The local moment so many minutes after the one that a date text names; numbers out of range roll over. */
export function parseLocalDateTime(text: string, minutesLater = 0): Date {
  // Each number has its place: taking the text apart at its signs costs four times as much, and databases
  // hold thousands of dates.
  const at = (from: number, to: number) => Number(text.slice(from, to));
  const [year, month, day] = [at(0, 4), at(5, 7) - 1, at(8, 10)];
  const moment =
    text.length > 10 || minutesLater
      ? new Date(year, month, day, at(11, 13), at(14, 16) + minutesLater)
      : new Date(year, month, day);
  // The constructor takes the years 0 to 99 for those of the last century.
  if (year < 100) moment.setFullYear(year, month, day);
  return moment;
}

/** The day that many days from today. */
export function dayFromToday(days = 0, now = new Date()): string {
  return formatLocalDay(new Date(now.getFullYear(), now.getMonth(), now.getDate() + days));
}

/** When a reminder fires, or null without one. */
export function reminderTime(value: ParsedDateValue): Date | null {
  return value.remind === undefined ? null : parseLocalDateTime(value.start, value.remind);
}

/** The reminder that fits after a date gained or lost its time of day. */
export function normalizeReminder(value: ParsedDateValue, timed: boolean): number | undefined {
  if (value.remind === undefined) return undefined;
  const presets = timed ? timedReminderPresets : allDayReminderPresets;
  if (presets.some((preset) => preset.minutes === value.remind)) return value.remind;
  return timed ? 0 : 540;
}

export function reminderLabel(value: ParsedDateValue): string {
  if (value.remind === undefined) return "None";
  const presets = hasTime(value.start) ? timedReminderPresets : allDayReminderPresets;
  return presets.find((preset) => preset.minutes === value.remind)?.label ?? "Custom";
}

/** Times of day as the browser writes them, by their minute: searches write out the dates of thousands of rows. */
const times = new Map<number, string>();

export function timeLabel(date: Date): string {
  const minute = date.getHours() * 60 + date.getMinutes();
  let text = times.get(minute);
  if (text === undefined) {
    // Not by a formatter of its own, which knows nothing of the interface's language.
    text = date.toLocaleTimeString(undefined, { hour: "numeric", minute: "2-digit" });
    times.set(minute, text);
  }
  return text;
}

const dayStart = (date: Date) => new Date(date.getFullYear(), date.getMonth(), date.getDate()).getTime();

/** Days as the browser writes them. It takes longer for one than for all else in a cell, and tables repeat them. */
const shortDays = new Map<string, string>();
const mostShortDays = 1000;

function shortDay(date: Date, year: "numeric" | undefined): string {
  const key = `${dayStart(date)} ${year}`;
  let text = shortDays.get(key);
  if (text === undefined) {
    text = date.toLocaleDateString(undefined, { month: "short", day: "numeric", year });
    if (shortDays.size === mostShortDays) shortDays.clear();
    shortDays.set(key, text);
  }
  return text;
}

/** "Today", "Tomorrow", "Yesterday", else the short date, with the year when it is another one. */
export function relativeDayLabel(date: Date, now = new Date()): string {
  // Rounded, since a day on which the clocks change is an hour shorter or longer.
  const days = Math.round((dayStart(date) - dayStart(now)) / 86_400_000);
  if (days === 0) return localize("Today");
  if (days === 1) return localize("Tomorrow");
  if (days === -1) return localize("Yesterday");
  return shortDay(date, date.getFullYear() === now.getFullYear() ? undefined : "numeric");
}

export function dateLabel(text: string, now: Date, relative: boolean): string {
  const date = parseLocalDateTime(text);
  const day = relative ? relativeDayLabel(date, now) : shortDay(date, "numeric");
  return hasTime(text) ? `${day} ${timeLabel(date)}` : day;
}

export function dateValueLabel(value: ParsedDateValue, relative = true, now = new Date()): string {
  const start = dateLabel(value.start, now, relative);
  if (!value.end) return start;
  const endsSameDay =
    hasTime(value.start) && hasTime(value.end) && value.start.slice(0, 10) === value.end.slice(0, 10);
  const end = endsSameDay ? timeLabel(parseLocalDateTime(value.end)) : dateLabel(value.end, now, relative);
  return `${start} → ${end}`;
}

/** The whole dates, and the reminder on a line of its own. */
export function dateValueTooltip(value: ParsedDateValue): string {
  const whole = (text: string) => {
    const date = parseLocalDateTime(text);
    const day = date.toLocaleDateString(undefined, {
      weekday: "long",
      year: "numeric",
      month: "long",
      day: "numeric",
    });
    return hasTime(text) ? `${day} ${timeLabel(date)}` : day;
  };
  const dates = value.end ? `${whole(value.start)} → ${whole(value.end)}` : whole(value.start);
  return value.remind === undefined ? dates : `${dates}\n${localize(`Reminder: ${reminderLabel(value)}`)}`;
}
