/*
 * Runs the edits on a selection against pages written as one line: a page is read into blocks, an
 * edit gets the ids at chosen places, and the resulting list is written out again and compared as
 * text.
 */
import { expect, test } from "vitest";
import { readList, writeList } from "../../testing/listFixture.ts";
import { deleteBlocks, duplicateBlocks, moveTogether } from "./selectionEdits.ts";

const idsAt = (list: { id: string }[], ...places: number[]) => places.map((place) => list[place]?.id ?? "");

// The caret ^ goes to the last text up to the place of the first deleted block, else to the next:
// without b and c, place 1 holds d.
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

// For places 0 and 2 going down, one unselected block stands before c; plus the step that is 2,
// behind b and d.
test.each([
  ["a / b / c / d", [1, 2], -1, "b / c / a / d"],
  ["a / b / c / d", [1, 2], 1, "a / d / b / c"],
  ["a / b / c / d", [0, 2], 1, "b / d / a / c"],
  ["a / b / c", [0, 1], -1, "nowhere"],
  ["a / b / c", [1, 2], 1, "nowhere"],
] as const)("%s: %s go by %s to %s", (page, places, step, result) => {
  const blocks = readList(page);
  const edit = moveTogether(blocks, idsAt(blocks, ...places), step);
  expect(edit ? writeList(edit.blocks) : "nowhere").toBe(result);
});

test("copies stand behind the last selected block, with ids of their own", () => {
  const blocks = readList("a / - b {c} / d");
  const result = duplicateBlocks(blocks, idsAt(blocks, 0, 1));
  expect(writeList(result?.blocks ?? [])).toBe("a / - b {c} / a / - b {c} / d");
  expect(result?.copyIds).toEqual(result && idsAt(result.blocks, 2, 3));
  expect(new Set(result?.blocks.map((block) => block.id)).size).toBe(5);
});
