import { expect, test } from "vitest";
import type { CellValue, Column } from "../../../model/records.ts";
import { database, indexOf, property, row } from "../databaseFixture.ts";
import {
  cellForGroupKey,
  groupKeys,
  groupKeysOfRow,
  groupLabel,
  noGroupKey,
  tableGroups,
} from "./grouping.ts";

const options = ["A", "B", "Paris, France"];
const title = property("Name", "text");
const projects = database("projects", [title], [row("p1", { name: "Zoo" }), row("p2", { name: "Ark" })]);

const people = [
  { id: "u1", name: "Bo" },
  { id: "u2", name: "Ada" },
];

const groupsOf = (column: Column, cells: (CellValue | undefined)[]) => {
  const rows = cells.map((cell, index) => row(`r${index}`, { [column.id]: cell }));
  const block = database("d", [title, column], rows, { groupColumnId: column.id });
  const index = indexOf(block, projects);
  return tableGroups(block, rows, index, people).map((group) => [
    group.key && groupLabel(column, group.key, index, people),
    group.rows.length,
  ]);
};

test("groups of each type, in their order and with their names", () => {
  expect(groupsOf(property("Tag", "select", { options }), ["A", "Paris, France", "new", ""])).toEqual([
    ["A", 1],
    ["B", 0],
    ["Paris, France", 1],
    ["new", 1],
    ["No tag", 1],
  ]);
  expect(groupsOf(property("Tags", "multiselect", { options: ["A", "B"] }), [["A", "B", "A"], []])).toEqual([
    ["A", 1],
    ["B", 1],
    ["No tags", 1],
  ]);
  expect(groupsOf(property("N", "number", { number: { decimals: 1 } }), [10, 9, 100, ""])).toEqual([
    ["9.0", 1],
    ["10.0", 1],
    ["100.0", 1],
    ["No n", 1],
  ]);
  // Such as a property that held texts before.
  expect(groupsOf(property("N", "number"), ["soon", 10, "later", 9, ""])).toEqual([
    ["9", 1],
    ["10", 1],
    ["later", 1],
    ["soon", 1],
    ["No n", 1],
  ]);
  expect(groupsOf(property("Done", "checkbox"), [true, undefined, "yes"])).toEqual([
    ["Unchecked", 1],
    ["Checked", 2],
  ]);
  expect(
    groupsOf(property("Due", "date"), ["2025-03-14T10:00", "2024-12-01_2025-01-02", "Mar 3, 2025", "soon"]),
  ).toEqual([
    ["Dec 2024", 1],
    ["Mar 2025", 2],
    ["No due", 1],
  ]);
  const project = property("Project", "relation", { relationDatabaseId: "projects" });
  expect(groupsOf(project, [["p1"], ["p2"], "p1, gone"])).toEqual([
    ["Ark", 1],
    ["Untitled", 1],
    ["Zoo", 2],
  ]);
  expect(groupsOf(property("Who", "person"), [["u1"], ["u2"], ["u9"]])).toEqual([
    ["Ada", 1],
    ["Bo", 1],
    ["Former member", 1],
  ]);
  expect(groupsOf(property("Files", "files"), [[]])).toEqual([[null, 1]]);
});

test("keys do not depend on what is shown, and a strange month is no failure", () => {
  const tag = property("Tag", "select", { options });
  expect(groupKeys(tag, [row("r", { tag: "new" })])).toEqual([...options, "new", noGroupKey]);
  expect(groupLabel(property("Due", "date"), "2024-99", new Map(), [])).toBe("Mar 2032");
});

test.each<[Column["type"], string, CellValue]>([
  ["select", noGroupKey, ""],
  ["select", "A", "A"],
  ["multiselect", noGroupKey, []],
  ["relation", "r1", ["r1"]],
  ["checkbox", "true", true],
  ["date", "2025-03", "2025-03-01"],
  ["number", "5", 5],
  ["number", "n/a", ""],
])("a new %s cell in the group %s holds %j, and leads back there", (type, key, cell) => {
  const column = property("P", type);
  expect(cellForGroupKey(column, key)).toEqual(cell);
  const keys = groupKeysOfRow(column, row("r", { p: cell }));
  if (key !== "n/a") expect(keys).toEqual(key === noGroupKey ? [] : [key]);
});
