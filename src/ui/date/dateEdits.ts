import { formatLocalDay, hasTime, normalizeReminder, type ParsedDateValue } from "../../model/dateValues.ts";

/** The weekday with Monday as 0. */
const mondayIndex = (date: Date) => (date.getDay() + 6) % 7;

export const isSameDay = (a: Date, b: Date) => formatLocalDay(a) === formatLocalDay(b);

function addDays(date: Date, days: number): Date {
  return new Date(
    date.getFullYear(),
    date.getMonth(),
    date.getDate() + days,
    date.getHours(),
    date.getMinutes(),
  );
}

export const timeOfDateValue = (text: string) => (hasTime(text) ? text.slice(11, 16) : "09:00");

export const withTime = (text: string, time?: string) =>
  time ? `${text.slice(0, 10)}T${time}` : text.slice(0, 10);

export type DateField = "start" | "end";

/** Sets the day of a field, and tells which field is next. Dates in this form sort as texts. */
export function pickDay(
  value: ParsedDateValue,
  field: DateField,
  day: Date,
): { value: ParsedDateValue; next: DateField } {
  const { start, end } = value;
  const isTimed = hasTime(start);
  const source = field === "end" && end ? end : start;
  const text = withTime(formatLocalDay(day), isTimed ? timeOfDateValue(source) : undefined);
  if (field === "end" && end) {
    return text < start
      ? { value: { ...value, start: text, end: start }, next: "start" }
      : { value: { ...value, end: text }, next: "start" };
  }
  if (!end) return { value: { ...value, start: text }, next: "start" };
  const isEarlier = end < text;
  return { value: { ...value, start: text, end: isEarlier ? text : end }, next: "end" };
}

export function withEnd(value: ParsedDateValue, hasEnd: boolean): ParsedDateValue {
  const { end: _end, ...single } = value;
  return hasEnd ? { ...single, end: value.start } : single;
}

/** Gives a date times or takes them; its reminder becomes one that such a date can have. */
export function withTimes(value: ParsedDateValue, isTimed: boolean): ParsedDateValue {
  const change = (text: string) => withTime(text, isTimed ? timeOfDateValue(text) : undefined);
  const remind = normalizeReminder(value, isTimed);
  return {
    ...value,
    start: change(value.start),
    ...(value.end && { end: change(value.end) }),
    ...(remind !== undefined && { remind }),
  };
}

export function withReminder(
  value: ParsedDateValue,
  minutes: number | undefined,
  owner?: string,
): ParsedDateValue {
  const { remind: _remind, owner: _owner, ...rest } = value;
  return minutes === undefined ? rest : { ...rest, remind: minutes, ...(owner && { owner }) };
}

/** Six weeks from the Monday on or before the first of the month. */
export function monthDays(month: Date): Date[] {
  const first = new Date(month.getFullYear(), month.getMonth(), 1);
  return Array.from({ length: 42 }, (_unused, index) => addDays(first, index - mondayIndex(first)));
}

/** The same day one month on or back; the end of a short month does not skip it. */
export function moveMonth(day: Date, months: number): Date {
  return new Date(day.getFullYear(), day.getMonth() + months, Math.min(day.getDate(), 28));
}

/** The day that a key leads to from another one, if any. */
export function dayAtKey(key: string, day: Date, isRtl: boolean): Date | undefined {
  switch (key) {
    case "ArrowLeft":
      return addDays(day, isRtl ? 1 : -1);
    case "ArrowRight":
      return addDays(day, isRtl ? -1 : 1);
    case "ArrowUp":
      return addDays(day, -7);
    case "ArrowDown":
      return addDays(day, 7);
    case "PageUp":
      return moveMonth(day, -1);
    case "PageDown":
      return moveMonth(day, 1);
    default:
      return undefined;
  }
}
