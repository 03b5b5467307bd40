/*
 * Adds up rows by group for a ring of at most five groups and one for the rest. The columns come
 * from the roles of the tile, chartSeries forms the groups, and the selection remembers the result
 * until the values read change.
 */
import { valuesEqual } from "../../../../formula/values/comparison.ts";
import { localize } from "../../../../i18n/localize.ts";
import type { Column } from "../../../../model/records.ts";
import { chartSeries } from "../../charts/chartSeries.ts";
import type { ModuleConfig } from "../moduleConfig.ts";
import { type ModuleResult, otherGroupKey, type ResultGroup } from "../moduleResult.ts";
import type { RowSelection } from "../rows/selectRows.ts";
import { columnOfRole } from "../sources/moduleRoles.ts";

/** More would be too thin to tell apart. */
const mostGroups = 5;

const sum = (groups: readonly ResultGroup[]) => groups.reduce((total, { value }) => total + value, 0);

export function breakdownResult(config: ModuleConfig, selection: RowSelection): ModuleResult {
  const { database, cells, rows } = selection;
  // Any other reduce, or none, counts rows, and a count needs no value column.
  const fn = config.reduce === "sum" ? "sum" : config.reduce === "avg" ? "average" : "count";
  const value = fn === "count" ? undefined : columnOfRole(database, config, "value");
  const group = columnOfRole(database, config, "group");
  const valuesOf = (name: string, column: Column | undefined) =>
    column && selection.read(name, (row) => cells.valueOf(row, column), [column], valuesEqual);
  return selection.once([valuesOf("group", group), valuesOf("value", value)], () => {
    const series: ResultGroup[] = chartSeries(rows, { fn }, group, value, cells.valueOf);
    const ordered = series.toSorted((a, b) => b.value - a.value);
    // Takes out all from the sixth on: 9, 7, 5, 4, 3, 2, 1 keeps the first five and makes "Other"
    // 3.
    const rest = ordered.splice(mostGroups);
    if (rest.length > 0) ordered.push({ key: otherGroupKey, label: localize("Other"), value: sum(rest) });
    // Summed once "Other" is in, so it covers every group. The negated test below catches NaN as
    // well as zero.
    const total = sum(ordered);
    // A ring cannot show what is below nothing.
    if (!(total > 0) || ordered.some((one) => one.value < 0))
      return { shape: "groups", groups: [], total: 0 };
    return { shape: "groups", groups: ordered, total };
  });
}
