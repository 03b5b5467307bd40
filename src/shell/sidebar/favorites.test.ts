/*
 * Checks which favourites the sidebar lists and in what order, and where the short time texts
 * change from one unit to the next.
 */
import { expect, test } from "vitest";
import { createColumn, createDatabase, createRow } from "../../model/constructors.ts";
import { rowPageId } from "../../model/pageRules.ts";
import { page, workspace } from "../../model/workspaceFixture.ts";
import { favoritesOf } from "./favorites.ts";
import { timeAgoShort } from "./timeAgoShort.ts";

test("favourites are pages and rows; what is gone or locked away is left out", () => {
  const name = createColumn("Name", "text");
  const tasks = createDatabase("Tasks", [name], "table");
  const row = createRow(tasks, { [name.id]: "Write" });
  const id = rowPageId(tasks.id, row.id);
  // Mixes two pages and a row with a missing page and a missing row, in an order that is not
  // alphabetical, so sorting would show up as a failure.
  const favorites = ["b", id, "gone", rowPageId(tasks.id, "gone"), "a"];
  const given = workspace([page("a"), page("b"), page("c", [tasks], { parentId: "a" })], { favorites });
  expect(favoritesOf(given).map(({ id: one, title }) => [one, title])).toEqual([
    ["b", "b"],
    [id, "Write"],
    ["a", "a"],
  ]);
  // Locking page a also drops the row, because its database lies in c, a child of a. Page a itself
  // stays listed.
  const locked = { ...given, pages: { ...given.pages, a: page("a", [], { passwordLocked: true }) } };
  expect(favoritesOf(locked).map(({ title }) => title)).toEqual(["b", "a"]);
});

// Each value sits at a rounding edge: 59.6 minutes has to read "1h ago" and not "60m ago".
test.each([
  [29, "just now"],
  [30, "1m ago"],
  [59.6 * 60, "1h ago"],
  [23.6 * 3600, "1d ago"],
])("%i seconds ago reads %s", (seconds, text) => expect(timeAgoShort(0, seconds * 1000)).toBe(text));
