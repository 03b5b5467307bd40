import { expect, test, vi } from "vitest";
import { areSamePages, changedPageIds, copyPageMap, onceForPages, withPage } from "./pageMap.ts";
import type { Workspace } from "./records.ts";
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

test("what is made of all pages is made again only after edits that concern it", () => {
  const compute = vi.fn((pages: Workspace["pages"]) => Object.values(pages).filter((one) => one.template));
  const templates = onceForPages(compute, (one) => one.template === true);
  for (const { pages } of states) expect(templates(pages)).toEqual(compute(pages));
  expect(compute).toHaveBeenCalledTimes(states.length + 2);
});
