import type { ColorName } from "../../../model/colors.ts";
import { amountTypes } from "../../../model/kinds/propertyKinds.ts";
import type { ChartSettings, Column, ColumnType, DatabaseBlock } from "../../../model/records.ts";
import { formatColumnNumber } from "../cells/numberFormat.ts";
import { chartFunctionOf, isDateLike } from "./chartSeries.ts";

export const chartGroupTypes: readonly ColumnType[] = [
  ...(["select", "multiselect", "status", "checkbox", "relation", "person", "created_by", "text"] as const),
  ...(["date", "created_time", "last_edited_time"] as const),
];
export const chartValueTypes = amountTypes;

export const chartFunctions = [
  { fn: "sum", label: "Sum" },
  { fn: "average", label: "Average" },
  { fn: "median", label: "Median" },
  { fn: "min", label: "Min" },
  { fn: "max", label: "Max" },
] as const;

export const chartColors: readonly ColorName[] = [
  ...(["blue", "green", "orange", "purple", "pink", "yellow", "red", "brown", "gray"] as const),
];

/** The chart of a database that nobody set up yet. */
export function defaultChart({ columns }: DatabaseBlock): ChartSettings {
  const group =
    columns.find(({ type }) => type === "select" || type === "status") ?? columns.find(isDateLike);
  return { type: "bar", ...(group && { groupColumnId: group.id }) };
}

/** The chart with some settings changed; one that becomes undefined is left out. */
export function changeChart(block: DatabaseBlock, change: Partial<ChartSettings>): DatabaseBlock {
  const settings = Object.entries({ ...(block.chart ?? defaultChart(block)), ...change });
  return { ...block, chart: Object.fromEntries(settings.filter(([, value]) => value !== undefined)) };
}

/** The settings of a chart with the properties that they mean, as far as these still serve. */
export interface ChartPlan {
  chart: ChartSettings;
  groupProperty: Column | undefined;
  valueProperty: Column | undefined;
  /** What the numbers are, such as "Sum of Price". */
  label: string;
  format(value: number): string;
}

export function planChart(block: DatabaseBlock): ChartPlan {
  const chart = block.chart ?? defaultChart(block);
  const find = (id: string | undefined, types: readonly ColumnType[]) =>
    block.columns.find((column) => column.id === id && types.includes(column.type));
  const valueProperty = find(chart.valueColumnId, chartValueTypes);
  const fn = chartFunctionOf(chart, valueProperty);
  const isCount = fn === "count" || !valueProperty;
  const name = chartFunctions.find((one) => one.fn === fn)?.label ?? "";
  return {
    chart,
    groupProperty: chart.type === "number" ? undefined : find(chart.groupColumnId, chartGroupTypes),
    valueProperty,
    label: isCount ? "Count" : `${name} of ${valueProperty.name}`,
    format: (value) =>
      isCount
        ? value.toLocaleString(undefined, { maximumFractionDigits: 2 })
        : formatColumnNumber(value, valueProperty.number),
  };
}
