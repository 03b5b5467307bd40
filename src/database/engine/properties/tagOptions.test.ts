import { expect, test } from "vitest";
import { cellsOf, database, property, row } from "../databaseFixture.ts";
import { addOption, addOptions, optionColor, removeOption, renameOption } from "./tagOptions.ts";

const tag = property("Tag", "multiselect", { options: ["A", "C"], optionColors: { A: "red" } });

test.each([
  ["Done", "green"],
  ["Code review", "blue"],
  ["Blocked", "red"],
  ["Urgent", "red"],
  ["Backlog", "gray"],
  ["In progress", "blue"],
  ["Not done, in progress", "green"],
  ["constructor", "gray"],
  ["A", "red"],
])("%s is %s", (option, color) => expect(optionColor(tag, option)).toBe(color));

test("new options take the next colour, and known ones are not repeated", () => {
  expect(addOption(tag, "  a ")).toBe(tag);
  expect(addOption(tag, " ")).toBe(tag);
  const ten = addOptions(property("T", "select"), [..."abcdefghij"]);
  expect(ten.optionColors).toMatchObject({ a: "gray", b: "brown", i: "red", j: "gray" });
  expect(optionColor(addOption(ten, "constructor"), "constructor")).toBe("brown");
});

const rule = { id: "f", columnId: "tag", operator: "is", value: "A" };
const press = property("Press", "button", {
  button: { actions: [{ id: "a", kind: "editRow", columnId: "tag", value: "C, A" }] },
});
const tasks = database(
  "d",
  [tag, press],
  [row("r1", { tag: "A" }), row("r2", { tag: ["A", "C"] }), row("r3", { tag: "a" })],
  {
    templates: [row("t", { tag: ["A"] })],
    filters: [rule],
    views: [{ id: "v", name: "", view: "table", filters: [rule] }],
  },
);

test("a renamed option is renamed wherever the database names it", () => {
  const renamed = renameOption(tasks, "tag", "A", "B");
  expect(cellsOf(renamed, "tag")).toEqual(["B", ["B", "C"], "a"]);
  expect(renamed.rows[2]).toBe(tasks.rows[2]);
  expect(renamed.columns[0]).toMatchObject({ options: ["B", "C"], optionColors: { B: "red" } });
  expect(renamed.templates?.[0]?.cells).toEqual({ tag: ["B"] });
  expect([renamed.filters?.[0]?.value, renamed.views?.[0]?.filters?.[0]?.value]).toEqual(["B", "B"]);
  expect(renamed.columns[1]?.button?.actions?.[0]).toMatchObject({ value: "C,B" });
  expect(renameOption(tasks, "gone", "A", "B")).toBe(tasks);
});

test("a removed option leaves the cells", () => {
  const removed = removeOption(tasks, "tag", "A");
  expect(cellsOf(removed, "tag")).toEqual(["", ["C"], "a"]);
  expect(removed.columns[0]).toMatchObject({ options: ["C"], optionColors: {} });
});

test("numbers that became options are renamed and removed like others", () => {
  const numbers = { ...tasks, rows: [1, 2].map((tag) => row(`r${tag}`, { tag })) };
  const renamed = renameOption(numbers, "tag", "1", "One");
  expect(cellsOf(removeOption(renamed, "tag", "2"), "tag")).toEqual(["One", ""]);
});
