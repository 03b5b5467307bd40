import type { Row } from "../../../../model/records.ts";
import { aggregateValues } from "../../calculations/aggregateValues.ts";
import { isWithin, periodRange } from "../dates/calendarDays.ts";
import type { ModuleConfig } from "../moduleConfig.ts";
import type { ModuleResult } from "../moduleResult.ts";
import { rowDate } from "../rows/rowDate.ts";
import type { RowSelection } from "../rows/selectRows.ts";
import { columnOfRole } from "../sources/moduleRoles.ts";

const functions = new Map([
  ["sum", "sum"],
  ["avg", "average"],
  ["min", "min"],
  ["max", "max"],
]);

export function numberResult(config: ModuleConfig, selection: RowSelection, now: Date): ModuleResult {
  const { database, cells, rows } = selection;
  const column = columnOfRole(database, config, "value");
  const fn = functions.get(config.reduce ?? "");
  const figure = (some: readonly Row[]): number | null => {
    if (!fn) return some.length;
    if (!column) return null;
    const numbers = some.map((row) => cells.valueOf(row, column)).filter(Number.isFinite);
    const result = numbers.length > 0 ? aggregateValues(fn, numbers) : null;
    return typeof result === "number" ? result : null;
  };

  const format = fn && column?.number ? { format: column.number } : {};
  const dateId = columnOfRole(database, config, "date")?.id;
  const unit = config.options?.compare;
  if (!unit || !dateId) return { shape: "number", value: figure(rows), ...format };
  const figureOf = (back: number) => {
    const period = periodRange(now, unit, back);
    return figure(
      rows.filter((row) => {
        const date = rowDate(row, dateId);
        return date !== null && isWithin(date.start, period);
      }),
    );
  };
  return { shape: "number", value: figureOf(0), previous: figureOf(1), ...format };
}
