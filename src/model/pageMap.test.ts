import { expect, test, vi } from "vitest";
import { addPages } from "./operations/pages.ts";
import { moveToTrash, restoreFromTrash } from "./operations/trash.ts";
import { areSamePages, changedPageIds, changedPages, copyPageMap, withPage } from "./pageMap.ts";
import { pagesWhere } from "./pagesWhere.ts";
import type { Page, Workspace } from "./records.ts";
import { page, paragraph, workspace } from "./workspaceFixture.ts";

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

test("whatever happens to pages, what differs between two states is known exactly", () => {
  const random = (below: number) => Math.floor(Math.random() * below);
  const steps: ((now: Workspace, step: number) => Workspace)[] = [
    (now, step) => withPage(now, page(`p${random(6)}`, [paragraph("text", String(step))])),
    (now, step) => addPages(now, [page(`p${random(6)}`), page(`new${step}`)]),
    (now) => moveToTrash(now, `p${random(6)}`),
    (now) => restoreFromTrash(now, now.trash[0]?.page.id ?? ""),
    (now) => ({ ...now, favorites: [] }),
  ];
  const all = [workspace([page("p0"), page("p1")])];
  for (let step = 0; step < 100; step++) {
    // As after an undo, it may go on from an earlier state.
    const from = all.at(random(4) === 0 ? random(all.length) : -1) as Workspace;
    all.push((steps[random(steps.length)] as (typeof steps)[0])(from, step));
    const [one, other] = [all.at(-1), all[random(all.length)]] as [Workspace, Workspace];
    const known = changedPages(one, other).sort();
    const ids = new Set([...Object.keys(one.pages), ...Object.keys(other.pages)]);
    expect(known).toEqual([...ids].filter((id) => one.pages[id] !== other.pages[id]).sort());
  }
});
