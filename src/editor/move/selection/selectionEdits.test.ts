import { expect, test } from "vitest";
import { readList, writeList } from "../../testing/testLists.ts";
import { deleteBlocks, duplicateBlocks } from "./selectionEdits.ts";

const idsAt = (list: { id: string }[], ...places: number[]) => places.map((place) => list[place]?.id ?? "");

test.each([
  ["a / b / c / d / e", [1, 2], "a / ^d / e"],
  ["a / b / --- / c", [1], "^a / --- / c"],
  ["--- / b / c", [1, 2], "---"],
  ["a / b", [0, 1], "^"],
  ["a / b", [1], "^a"],
])("%s without %s is %s", (page, places, result) => {
  const blocks = readList(page);
  const edit = deleteBlocks(blocks, idsAt(blocks, ...places));
  expect(writeList(edit?.blocks ?? [], edit?.focus)).toBe(result);
});

test("copies stand behind the last selected block, with ids of their own", () => {
  const blocks = readList("a / - b {c} / d");
  const result = duplicateBlocks(blocks, idsAt(blocks, 0, 1));
  expect(writeList(result?.blocks ?? [])).toBe("a / - b {c} / a / - b {c} / d");
  expect(result?.copyIds).toEqual(result && idsAt(result.blocks, 2, 3));
  expect(new Set(result?.blocks.map((block) => block.id)).size).toBe(5);
});
