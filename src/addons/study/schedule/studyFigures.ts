import { shiftDays } from "../../../database/engine/modules/dates/calendarDays.ts";
import type { StudyDay, StudySpaceData } from "../cards/spaceData.ts";
import { dayKey, studyDay } from "./studyDays.ts";

type Days = StudySpaceData["days"];

const daysBefore = (now: number, days: number): number => shiftDays(new Date(now), -days).getTime();

/** How many days in a row something was studied. Today breaks no streak before it is over. */
export function studyStreak(days: Days, now: number): number {
  const isActive = (back: number) => {
    const { n, min } = studyDay(days, daysBefore(now, back));
    return n + min > 0;
  };
  const first = isActive(0) ? 0 : 1;
  let back = first;
  while (isActive(back)) back++;
  return back - first;
}

/** The minutes of focus of seven days, today being the last. */
export const weekFocusMinutes = (days: Days, now: number): number =>
  Array.from({ length: 7 }, (_, back) => studyDay(days, daysBefore(now, back)).min).reduce(
    (sum, minutes) => sum + minutes,
    0,
  );

/** A day in the grid of study days. */
export interface HeatmapCell {
  /** "YYYY-MM-DD" */
  date: string;
  level: "future" | "0" | "1" | "2" | "3" | "4";
  /** Missing for days to come. */
  tooltip?: string;
}

const levelOf = (value: number): HeatmapCell["level"] => {
  if (value < 1) return "0";
  if (value < 10) return "1";
  if (value < 30) return "2";
  return value < 60 ? "3" : "4";
};

function tooltipOf(date: string, { n, min }: StudyDay): string {
  const reviews = n === 1 ? "1 review" : `${n} reviews`;
  return min ? `${date}: ${reviews} · ${min} min focus` : `${date}: ${reviews}`;
}

const weeksShown = 15;

/** Fifteen weeks from Sunday to Saturday, the present one last. */
export function heatmapCells(days: Days, now: number): HeatmapCell[] {
  const today = 7 * (weeksShown - 1) + new Date(now).getDay();
  return Array.from({ length: 7 * weeksShown }, (_, at): HeatmapCell => {
    const time = daysBefore(now, today - at);
    const date = dayKey(time);
    if (at > today) return { date, level: "future" };
    const day = studyDay(days, time);
    return { date, level: levelOf(day.n + day.min), tooltip: tooltipOf(date, day) };
  });
}
