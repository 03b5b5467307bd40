import { dayDifference } from "../dates/calendarDays.ts";
import { compareByTime, dueItemReader } from "../dates/dueItems.ts";
import type { ModuleConfig } from "../moduleConfig.ts";
import type { ModuleResult } from "../moduleResult.ts";
import type { RowSelection } from "../rows/selectRows.ts";
import { duePlanOf } from "./countdown.ts";

export function timelineResult(config: ModuleConfig, selection: RowSelection, now: Date): ModuleResult {
  const { doneValues: _last, ...plan } = duePlanOf(config);
  const read = dueItemReader(selection, { ...plan, overdueDays: 0 }, now);
  const found = selection.rows.flatMap((row) => {
    const item = read(row);
    if (!item || item.status === "overdue") return [];
    const day = dayDifference(now, item.when);
    return day < (config.options?.days ?? 7) ? [{ item, day }] : [];
  });
  found.sort((a, b) => a.day - b.day || compareByTime(a.item, b.item));
  return { shape: "list", items: found.map(({ item }) => item) };
}
