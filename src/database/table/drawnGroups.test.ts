import { expect, test } from "vitest";
import { row } from "../engine/databaseFixture.ts";
import { drawnGroups } from "./drawnGroups.ts";

const groupsOf = (count: number, size: number) =>
  Array.from({ length: count }, (_group, index) => ({
    key: `${index}`,
    rows: Array.from({ length: size }, (_row, place) => row(`${index} ${place}`)),
  }));

test.each([
  ["a few long groups", groupsOf(6, 200), [], 6],
  ["many long groups", groupsOf(40, 200), [], 6],
  ["those below collapsed ones", groupsOf(40, 200), ["0", "1"], 8],
  ["a group for each row", groupsOf(10_000, 1), [], 300],
  ["empty groups", groupsOf(10_000, 0), [], 300],
])("of %s those are drawn that a screen can hold", (_name, groups, collapsed, count) => {
  expect(drawnGroups(groups, new Set(collapsed), 50, new Set())).toHaveLength(count);
});

test("a first drawing has no more rows than a window, in however many groups", () => {
  const drawn = drawnGroups(groupsOf(40, 7), new Set(), 20, new Set());
  expect(drawn.flatMap(({ rows }) => rows)).toHaveLength(21);
});

test("rows that were added here are drawn below all others", () => {
  const drawn = drawnGroups(groupsOf(40, 200), new Set(), 50, new Set(["0 199", "39 7"]));
  expect(drawn.map(({ rows }) => rows.length)).toEqual([51, 50, 50, 50, 50, 50, 1]);
  expect(drawn.at(-1)).toMatchObject({ key: "39", rows: [{ id: "39 7" }], count: 200 });
});
