import { beforeEach, expect, test, vi } from "vitest";
import type { Page } from "../../model/records.ts";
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
