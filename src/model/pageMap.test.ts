import { expect, test, vi } from "vitest";
import { areSamePages, changedPageIds, copyPageMap, pagesWhere, withPage } from "./pageMap.ts";
import type { Page, Workspace } from "./records.ts";
import { page, paragraph, workspace } from "./testWorkspaces.ts";

const start = workspace([page("a"), page("b"), page("t", [], { template: true })]);
const edits = [
  page("a", [paragraph("one")]),
  page("b", [paragraph("two")]),
  page("a", [paragraph("three")]),
  page("t", [paragraph("four")], { template: true }),
  page("a", [], { title: "Named" }),
  page("new"),
];
const states: Workspace[] = [start];
for (const edit of edits) states.push(withPage(states.at(-1) as Workspace, edit));

test("after any steps it is known what differs, as if all pages had been compared", () => {
  for (const before of states) {
    for (const after of states) {
      const [one, other] = [before.pages, after.pages];
      expect(changedPageIds(one, other).sort()).toEqual(changedPageIds(copyPageMap(one), other).sort());
      expect(areSamePages(one, other)).toBe(areSamePages(copyPageMap(one), copyPageMap(other)));
    }
  }
});

test("after an edit only the edited page is asked whether it belongs to those that are looked for", () => {
  const isTemplate = vi.fn((one: Page) => one.template === true);
  const templates = pagesWhere(isTemplate);
  let now = start;
  templates(now.pages);
  for (const edit of edits) {
    now = withPage(now, edit);
    isTemplate.mockClear();
    const found = templates(now.pages);
    expect(isTemplate.mock.calls.length).toBeLessThanOrEqual(2);
    expect(found).toEqual(Object.values(now.pages).filter(isTemplate));
  }
  const withAnother = withPage(now, page("other", [], { template: true }));
  expect(templates(withAnother.pages).map(({ id }) => id)).toEqual(["t", "other"]);
});
