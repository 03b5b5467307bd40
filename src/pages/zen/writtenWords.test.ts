/*
 * Follows one WrittenWords counter through a single visit: writing on page a, a move to page b,
 * and a move into a table row on b. Each step depends on the place and baseline left by the one
 * before.
 */
import { expect, test } from "vitest";
import { createDatabase } from "../../model/constructors.ts";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { WrittenWords } from "./writtenWords.ts";

test("words added are carried from page to page and into rows, and deleting takes away only this page's", () => {
  const database = createDatabase("Tasks", [], "table");
  const row = (words: string) => ({ id: "row", cells: {}, blocks: [paragraph("r", words)] });
  const pages = (a: string, b: string, inRow = "") =>
    workspace([
      page("a", [paragraph("1", a)]),
      page("b", [paragraph("2", b), { ...database, rows: [row(inRow)] }]),
    ]).pages;

  const counter = new WrittenWords(pages("one two", "three"), { pageId: "a" });
  expect(counter.count(pages("one two more words", "three"), { pageId: "a" })).toEqual({
    words: 5,
    added: 2,
  });
  const before = pages("one two more words", "three");
  const { added } = counter.count(before, { pageId: "b" });
  expect(added).toBe(2);
  // Page b is now below its baseline; the loss is held at 0, so the 2 carried from page a stay.
  expect(counter.count(pages("one two more words", ""), { pageId: "b" }).added).toBe(2);

  const inRow = { pageId: "b", rowId: "row" };
  // This call makes the move while the row is still empty. Without it the baseline would already
  // include the three new words, and added would stay 2 instead of 2 + 3.
  counter.count(before, inRow);
  expect(counter.count(pages("one two more words", "three", "in the row"), inRow)).toEqual({
    words: 3,
    added: 5,
  });
});
