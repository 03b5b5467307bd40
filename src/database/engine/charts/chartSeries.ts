import { type FormulaValue, isDate, isList } from "../../../formula/formulaValue.ts";
import { valueToText } from "../../../formula/values/valueToText.ts";
import { localize } from "../../../i18n/localize.ts";
import type { ColorName } from "../../../model/colors.ts";
import { formatLocalDay } from "../../../model/dateValues.ts";
import type { ChartSettings, Column, ColumnType, Row } from "../../../model/records.ts";
import { aggregateValues } from "../calculations/aggregateValues.ts";
import { isTagType } from "../properties/propertyTypes.ts";

/** One bar, point or slice. */
export interface ChartGroup {
  key: string;
  label: string;
  value: number;
  /** Only for options with a colour of their own. */
  color?: ColorName;
}

export interface ChartKey {
  key: string;
  label: string;
}

const dateTypes: readonly ColumnType[] = ["date", "created_time", "last_edited_time"];
export const isDateLike = ({ type }: Pick<Column, "type">): boolean => dateTypes.includes(type);

const dayLabel = (date: Date) => date.toLocaleDateString(undefined, { month: "short", day: "numeric" });

/** How spans of time are called, by their bucket and key: writing a date takes a while, and many rows share one. */
const spanLabels = new Map<string, string>();

function spanOf(bucket: string, key: string, write: () => string): ChartKey {
  const id = `${bucket} ${key}`;
  const label = spanLabels.get(id) ?? write();
  spanLabels.set(id, label);
  return { key, label };
}

/** The span of time that a date falls into. Weeks begin on Sunday. */
export function bucketDate(date: Date, bucket: string): ChartKey {
  // A formula can give a date that no calendar has.
  if (Number.isNaN(date.getTime())) return { key: valueToText(date), label: valueToText(date) };
  const day = formatLocalDay(date);
  switch (bucket) {
    case "year":
      return { key: day.slice(0, -6), label: day.slice(0, -6) };
    case "month":
      return spanOf(bucket, day.slice(0, -3), () =>
        date.toLocaleDateString(undefined, { month: "short", year: "numeric" }),
      );
    case "week": {
      const sunday = new Date(date.getFullYear(), date.getMonth(), date.getDate() - date.getDay());
      return spanOf(bucket, formatLocalDay(sunday), () => localize(`Week of ${dayLabel(sunday)}`));
    }
    default:
      return spanOf("day", day, () => dayLabel(date));
  }
}

/** The groups that the value of one row falls into. */
export function chartKeysOfValue(
  value: FormulaValue,
  property: Pick<Column, "type">,
  bucket: string,
): ChartKey[] {
  if (property.type === "checkbox") {
    const isChecked = value === true;
    return [{ key: isChecked ? "1" : "0", label: localize(isChecked ? "Checked" : "Unchecked") }];
  }
  const items = (isList(value) ? value : [value]).filter((item) => item !== null && item !== "");
  if (items.length === 0) return [{ key: "", label: localize("None") }];
  return items.map((item) => {
    if (isDate(item)) return bucketDate(item, bucket);
    const text = valueToText(item);
    return { key: text, label: text };
  });
}

/** What a chart calculates for each group. */
export function chartFunctionOf({ fn }: ChartSettings, valueProperty: Column | undefined): string {
  return valueProperty ? (fn ?? "sum") : "count";
}

/** The groups of a chart with a number for each, in the order in which they are drawn. */
export function chartSeries(
  rows: readonly Row[],
  chart: ChartSettings,
  groupProperty: Column | undefined,
  valueProperty: Column | undefined,
  read: (row: Row, property: Column) => FormulaValue,
): ChartGroup[] {
  const fn = chartFunctionOf(chart, valueProperty);
  const groups = new Map<string, { label: string; rows: Row[] }>();
  const options = groupProperty && isTagType(groupProperty.type) ? (groupProperty.options ?? []) : [];
  for (const option of options) groups.set(option, { label: option, rows: [] });

  const total = { key: "all", label: localize("Total") };
  for (const row of rows) {
    const keys = groupProperty
      ? chartKeysOfValue(read(row, groupProperty), groupProperty, chart.dateBucket ?? "month")
      : [total];
    for (const { key, label } of keys) {
      const group = groups.get(key);
      if (!group) groups.set(key, { label, rows: [row] });
      // A row may name one group twice.
      else if (group.rows.at(-1) !== row) group.rows.push(row);
    }
  }

  const measure = (group: readonly Row[]): number => {
    if (fn === "count" || !valueProperty) return group.length;
    const result = aggregateValues(
      fn,
      group.map((row) => read(row, valueProperty)),
    );
    return typeof result === "number" && Number.isFinite(result) ? result : 0;
  };
  const colors = groupProperty?.optionColors ?? {};
  const series = [...groups]
    .filter(([, group]) => group.rows.length > 0)
    .map(([key, { label, rows: group }]): ChartGroup => {
      const color = Object.hasOwn(colors, key) ? colors[key] : undefined;
      return { key, label, value: measure(group), ...(color && { color }) };
    });
  const compare = orderOf(groupProperty, options.length > 0);
  return series.sort((a, b) => Number(a.key === "") - Number(b.key === "") || compare(a, b));
}

function orderOf(
  property: Column | undefined,
  hasOptions: boolean,
): (a: ChartGroup, b: ChartGroup) => number {
  if (property && isDateLike(property)) return (a, b) => a.key.localeCompare(b.key);
  return hasOptions ? () => 0 : (a, b) => b.value - a.value;
}
