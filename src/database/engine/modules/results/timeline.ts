import { dayDifference } from "../dates/calendarDays.ts";
import { compareByTime, dueItems } from "../dates/dueItems.ts";
import type { ModuleConfig } from "../moduleConfig.ts";
import type { ModuleResult } from "../moduleResult.ts";
import type { RowSelection } from "../rows/selectRows.ts";
import { duePlanOf } from "./countdown.ts";

export function timelineResult(config: ModuleConfig, selection: RowSelection, now: Date): ModuleResult {
  const { doneValues: _last, ...plan } = duePlanOf(config);
  const items = dueItems(selection, { ...plan, overdueDays: 0 }, now);
  return selection.once([items], () => {
    const found = items.flatMap((item) => {
      if (!item || item.status === "overdue") return [];
      const day = dayDifference(now, item.when);
      return day < (config.options?.days ?? 7) ? [{ item, day }] : [];
    });
    found.sort((a, b) => a.day - b.day || compareByTime(a.item, b.item));
    return { shape: "list", items: found.map(({ item }) => item) };
  });
}
