import { expect, test, vi } from "vitest";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { PageChanges } from "./pageChanges.ts";
import { crumbsOf, foldCrumbs, isBlankPage, neighbourDays, suggestedTemplates } from "./pageFacts.ts";

const mapOf = (...pages: ReturnType<typeof page>[]) => Object.fromEntries(pages.map((one) => [one.id, one]));

test("breadcrumbs lead from the top down and end in a ring of parents", () => {
  const a = page("a", [], { parentId: "b" });
  const b = page("b", [], { parentId: "a" });
  const deep = mapOf(
    page("top"),
    page("middle", [], { parentId: "top" }),
    page("leaf", [], { parentId: "middle" }),
  );
  expect(crumbsOf(deep, deep.leaf as never).map(({ id }) => id)).toEqual(["top", "middle", "leaf"]);
  expect(crumbsOf(mapOf(a, b), a).map(({ id }) => id)).toEqual(["b", "a"]);
});

test.each([
  ["abcd", false, "abcd", ""],
  ["abcdefg", false, "afg", "bcde"],
  ["abc", true, "abc", ""],
  ["abcd", true, "cd", "ab"],
])("the way %s is folded in its middle, phone %s", (way, isPhone, shown, hidden) => {
  const folded = foldCrumbs(
    [...way].map((id) => ({ id, title: id, icon: "" })),
    isPhone,
  );
  const names = (crumbs: readonly { id: string }[]) => crumbs.map(({ id }) => id).join("");
  expect([names(folded.shown), names(folded.hidden)]).toEqual([shown, hidden]);
});

test("daily notes pass over a day that two pages claim", () => {
  const days = ["2027-01-03", "2027-01-03", "2027-01-01", "2027-01-09"];
  const pages = mapOf(...days.map((dailyDate, index) => page(`d${index}`, [], { dailyDate })));
  expect(neighbourDays(pages, "2027-01-03")).toEqual({ previous: "2027-01-01", next: "2027-01-09" });
  expect(neighbourDays(pages, "2027-01-01")).toEqual({ previous: undefined, next: "2027-01-03" });
});

test.each([
  [[paragraph("a", "  ")], undefined, true],
  [[paragraph("a", "text")], undefined, false],
  [[paragraph("a", ""), paragraph("b", "")], undefined, false],
  [[paragraph("a", "")], "norvi-art:x", false],
  [[{ ...paragraph("a", ""), children: [paragraph("b")] }], undefined, false],
])("a page is blank only with one empty paragraph and no cover (%#)", (blocks, cover, blank) => {
  expect(isBlankPage({ blocks, cover })).toBe(blank);
});

test("the three templates used last are suggested", () => {
  const template = (id: string, updatedAt: number, templateUsedAt?: number) =>
    page(id, [], { template: true, updatedAt, ...(templateUsedAt && { templateUsedAt }) });
  const pages = mapOf(
    template("old", 1),
    template("used", 2, 9),
    template("new", 5),
    template("mid", 3),
    page("no"),
  );
  expect(suggestedTemplates(pages).map(({ id }) => id)).toEqual(["used", "new", "mid"]);
});

test("changes are made over the newest record, and absent fields are left out", () => {
  const report = vi.fn();
  const shown = page("p", [], { cover: "red", title: "Old" });
  const changes = new PageChanges({ page: shown, workspace: workspace([shown]), onUpdate: report });
  changes.patch({ title: "New" });
  changes.patch({ cover: undefined });
  const last = report.mock.lastCall?.[0];
  expect(last.title).toBe("New");
  expect(Object.keys(last)).not.toContain("cover");
});
