import { compareByTime, dueItemReader } from "../dates/dueItems.ts";
import type { AgendaSourceItem, ModuleConfig } from "../moduleConfig.ts";
import type { AgendaGroups, ModuleResult } from "../moduleResult.ts";
import type { RowSelection } from "../rows/selectRows.ts";
import { duePlanOf } from "./countdown.ts";

/** One database of an agenda with its rows. */
export interface AgendaEntry {
  item: AgendaSourceItem;
  selection: RowSelection;
}

export function agendaResult(
  config: ModuleConfig,
  entries: readonly AgendaEntry[],
  now: Date,
  dailyNoteId?: string,
): ModuleResult {
  const groups: AgendaGroups = { overdue: [], today: [], tomorrow: [] };
  for (const { item, selection } of entries) {
    // Each database names its rows, and says that they are done, in its own way.
    const { repeatId, cadence, overdueDays } = duePlanOf(config);
    const { dateId, doneId } = item;
    const read = dueItemReader(selection, { dateId, doneId, repeatId, cadence, overdueDays }, now);
    for (const row of selection.rows) {
      const due = read(row);
      if (!due) continue;
      if (due.status === "overdue") groups.overdue.push(due);
      else if (due.status === "in-progress" || due.days === 0) groups.today.push(due);
      else if (due.days === 1) groups.tomorrow.push(due);
    }
  }
  groups.overdue.sort((a, b) => a.days - b.days || compareByTime(a, b));
  groups.today.sort(compareByTime);
  groups.tomorrow.sort(compareByTime);
  const items = [...groups.overdue, ...groups.today, ...groups.tomorrow];
  return { shape: "list", items, groups, ...(dailyNoteId && { dailyNoteId }) };
}
