import { beforeEach, expect, test, vi } from "vitest";
import type { Block, Page } from "../../model/records.ts";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { PageHistoryWatcher } from "./PageHistoryWatcher.ts";
import { savePageVersion } from "./pageVersions.ts";

vi.mock("./pageVersions.ts", () => ({ savePageVersion: vi.fn(async () => {}) }));
const stored = () => vi.mocked(savePageVersion).mock.calls.map(([, page, at]) => [page.title, at]);
beforeEach(() => vi.mocked(savePageVersion).mockClear());

const first: Page = {
  id: "a",
  parentId: null,
  title: "One",
  icon: "",
  blocks: [],
  createdAt: 1,
  updatedAt: 5,
};

test("keeps the state before the first change, then one state every five minutes", () => {
  const watcher = new PageHistoryWatcher("me", { a: first });
  watcher.check({ a: first }, 1_000);
  expect(stored()).toEqual([]);
  watcher.check({ a: { ...first, title: "Two" } }, 1_000);
  expect(stored()).toEqual([
    ["One", 5],
    ["Two", 1_000],
  ]);
  const third = { ...first, title: "Three" };
  watcher.check({ a: third }, 121_000);
  expect(stored()).toHaveLength(2);
  watcher.check({ a: third }, 301_000);
  expect(stored().slice(2)).toEqual([["Three", 301_000]]);
});

test("goes on at once after the clock was set back by a month", () => {
  const watcher = new PageHistoryWatcher("me", { a: first });
  const month = 30 * 86_400_000;
  watcher.check({ a: { ...first, title: "Two" } }, month + 1_000);
  expect(watcher.check({ a: { ...first, title: "Three" } }, 1_000)).toBeUndefined();
  expect(stored().at(-1)).toEqual(["Three", 1_000]);
});

test.each<[string, Partial<Page>]>([
  ["moved", { parentId: "b" }],
  ["locked with the notes password", { title: "Two", passwordLocked: true }],
  ["changed under a locked page", { title: "Two", parentId: "locked" }],
])("keeps nothing of a page that was %s", (_, change) => {
  const locked: Page = { ...first, id: "locked", passwordLocked: true };
  const watcher = new PageHistoryWatcher("me", { a: first, locked });
  watcher.check({ a: { ...first, ...change }, locked }, 1_000);
  expect(stored()).toEqual([]);
});

test("keeps at once what was there before the person's first change, and before one that takes most of it", () => {
  const text = "some words that nobody wants to write again";
  const write = (content: string, title = "One"): Page =>
    page("a", [paragraph("p", content), paragraph("q", "and two more")], { title, updatedAt: 5 });
  const steps = [write(text), write(`${text}!`), write(`${text}!`, "Two"), write(""), write("x")];
  const watcher = new PageHistoryWatcher("me", { a: steps[0] as Page });
  steps.forEach((after, at) => {
    const before = steps[at - 1];
    if (before) watcher.keepBeforeOwnStep(workspace([before]), workspace([after]));
  });
  expect(vi.mocked(savePageVersion).mock.calls.map(([, kept]) => kept)).toEqual([steps[0], steps[2]]);
});

test("what somebody studies makes no version, and is kept when its block goes", () => {
  const study = (n: number): Block => ({
    ...{ id: "s", type: "addon", addon: "study", kind: "space", schemaVersion: 1 },
    data: { v: 1, days: { "2026-03-01": { n } } },
  });
  const text = paragraph("p", "some more words than the block has");
  const steps = [page("a", [study(1), text]), page("a", [study(2), text]), page("a", [text])];
  const watcher = new PageHistoryWatcher("me", { a: steps[0] as Page });
  watcher.check({ a: steps[1] as Page }, 1_000);
  watcher.keepBeforeOwnStep(workspace([steps[0] as Page]), workspace([steps[1] as Page]));
  expect(stored()).toEqual([]);
  watcher.keepBeforeOwnStep(workspace([steps[1] as Page]), workspace([steps[2] as Page]));
  const [[, kept, , mayBeKnown]] = vi.mocked(savePageVersion).mock.calls as [
    Parameters<typeof savePageVersion>,
  ];
  expect([kept, mayBeKnown]).toEqual([steps[1], false]);
});

test("answers when to look again at what changed too soon", () => {
  const watcher = new PageHistoryWatcher("me", { a: first });
  expect(watcher.check({ a: { ...first, title: "Two" } }, 1_000)).toBeUndefined();
  const third = { ...first, title: "Three" };
  expect(watcher.check({ a: third }, 121_000)).toBe(180_000);
  expect(watcher.check({ a: third }, 301_000)).toBeUndefined();
  expect(stored().at(-1)).toEqual(["Three", 301_000]);
});

test("after the lock was taken off, versions begin with the state that is open", () => {
  const locked = { ...first, title: "Secret", passwordLocked: true };
  const watcher = new PageHistoryWatcher("me", { a: locked });
  watcher.check({ a: { ...locked, title: "More secret" } }, 1_000);
  const open = { ...first, title: "Open", updatedAt: 2_000 };
  watcher.check({ a: open }, 3_000);
  expect(stored()).toEqual([]);
  watcher.check({ a: { ...open, title: "Edited" } }, 4_000);
  expect(stored()).toEqual([
    ["Open", 2_000],
    ["Edited", 4_000],
  ]);
});

test("locking a row keeps nothing of what is written in it", () => {
  const withRow = (passwordLocked: boolean, title = "One"): Page => {
    const row = { id: "r", cells: {}, blocks: [paragraph("p", "hidden words")], passwordLocked };
    return page("a", [{ id: "d", type: "database", title: "", view: "table", columns: [], rows: [row] }], {
      title,
    });
  };
  const watcher = new PageHistoryWatcher("me", { a: withRow(false) });
  watcher.check({ a: withRow(true) }, 1_000);
  expect(stored()).toEqual([]);
  watcher.check({ a: withRow(true, "Two") }, 2_000);
  expect(stored()).toHaveLength(2);
  const [[, before]] = vi.mocked(savePageVersion).mock.calls as [[string, Page]];
  expect(JSON.stringify(before)).not.toContain("hidden words");
});
