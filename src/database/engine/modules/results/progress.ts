import { valuesEqual } from "../../../../formula/values/comparison.ts";
import { nestedLists } from "../../../../model/blocks/blockWalk.ts";
import type { Block } from "../../../../model/records.ts";
import { aggregateValues } from "../../calculations/aggregateValues.ts";
import type { ModuleConfig } from "../moduleConfig.ts";
import type { ModuleResult } from "../moduleResult.ts";
import { doneTest } from "../rows/doneRows.ts";
import type { RowSelection } from "../rows/selectRows.ts";
import { columnOfRole } from "../sources/moduleRoles.ts";

/**
 * 12 of 10 overflows, while a total of 0 never does, however much is done.
 */
const ratio = (done: number, total: number): ModuleResult => ({
  shape: "ratio",
  done,
  total,
  overflow: total > 0 && done > total,
});

export function progressResult(config: ModuleConfig, selection: RowSelection): ModuleResult {
  const { database, cells } = selection;
  const { target, doneValues } = config.options ?? {};
  const done = columnOfRole(database, config, "done");
  const value = columnOfRole(database, config, "value");
  // A done column wins over a target: the sum is used only where there is none.
  if (!done && value && target !== undefined) {
    const values = selection.read("value", (row) => cells.valueOf(row, value), [value], valuesEqual);
    return selection.once([values], () =>
      ratio(Number(aggregateValues("sum", values.filter(Number.isFinite))), target),
    );
  }
  const isDone = doneTest(database, done?.id, doneValues) ?? (() => false);
  // One entry for each row, done or not, so the length of the list is the total.
  const ticks = selection.read("done", isDone, []);
  return selection.once([ticks], () => ratio(ticks.filter(Boolean).length, ticks.length));
}

/** How many of the to-dos on a page are ticked, in columns and nested lines, too. */
export function todosResult(blocks: readonly Block[]): ModuleResult {
  let [done, total] = [0, 0];
  const count = (list: readonly Block[]) => {
    for (const block of list) {
      if (block.type === "todo") {
        total++;
        if (block.checked) done++;
      }
      // Nested to-dos count for themselves: a ticked one with two open ones under it gives 1 of 3.
      nestedLists(block).forEach(count);
    }
  };
  count(blocks);
  return ratio(done, total);
}
