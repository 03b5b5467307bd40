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
  expect(drawnGroups(groups, new Set(collapsed), 50)).toHaveLength(count);
});
