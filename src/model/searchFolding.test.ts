/*
 * Checks that folding a text for search keeps the way back to its written form, that matches come
 * out as written, and that word counts reach titles and nested blocks.
 */
import { expect, test } from "vitest";
import { findFoldedMatches, foldForSearch } from "./searchFolding.ts";
import { blockWordCount, countWords, pageWordCount } from "./wordCount.ts";
import { paragraph } from "./workspaceFixture.ts";

// A dropped accent leaves a gap in the map: in the second row the mark at 4 gives no folded unit,
// so the entries go from 3 to 5, the text's length. The emoji takes two units, and both point to
// 0.
test.each([
  ["Caf\u00e9", "cafe", [0, 1, 2, 3, 4]],
  ["Cafe\u0301", "cafe", [0, 1, 2, 3, 5]],
  ["😀a", "😀a", [0, 0, 2, 3]],
])("folding %s remembers where each character stood", (text, folded, map) => {
  expect(foldForSearch(text)).toEqual({ folded, map });
});

test.each([
  ["aaaa", "aa", ["aa", "aa"]],
  ["مُدَرِّسَة وطالب", "مدرسه", ["مُدَرِّسَة"]],
  ["إلى أحمد", "احمد", ["أحمد"]],
  ["آمال وعلى", "علي", ["على"]],
  ["كـتـاب", "كتاب", ["كـتـاب"]],
  ["ΟΔΟΣ και οδός", "οδος", ["ΟΔΟΣ", "οδός"]],
  ["Straße, ÉCOLE 🎉!", "école 🎉", ["ÉCOLE 🎉"]],
  ["anything", "   ", []],
])("in “%s” the query “%s” finds %j", (text, query, found) => {
  expect(findFoldedMatches(text, query).map(([start, end]) => text.slice(start, end))).toEqual(found);
});

test("at most the wanted number of matches is collected", () => {
  expect(findFoldedMatches("a".repeat(50), "a", 7)).toHaveLength(7);
});

test("the words of a page are those of its title and of its blocks, nested ones too", () => {
  const toggle = {
    id: "t",
    type: "toggle",
    content: "**One** two",
    open: false,
    children: [paragraph("c", "three")],
  } as const;
  expect(countWords("  a\tb \n c ")).toBe(3);
  expect(blockWordCount({ ...toggle, children: [...toggle.children] })).toBe(3);
  expect(pageWordCount({ title: "Plan the week", blocks: [paragraph("p", "two words")] })).toBe(5);
});
