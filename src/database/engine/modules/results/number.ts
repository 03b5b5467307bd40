/*
 * Works out one figure over the rows, a count or an aggregate of a column, and with a date and a
 * unit to compare also that of the period before. Values and times are read as lists parallel to
 * the rows, so a position in one means the same row in the others.
 */
import type { FormulaValue } from "../../../../formula/formulaValue.ts";
import { valuesEqual } from "../../../../formula/values/comparison.ts";
import { aggregateValues } from "../../calculations/aggregateValues.ts";
import { periodRange } from "../dates/calendarDays.ts";
import type { ModuleConfig } from "../moduleConfig.ts";
import type { ModuleResult } from "../moduleResult.ts";
import { rowDate } from "../rows/rowDate.ts";
import type { RowSelection } from "../rows/selectRows.ts";
import { columnOfRole } from "../sources/moduleRoles.ts";

/**
 * From the names in the config to those aggregateValues takes. What is not here, or not set, is a
 * count.
 */
const functions = new Map([
  ["sum", "sum"],
  ["avg", "average"],
  ["min", "min"],
  ["max", "max"],
]);

/** One number for all rows; null where there is none. */
function figureOf(fn: string, values: readonly FormulaValue[]): number | null {
  // Empty cells and texts are left out. With no number left the figure is null and not 0, which
  // would look like a real sum.
  const numbers = values.filter(Number.isFinite);
  const result = numbers.length > 0 ? aggregateValues(fn, numbers) : null;
  return typeof result === "number" ? result : null;
}

export function numberResult(config: ModuleConfig, selection: RowSelection, now: Date): ModuleResult {
  const { database, cells, rows } = selection;
  const fn = functions.get(config.reduce ?? "");
  // Only a count does without a property: others are not worked out while it is missing.
  const column = fn ? columnOfRole(database, config, "value") : undefined;
  const values = column
    ? selection.read("value", (row) => cells.valueOf(row, column), [column], valuesEqual)
    : undefined;
  // Takes a test on the position, not the row, so that the same one fits both values and rows.
  const figure = (isCounted: (place: number) => boolean): number | null => {
    const counted = (_: unknown, place: number) => isCounted(place);
    return fn && values ? figureOf(fn, values.filter(counted)) : rows.filter(counted).length;
  };

  const format = column?.number && { format: column.number };
  const dateId = columnOfRole(database, config, "date")?.id;
  const unit = config.options?.compare;
  if (!unit || !dateId) {
    // Without a value column only the number of rows matters, so that alone is the dependency.
    return selection.once([values ?? rows.length], () => ({
      shape: "number",
      value: figure(() => true),
      ...format,
    }));
  }
  const times = selection.read("time", (row) => rowDate(row, dateId)?.start.getTime(), []);
  return selection.once([values, times], () => {
    const figureIn = (back: number) => {
      // Going back 0 gives the current period and 1 the one before. Rows without a date count in
      // neither.
      const { start, end } = periodRange(now, unit, back);
      const [from, to] = [start.getTime(), end.getTime()];
      return figure((place) => {
        const time = times[place];
        return time !== undefined && time >= from && time < to;
      });
    };
    return { shape: "number", value: figureIn(0), previous: figureIn(1), ...format };
  });
}
