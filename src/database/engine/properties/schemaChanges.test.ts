import { expect, test } from "vitest";
import type { CellValue, Column, ColumnType } from "../../../model/records.ts";
import { cellsOf, database, property, row } from "../databaseFixture.ts";
import {
  changePropertyType,
  createProperty,
  deleteProperty,
  duplicateProperty,
  updateProperty,
} from "./schemaChanges.ts";

const title = property("Name", "text");

test("new properties are called after their type and numbered", () => {
  const tasks = database("tasks", [title, property("A", "number"), property("B", "number")], []);
  expect(createProperty(tasks, "number")).toMatchObject({ name: "Number 3", width: 160 });
  expect(createProperty(tasks, "formula")).toMatchObject({ name: "Formula", width: 220 });
  expect(createProperty(tasks, "number", "Score").name).toBe("Score");
  expect(createProperty(tasks, "relation").relationDatabaseId).toBe("tasks");
  expect(createProperty(tasks, "status")).toMatchObject({
    options: ["Not started", "In progress", "Done"],
    optionColors: { "Not started": "gray", "In progress": "blue", Done: "green" },
  });
});

test.each([
  ["Cost", 'prop( "Price" ) * 2 + prop("price")', 'prop("Cost") * 2 + prop("Cost")'],
  ['The "real" one', "empty(prop('Price'))", 'empty(prop("The \\"real\\" one"))'],
  ["Cost", 'prop("Pri" + "ce") + "Price" + prop("Name")', 'prop("Pri" + "ce") + "Price" + prop("Name")'],
  ["Cost", 'prop("Price") + "unfinished', 'prop("Price") + "unfinished'],
  // A name that another property has, in whatever letters, would lead formulas there.
  ["name", 'prop("Price")', 'prop("name 2")'],
])("a property that becomes %j is still read by the formula %j", (name, formula, after) => {
  const price = property("Price", "number");
  const bill = database("d", [title, price, property("Total", "formula", { formula })], []);
  const renamed = updateProperty(bill, price.id, { ...price, name });
  expect(renamed.columns[2]?.formula).toBe(after);
});

test.each<
  [ColumnType, ColumnType, (CellValue | undefined)[], (CellValue | undefined)[], string[] | undefined]
>([
  ["text", "multiselect", ["a, b", "b"], [["a", "b"], ["b"]], ["a", "b"]],
  ["text", "select", ["a, b", "b", " B"], ["a, b", "b", "b"], ["a", "b"]],
  ["checkbox", "select", [true, undefined], [true, undefined], []],
  [
    "text",
    "checkbox",
    ["yes", "No", "false", "", undefined],
    ["yes", "No", "false", "", undefined],
    undefined,
  ],
  ["text", "date", ["Mar 5, 2024", "5/3/2024", "soon"], ["2024-03-05", "2024-05-03", "soon"], undefined],
  ["person", "text", [["u1"], undefined], ["", ""], undefined],
  ["text", "files", ["a", undefined], [[], []], undefined],
  ["relation", "person", [["r1"]], [[]], undefined],
  ["text", "date", ["2024", " 3.4.2025"], ["2024", "2025-04-03"], undefined],
  [
    "text",
    "number",
    ["+49 30 123", "49 30 123", "Room 12"],
    ["+49 30 123", "49 30 123", "Room 12"],
    undefined,
  ],
  ["number", "text", [5], [5], undefined],
  ["text", "number", ["1,234.50", "$5", "12", "n/a", ""], [1234.5, 5, "12", "n/a", ""], undefined],
])("the cells of a %s property that becomes %s", (before, after, cells, expected, options) => {
  const old = property("P", before);
  const rows = cells.map((cell, index) => row(`r${index}`, cell === undefined ? {} : { p: cell }));
  const changed = updateProperty(database("d", [title, old], rows), "p", changePropertyType(old, after));
  expect(cellsOf(changed, "p")).toEqual(expected);
  expect(changed.columns[1]?.options).toEqual(options);
});

test("a tag with a comma in it stays one tag when several become possible", () => {
  const city = property("City", "select", { options: ["Paris, France"] });
  const places = database("d", [title, city], [row("r", { city: "Paris, France" })]);
  const changed = updateProperty(places, "city", changePropertyType(city, "multiselect"));
  expect(cellsOf(changed, "city")).toEqual([["Paris, France"]]);
  expect(changed.columns[1]?.options).toEqual(["Paris, France"]);
});

test("options stay when a select becomes a status, and rows are shared when only settings change", () => {
  const tag = property("Tag", "select", { options: ["A"], optionColors: { A: "red" } });
  const tasks = database("d", [title, tag], [row("r", { tag: "A" })]);
  expect(changePropertyType(tag, "status").options).toEqual(["A"]);
  expect(updateProperty(tasks, "tag", { ...tag, width: 300 }).rows).toBe(tasks.rows);
  expect(updateProperty(tasks, "gone", tag)).toBe(tasks);
});

test("a deleted property leaves no trace in cells, templates and settings", () => {
  const rule = (columnId: string) => ({ id: columnId, columnId, operator: "is", value: "x" });
  const tasks = database("d", [title, property("Tag", "select")], [row("r", { name: "n", tag: "A" })], {
    templates: [row("t", { tag: "A" })],
    boardColumnId: "tag",
    groupColumnId: "name",
    sort: { columnId: "tag", direction: "asc" },
    filters: [rule("tag"), rule("name")],
  });
  const changed = deleteProperty(tasks, "tag");
  expect(changed).toEqual({
    ...database("d", [title], [row("r", { name: "n" })]),
    templates: [row("t")],
    groupColumnId: "name",
    filters: [rule("name")],
  });
  expect(deleteProperty(changed, "name")).toBe(changed);
});

test("the other side of a two-way relation learns that it stands alone now", () => {
  const link = (name: string, pair: string): Column =>
    property(name, "relation", { relationDatabaseId: "d", relationPairColumnId: pair });
  const tasks = database("d", [title, link("Parent", "children"), link("Children", "parent")], []);
  const retyped = updateProperty(tasks, "parent", changePropertyType(link("Parent", "children"), "text"));
  for (const changed of [retyped, deleteProperty(tasks, "parent")]) {
    expect(changed.columns.map((column) => column.relationPairColumnId)).not.toContain("parent");
    expect(changed.columns.map((column) => column.relationPairColumnId)).not.toContain("children");
  }
});

test("a copy of a two-way relation keeps its links and has no pair", () => {
  const project = property("Project", "relation", { relationDatabaseId: "e", relationPairColumnId: "tasks" });
  const changed = duplicateProperty(
    database("d", [title, project], [row("r", { project: ["p1"] })]),
    "project",
  );
  const copy = changed.columns[2];
  expect(copy).toMatchObject({ name: "Project copy", relationDatabaseId: "e" });
  expect(copy).not.toHaveProperty("relationPairColumnId");
  expect(cellsOf(changed, copy?.id ?? "")).toEqual([["p1"]]);
});
