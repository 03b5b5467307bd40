import { expect, test } from "vitest";
import type { FormulaValue } from "../../../formula/formulaValue.ts";
import type { Column, DatabaseBlock } from "../../../model/records.ts";
import { computeAhead, databaseCells } from "../computing/databaseCells.ts";
import { database, indexOf, property, row } from "../databaseFixture.ts";
import {
  filterOperators,
  filterValueKind,
  newFilterRule,
  shownOperator,
  withFilterValue,
} from "./filterOperators.ts";
import { matchFilter } from "./matchFilter.ts";
import { shownRows, sortAhead } from "./shownRows.ts";
import { compareCellValues, sortRows } from "./sorting.ts";

const noon = (day: number) => new Date(2024, 0, day, 12);

test.each<[string, string, FormulaValue, boolean]>([
  ["is_empty", "x", [], true],
  ["is_not_empty", "", false, true],
  ["unchecked", "", null, true],
  ["checked", "", "yes", false],
  ["contains", "  ", null, true],
  ["before", "2024-01-05", noon(4), true],
  ["before", "2024-01-05", noon(5), false],
  ["before", "2024-01-05", null, true],
  ["before", "2024-01-05", "text", false],
  ["after", "2024-01-05", noon(5), false],
  ["after", "2024-01-05", noon(6), true],
  ["is", "2024-01-05", noon(5), true],
  ["is", "soon", noon(5), false],
  ["is", "5", 5, true],
  ["gte", "1,000", 5000, false],
  ["is_not", "1,000", 5000, true],
  ["gt", " 4 ", 5, true],
  ["gt", "4", null, false],
  ["gt", "4", "5", true],
  ["contains", "5", 15, true],
  ["is", " Done ", "DONE", true],
  ["is", "a", ["b", "A"], true],
  ["not_contains", "a", ["b", "xAx"], false],
  ["not_contains", "a", null, true],
  ["is_not", "a", "", true],
  ["nonsense", "a", "b", true],
  ["constructor", "a", "b", true],
])("%s %j on %j: %s", (operator, value, cell, passes) => {
  expect(matchFilter({ operator, value }, cell)).toBe(passes);
});

test("what is computed is filtered as its values are, and a rule never says other than it does", () => {
  const sum = property("Sum", "formula");
  expect([
    filterValueKind(sum),
    filterValueKind(sum, 5),
    filterValueKind(sum, noon(1)),
    filterValueKind(sum, true),
  ]).toEqual(["text", "number", "date", "checkbox"]);
  expect(newFilterRule(sum, 5).operator).toBe("is");
  // Made while no row showed what the formula gives.
  const old = newFilterRule(sum);
  expect([old.operator, shownOperator(old, sum, 5).label]).toEqual(["contains", "="]);
  expect(withFilterValue(old, "5", sum, 5)).toEqual({ ...old, operator: "is", value: "5" });
  expect(filterOperators.checkbox.some(({ needsValue }) => needsValue)).toBe(false);
});

const status = property("Status", "status", { options: ["Todo", "Done"] });

test.each<[Column, FormulaValue[]]>([
  [status, ["Todo", "Done", "apple", "Zebra"]],
  [property("Tags", "multiselect", { options: ["b", "a"] }), [["b", "x"], ["a"], ["x"]]],
  [property("Name", "text"), ["item 2", "item 10", "Item 11"]],
  [property("N", "number"), [9, 10, 100, Number.NaN]],
  [property("Due", "date"), [noon(1), noon(2)]],
  [property("Done", "checkbox"), [true, false]],
])("values of $type properties in ascending order", (column, values) => {
  expect(values.toReversed().sort((a, b) => compareCellValues(column, a, b))).toEqual(values);
});

const tasks = database(
  "tasks",
  [property("Name", "text"), status, property("Hidden", "number"), property("Done", "checkbox")],
  [
    row("r1", { name: "b", status: "Done", hidden: 12345 }),
    row("r2", { name: "apple", done: true }),
    row("r3", { name: "Apple", status: "Other", hidden: "n/a" }),
    row("r4", { name: "c", status: "Todo" }),
  ],
  { hiddenColumnIds: ["hidden"] },
);
const shown = (settings: Partial<DatabaseBlock>, search?: string) => {
  const block = { ...tasks, ...settings };
  return shownRows(databaseCells(block, indexOf(block), []), search).map(({ id }) => id);
};
const sort = (columnId: string, direction: "asc" | "desc") => ({ sort: { columnId, direction } });

test("rows are searched, filtered and sorted", () => {
  expect(shown({}, " 234")).toEqual(["r1"]);
  expect(shown({}, "TRUE")).toEqual(["r2"]);
  expect(shown({ filters: [{ id: "f", columnId: "name", operator: "contains", value: "p" }] })).toEqual([
    "r2",
    "r3",
  ]);
  expect(shown({ filters: [{ id: "f", columnId: "gone", operator: "is", value: "p" }] })).toHaveLength(4);
  expect(shown(sort("name", "asc"))).toEqual(["r2", "r3", "r1", "r4"]);
  expect(shown(sort("name", "desc"))).toEqual(["r4", "r1", "r2", "r3"]);
  // Values that are no options come last or first, and empty cells last either way.
  expect(shown(sort("status", "asc"))).toEqual(["r4", "r1", "r3", "r2"]);
  expect(shown(sort("status", "desc"))).toEqual(["r3", "r1", "r4", "r2"]);
  expect(shown(sort("hidden", "desc"))).toEqual(["r1", "r2", "r3", "r4"]);
  expect(shown(sort("gone", "desc"))).toEqual(["r1", "r2", "r3", "r4"]);
});

test("long texts of signs that take long to compare are sorted in no time", () => {
  const marks = (last: string) => "\u0f73\u0f75".repeat(25_000) + last;
  expect(compareCellValues(property("name", "text"), marks("a"), marks("b"))).toBe(0);
});

test("an order that is known serves as long as nothing changed that it depends on", () => {
  const people = database(
    "people",
    [property("Name", "text")],
    [row("p1", { name: "b" }), row("p2", { name: "c" })],
  );
  const columns = [property("Owner", "relation", { relationDatabaseId: "people" })];
  const rows = [row("r1", { owner: ["p2"] }), row("r2", { owner: ["p1"] }), row("r3", { owner: ["p2"] })];
  const order = (direction: "asc" | "desc", index = indexOf(people), sorted = rows) => {
    const cells = databaseCells(database("notes", columns, sorted, sort("owner", direction)), index, []);
    sortAhead(cells, "owner");
    return shownRows(cells).map(({ id }) => id);
  };
  expect([order("asc"), order("asc")]).toEqual([
    ["r2", "r1", "r3"],
    ["r2", "r1", "r3"],
  ]);
  expect([order("desc"), order("desc")]).toEqual([
    ["r1", "r3", "r2"],
    ["r1", "r3", "r2"],
  ]);
  const renamed = { ...people, rows: [row("p1", { name: "b" }), row("p2", { name: "a" })] };
  expect(order("desc", indexOf(renamed))).toEqual(["r2", "r1", "r3"]);
  expect(order("desc", indexOf(renamed), rows.toReversed())).toEqual(["r2", "r3", "r1"]);
});

test("sorting from an earlier order gives the same rows", () => {
  for (const property of tasks.columns) {
    const cells = databaseCells(tasks, indexOf(tasks), []);
    const sorted = (before?: DatabaseBlock["rows"]) =>
      sortRows(tasks.rows, property, "asc", (one) => cells.valueOf(one, property), before);
    expect(sorted(tasks.rows.toReversed())).toEqual(sorted());
  }
});

test("a search finds the same rows before and after they were prepared", () => {
  const people = database("people", [property("Name", "text")], [row("p1", { name: "Ελένης" })]);
  const related = { relationDatabaseId: "people" };
  const columns = [
    ...[property("Name", "text"), property("Due", "date"), property("Tags", "multiselect")],
    ...[property("Hours", "number"), property("Owner", "relation", related)],
    property("Sum", "formula", { formula: 'prop("Name") + " " + prop("Hours") * 2' }),
  ];
  const rows = [
    row("r1", { name: "ΟΔΟΣ", due: "2026-03-04", tags: ["Haus", "Straße"], hours: 4, owner: ["p1"] }),
    row("r2", { name: "كتاب مُدَرِّسَة İstanbul", tags: ["Éclair"], hours: 0.5 }),
    row("r3", { name: "Plain", due: "soon", hours: 48 }),
  ];
  const find = (search: string, isPrepared: boolean, index = indexOf(people)) => {
    const cells = databaseCells(
      database("notes", columns, isPrepared ? rows : structuredClone(rows)),
      index,
      [],
    );
    if (isPrepared) for (const _pause of computeAhead(cells));
    return shownRows(cells, search).map(({ id }) => id);
  };
  const found = new Map<string, string[]>([
    ...[
      ["οδος", ["r1"]],
      ["ΕΛΈΝΗΣ", ["r1"]],
      ["mar 4", ["r1"]],
      ["haus, str", ["r1"]],
    ],
    ...[
      ["كتاب", ["r2"]],
      ["مدرسه", ["r2"]],
      ["eclair", ["r2"]],
      ["i̇stanbul", ["r2"]],
      ["ÉCLAIR", ["r2"]],
      ["8", ["r1", "r3"]],
      ["n 48", []],
    ],
  ] as [string, string[]][]);
  for (const [search, ids] of found) {
    expect([search, find(search, true), find(search, false)]).toEqual([search, ids, ids]);
  }
  // A linked row that is called something else by now was prepared under its old name.
  const renamed = { ...people, rows: [row("p1", { name: "Maria" })] };
  expect([find("maria", true, indexOf(renamed)), find("ελένης", true, indexOf(renamed))]).toEqual([
    ["r1"],
    [],
  ]);
});

test("a search that goes on, letter by letter and back, finds what it finds at once", () => {
  const block = { ...tasks, ...sort("name", "desc") };
  const cells = databaseCells(block, indexOf(block), []);
  for (const search of ["a", "ap", "app ", "apple", "app", "p", "", "d", "do", "odo", "o"]) {
    expect(shownRows(cells, search).map(({ id }) => id)).toEqual(shown(sort("name", "desc"), search));
  }
});
