import { expect, test } from "vitest";
import { page, paragraph, workspace } from "../../model/testWorkspaces.ts";
import { paletteSnippet, searchPages } from "./pageSearch.ts";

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

test("without a query the newest pages come first, with the way to them", () => {
  expect(search("")).toEqual(["Party", "Below", "Secret", "Travel plans", "Planning"]);
  expect(searchPages(notes, "below")[0]?.subtitle).toBe("Secret");
});

test("a snippet shows the words around the hit", () => {
  const text = `${"a".repeat(100)}hit${"b".repeat(100)}`;
  expect(paletteSnippet(text, 100, 3)).toBe(`…${"a".repeat(44)}hit${"b".repeat(44)}…`);
  expect(paletteSnippet("hit", 0, 3)).toBe("hit");
});
