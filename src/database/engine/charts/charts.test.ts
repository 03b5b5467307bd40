import { expect, test } from "vitest";
import { setTranslation } from "../../../i18n/localize.ts";
import type { ChartSettings, Column } from "../../../model/records.ts";
import { databaseCells } from "../computing/databaseCells.ts";
import { database, indexOf, property, row } from "../databaseFixture.ts";
import { bucketDate, type ChartGroup, chartSeries } from "./chartSeries.ts";
import { changeChart, planChart } from "./chartSettings.ts";
import { barShapes, donutSlices, linePoints } from "./chartShapes.ts";

test.each([
  ["year", "2025", "2025"],
  ["month", "2025-01", "Jan 2025"],
  ["week", "2024-12-29", "Week of Dec 29"],
  ["day", "2025-01-03", "Jan 3"],
])("a day by %s", (bucket, key, label) => {
  expect(bucketDate(new Date(2025, 0, 3, 23), bucket)).toEqual({ key, label });
});

const columns = [
  property("Name", "text"),
  property("Tag", "select", { options: ["B", "A", "Unused"], optionColors: { A: "red" } }),
  property("Tags", "multiselect"),
  property("Due", "date"),
  property("Done", "checkbox"),
  property("Price", "number", { number: { decimals: 1 } }),
];
const block = database("d", columns, [
  row("1", { tag: "A", tags: ["x", "y", "x"], due: "2025-02-03", done: true, price: 5 }),
  row("2", { tag: "constructor", tags: ["y"], due: "2024-12-03", price: 2.5 }),
  row("3", { tags: [], due: "2025-02-28" }),
  row("4", { tag: "B", tags: "z" }),
]);

const series = (settings: ChartSettings) => {
  const { chart, groupProperty, valueProperty } = planChart({ ...block, chart: settings });
  const { valueOf: read } = databaseCells(block, indexOf(block), []);
  return chartSeries(block.rows, chart, groupProperty, valueProperty, read);
};
const bars = (settings: ChartSettings) => series(settings).map(({ label, value }) => [label, value]);

test("rows are grouped as the property's values are", () => {
  expect(series({ groupColumnId: "tag" })).toEqual([
    { key: "B", label: "B", value: 1 },
    { key: "A", label: "A", value: 1, color: "red" },
    { key: "constructor", label: "constructor", value: 1 },
    { key: "", label: "None", value: 1 },
  ]);
  expect(bars({ groupColumnId: "tags" })).toEqual([
    ["y", 2],
    ["x", 1],
    ["z", 1],
    ["None", 1],
  ]);
  expect(bars({ groupColumnId: "due" })).toEqual([
    ["Dec 2024", 1],
    ["Feb 2025", 2],
    ["None", 1],
  ]);
  expect(bars({ groupColumnId: "done" })).toEqual([
    ["Unchecked", 3],
    ["Checked", 1],
  ]);
  expect(bars({})).toEqual([["Total", 4]]);
});

test("only what the interface calls a group is translated", () => {
  setTranslation((text) => text.toUpperCase());
  const names = ["tags", "done"].flatMap((groupColumnId) => bars({ groupColumnId }).map(([name]) => name));
  setTranslation(() => undefined);
  expect(names).toEqual(["y", "x", "z", "NONE", "UNCHECKED", "CHECKED"]);
});

test("a number is calculated for each group", () => {
  const price: ChartSettings = { groupColumnId: "tag", valueColumnId: "price" };
  expect(bars({ ...price, fn: "average" })).toEqual([
    ["B", 0],
    ["A", 5],
    ["constructor", 2.5],
    ["None", 0],
  ]);
  expect(bars({ ...price, type: "number" })).toEqual([["Total", 7.5]]);
  expect(bars({ ...price, fn: "count", groupColumnId: "price" })).toEqual([["Total", 4]]);
});

test("a new chart shows the first tag, and keeps that with the first change", () => {
  expect(planChart(block).groupProperty?.id).toBe("tag");
  const changed = changeChart(block, { valueColumnId: "price", fn: "sum" });
  expect(changed.chart).toEqual({ type: "bar", groupColumnId: "tag", valueColumnId: "price", fn: "sum" });
  expect([planChart(changed).label, planChart(changed).format(3)]).toEqual(["Sum of Price", "3.0"]);
  expect(planChart(changeChart(changed, { valueColumnId: undefined })).label).toBe("Count");
  const gone = { ...changed, columns: columns.slice(0, 1) as Column[] };
  expect(planChart(gone)).toMatchObject({ label: "Count", groupProperty: undefined });
});

const groups = (...values: number[]): ChartGroup[] =>
  values.map((value) => ({ key: `${value}`, label: "", value }));

test("bars and lines share the level of zero, and slices go round the ring", () => {
  expect(barShapes(groups(5, -3))).toEqual([
    { top: 0, height: 5 / 8 },
    { top: 5 / 8, height: 3 / 8 },
  ]);
  expect(barShapes(groups(0))).toEqual([{ top: 0, height: 0 }]);
  expect(linePoints(groups(4, 0, 2))).toEqual({
    points: [
      { x: 0, y: 0 },
      { x: 50, y: 100 },
      { x: 100, y: 50 },
    ],
    zero: 100,
  });
  const { slices, total } = donutSlices(groups(3, -5, 1));
  expect([total, slices.map(({ percent, offset, color }) => [percent, offset, color])]).toEqual([
    4,
    [
      [75, 25, "blue"],
      [25, -50, "green"],
    ],
  ]);
  expect(donutSlices(groups(0, -1))).toEqual({ slices: [], total: 0 });
});
