/*
 * Merges the due rows of several databases into one agenda of overdue, today and tomorrow.
 * agendaResult reads each database with its own date and done columns but one shared plan for the
 * rest, and groupItems then sorts the lists into groups. The selection of the first database
 * remembers the result for all of them, so the lists of the others must be among its dependencies.
 */
import { compareByTime, dueItems } from "../dates/dueItems.ts";
import type { AgendaSourceItem, ModuleConfig } from "../moduleConfig.ts";
import type { AgendaGroups, DueItem, ModuleResult } from "../moduleResult.ts";
import type { RowSelection } from "../rows/selectRows.ts";
import { duePlanOf } from "./countdown.ts";

/** One database of an agenda with its rows. */
export interface AgendaEntry {
  item: AgendaSourceItem;
  selection: RowSelection;
}

function groupItems(lists: readonly (readonly (DueItem | null)[])[]): AgendaGroups {
  const groups: AgendaGroups = { overdue: [], today: [], tomorrow: [] };
  for (const item of lists.flat()) {
    if (!item) continue;
    // The order matters: what is in progress belongs to today whatever its days say, and what is
    // two or more days off lands in no group.
    if (item.status === "overdue") groups.overdue.push(item);
    else if (item.status === "in-progress" || item.days === 0) groups.today.push(item);
    else if (item.days === 1) groups.tomorrow.push(item);
  }
  groups.overdue.sort((a, b) => a.days - b.days || compareByTime(a, b));
  groups.today.sort(compareByTime);
  groups.tomorrow.sort(compareByTime);
  return groups;
}

export function agendaResult(
  config: ModuleConfig,
  entries: readonly [AgendaEntry, ...AgendaEntry[]],
  now: Date,
  dailyNoteId?: string,
): ModuleResult {
  // Each database names its rows, and says that they are done, in its own way.
  const { repeatId, cadence, overdueDays } = duePlanOf(config);
  const lists = entries.map(({ item: { dateId, doneId }, selection }) =>
    dueItems(selection, { dateId, doneId, repeatId, cadence, overdueDays }, now),
  );
  return entries[0].selection.once([...lists, dailyNoteId], () => {
    const groups = groupItems(lists);
    const items = [...groups.overdue, ...groups.today, ...groups.tomorrow];
    return { shape: "list", items, groups, ...(dailyNoteId && { dailyNoteId }) };
  });
}
