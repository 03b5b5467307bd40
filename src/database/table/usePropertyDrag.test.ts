/*
 * Checks the order of columns that moveProperty gives back, as ids joined into one string. The
 * title keeps its place in every case: a drop on its first half lands after it, and dragging it
 * away changes nothing, as does an unknown id.
 */
import { expect, test } from "vitest";
import { database, property } from "../engine/databaseFixture.ts";
import { moveProperty } from "./usePropertyDrag.ts";

const tasks = database(
  "tasks",
  ["Name", "A", "B", "C"].map((name) => property(name, "text")),
  [],
);

test.each([
  ["behind another", "a", { id: "c", after: true }, "name b c a"],
  ["before another", "c", { id: "a", after: false }, "name c a b"],
  ["onto the first half of the title property", "c", { id: "name", after: false }, "name c a b"],
  ["from the first place", "name", { id: "c", after: true }, "name a b c"],
  ["onto itself", "a", { id: "a", after: true }, "name a b c"],
  ["when it is gone", "x", { id: "a", after: true }, "name a b c"],
])("a property dropped %s", (_name, id, target, order) => {
  const moved = moveProperty(tasks, id, target);
  expect(moved.columns.map((column) => column.id).join(" ")).toBe(order);
});
