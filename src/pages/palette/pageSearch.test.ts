import { expect, test } from "vitest";
import type { Workspace } from "../../model/records.ts";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { beginSearch, foundPages, isSearchDone, paletteSnippet, searchOn } from "./pageSearch.ts";

const searchPages = (workspace: Workspace, query: string) =>
  foundPages(searchOn(beginSearch(workspace, query)));

const secret = page("Secret", [], { passwordLocked: true, updatedAt: 50 });
const notes = workspace([
  page("Planning", [], { updatedAt: 1 }),
  page("Travel plans", [], { updatedAt: 2 }),
  page("Party", [paragraph("b1", "hello"), paragraph("b2", "we **plan** the launch")], { updatedAt: 99 }),
  page("Plan template", [], { template: true }),
  secret,
  page("Below", [paragraph("b3", "plan nobody may read")], { parentId: "Secret", updatedAt: 98 }),
]);
const search = (query: string) => searchPages(notes, query).map((hit) => hit.page.id);

test("titles come before texts, beginnings before the rest, and locked texts never", () => {
  expect(search(" PLAN ")).toEqual(["Planning", "Travel plans", "Party"]);
  expect(searchPages(notes, "plan").at(-1)).toMatchObject({ blockId: "b2", subtitle: "we plan the launch" });
  expect(search("secret")).toEqual(["Secret"]);
});

test("a word is found however its letters are written", () => {
  const biology = workspace([page("Biology", [paragraph("b1", "درسنا الخليّة والأنسجة في Café Zoë")])]);
  for (const query of ["الخليه", "انسجه", "CAFE", "zoe"]) {
    expect(searchPages(biology, query)).toMatchObject([{ blockId: "b1" }]);
  }
  expect(searchPages(biology, "ـ")).toEqual([]);
});

test("in slices, and from letter to letter, it finds what it finds at once", () => {
  const pages = Array.from({ length: 60 }, (_, index) =>
    page(`p${index}`, [paragraph(`b${index}`, `words ${"ab".repeat(index % 7)} ${index % 5 ? "" : "abc"}`)], {
      title: index % 9 ? "Note" : "Abacus",
      updatedAt: index * (index % 2 ? 1 : -1),
    }),
  );
  const many = workspace(pages);
  let search = beginSearch(many, "");
  for (const query of ["a", "ab", "aba", "abab", "ababa", "ab", "abc", "abcd", "abc", "b abc", "ـ", "ـa"]) {
    search = beginSearch(many, query, search);
    for (let slices = 0; slices < 100 && !isSearchDone(search); slices++) {
      let left = 7;
      const next = searchOn(search, () => left-- > 0);
      expect(foundPages(next).slice(0, foundPages(search).length)).toEqual(foundPages(search));
      search = next;
      // Somebody may type on before the search has come to its end.
      if (query === "ababa" && slices === 1) break;
    }
    if (query !== "ababa") expect(foundPages(search)).toEqual(searchPages(many, query));
  }
});

test("without a query the newest pages come first, with the way to them", () => {
  expect(search("")).toEqual(["Party", "Below", "Secret", "Travel plans", "Planning"]);
  expect(searchPages(notes, "below")[0]?.subtitle).toBe("Secret");
});

test("a snippet shows the words around the hit", () => {
  const text = `${"a".repeat(100)}hit${"b".repeat(100)}`;
  expect(paletteSnippet(text, 100, 3)).toBe(`…${"a".repeat(44)}hit${"b".repeat(44)}…`);
  expect(paletteSnippet("hit", 0, 3)).toBe("hit");
});
