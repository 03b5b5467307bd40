import { dayDifference } from "../../../database/engine/modules/dates/calendarDays.ts";
import { formatLocalDay, parseLocalDateTime } from "../../../model/dateValues.ts";
import type { StudyDay, StudySpaceData } from "../cards/spaceData.ts";

/** The local date of a time, "YYYY-MM-DD": under it a space counts what happened on that day. */
export const dayKey = (time: number): string => formatLocalDay(new Date(time));

const count = (value: unknown): number => (Number.isFinite(value) ? Number(value) : 0);

/** What a space has counted on the day of a time. */
export function studyDay(days: StudySpaceData["days"], time: number): Required<StudyDay> {
  const { n, fresh, min } = days[dayKey(time)] ?? {};
  return { n: count(n), fresh: count(fresh), min: count(min) };
}

/** How many days a date, "YYYY-MM-DD", lies ahead. */
export const daysUntil = (date: string, now: number): number =>
  dayDifference(new Date(now), parseLocalDateTime(date));

/** How many days are left until a space's exam; undefined when there is none, or none that is still ahead. */
export function daysToExam({ exam }: StudySpaceData, now: number): number | undefined {
  const isDate =
    typeof exam === "string" &&
    /^\d{4}-\d{2}-\d{2}$/.test(exam) &&
    formatLocalDay(parseLocalDateTime(exam)) === exam;
  const days = isDate ? daysUntil(exam, now) : 0;
  return days > 0 ? days : undefined;
}

export const examLabel = (days: number): string => (days === 1 ? "Exam tomorrow" : `Exam in ${days} days`);

export function nextReviewLabel(due: number, now: number): string {
  const days = dayDifference(new Date(now), new Date(due));
  if (days <= 0) return "Next review later today";
  return days === 1 ? "Next review tomorrow" : `Next review in ${days} days`;
}
