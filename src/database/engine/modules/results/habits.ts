import { formatLocalDay } from "../../../../model/dateValues.ts";
import type { Row } from "../../../../model/records.ts";
import { dayAfter } from "../dates/calendarDays.ts";
import type { ModuleConfig } from "../moduleConfig.ts";
import type { ModuleResult } from "../moduleResult.ts";
import { doneTest } from "../rows/doneRows.ts";
import { rowDate } from "../rows/rowDate.ts";
import type { RowSelection } from "../rows/selectRows.ts";

/** Keeps a habit by the rows that are done, each on the day it begins. */
export function habitsOfRows(config: ModuleConfig, selection: RowSelection, now: Date): ModuleResult {
  const { roles = {}, options } = config;
  const isDone = doneTest(selection.database, roles.done, options?.doneValues);
  const dayOf = (row: Row) => {
    const date = isDone?.(row) ? rowDate(row, roles.date) : null;
    return date && formatLocalDay(date.start);
  };
  const days = selection.read("day", dayOf, []);
  return selection.once([days], () => habitsResult(config, days, now));
}

/** From the days that were kept, as "YYYY-MM-DD". */
export function habitsResult(
  config: ModuleConfig,
  days: readonly (string | null)[],
  now: Date,
): ModuleResult {
  const kept = new Set(days);
  const weeks = config.options?.weeks ?? 26;
  const isKept = (daysAgo: number) => kept.has(formatLocalDay(dayAfter(now, -daysAgo)));
  // Today still has time: a day that is not kept yet ends no streak.
  const from = isKept(0) ? 0 : 1;
  let streak = 0;
  while (isKept(from + streak)) streak++;

  const done: string[] = [];
  let [best, run] = [0, 0];
  for (let daysAgo = 7 * weeks - 1; daysAgo >= 0; daysAgo--) {
    const day = formatLocalDay(dayAfter(now, -daysAgo));
    run = kept.has(day) ? run + 1 : 0;
    if (run > 0) done.push(day);
    best = Math.max(best, run);
  }
  return { shape: "days", done, streak, best, weeks };
}
