import { findRow } from "../../rows/findRow.ts";
import { parseCadence } from "../dates/cadence.ts";
import { compareDueItems, type DuePlan, dueItemReader, dueItems } from "../dates/dueItems.ts";
import type { ModuleConfig } from "../moduleConfig.ts";
import type { DueItem, ModuleResult } from "../moduleResult.ts";
import type { RowSelection } from "../rows/selectRows.ts";
import { lockedRow } from "./lockedRow.ts";

/** How the roles and options of a tile say when rows are due. */
export const duePlanOf = ({ roles = {}, options = {} }: ModuleConfig): DuePlan => ({
  nameId: roles.name,
  dateId: roles.date,
  doneId: roles.done,
  repeatId: roles.repeat,
  cadence: parseCadence(options.repeat ?? ""),
  doneValues: options.doneValues,
  overdueDays: options.overdueDays ?? 7,
});

/** The first few in order: sorting thousands for one of them would take its time. */
function firstItems(items: readonly (DueItem | null)[], count: number): DueItem[] {
  const first: DueItem[] = [];
  for (const item of items) {
    if (!item) continue;
    const last = first.at(-1);
    if (first.length === count && last && compareDueItems(item, last) >= 0) continue;
    const place = first.findLastIndex((other) => compareDueItems(other, item) <= 0) + 1;
    first.splice(place, 0, item);
    if (first.length > count) first.pop();
  }
  return first;
}

export function countdownResult(config: ModuleConfig, selection: RowSelection, now: Date): ModuleResult {
  const plan = duePlanOf(config);
  const { pinned: [pinnedId] = [], limit = 3 } = config.narrow ?? {};
  if (pinnedId !== undefined) {
    // Somebody chose this row: neither the view nor its being over takes it away.
    const row = findRow(selection.database, pinnedId);
    if (!row || !selection.isHidden(row)) {
      const read = dueItemReader(selection, plan, now);
      return { shape: "item", item: row ? read(row, true) : null };
    }
    const item = { ...lockedRow(selection, pinnedId), when: now, timed: false, days: 0 };
    return { shape: "item", item: { ...item, status: "upcoming" } };
  }
  const items = dueItems(selection, plan, now);
  return selection.once([items], () => {
    if (config.reduce === "each") return { shape: "list", items: firstItems(items, limit) };
    return { shape: "item", item: firstItems(items, 1)[0] ?? null };
  });
}
