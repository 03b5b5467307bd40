import { formatLocalDay } from "../../../../model/dateValues.ts";
import { dayAfter } from "../dates/calendarDays.ts";
import type { ModuleConfig } from "../moduleConfig.ts";
import type { ModuleResult } from "../moduleResult.ts";
import { doneTest } from "../rows/doneRows.ts";
import { rowDate } from "../rows/rowDate.ts";
import type { RowSelection } from "../rows/selectRows.ts";

/** The days of all rows that are done, as "YYYY-MM-DD". */
export function doneDays({ roles = {}, options }: ModuleConfig, selection: RowSelection): Set<string> {
  const isDone = doneTest(selection.database, roles.done, options?.doneValues);
  const dates = isDone ? selection.rows.filter(isDone).map((row) => rowDate(row, roles.date)) : [];
  return new Set(dates.flatMap((date) => (date ? [formatLocalDay(date.start)] : [])));
}

export function habitsResult(config: ModuleConfig, kept: ReadonlySet<string>, now: Date): ModuleResult {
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
