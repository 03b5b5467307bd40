/*
 * Checks how pageChoices orders pages into a tree and marks what a choice reaches, by drawing each
 * row as text.
 */
import { expect, test } from "vitest";
import type { ConnectablePage } from "../../api/contract/integrations.ts";
import { pageChoices } from "./integrationForm.ts";

const page = (id: string, parentId: string | null = null): ConnectablePage => ({
  id,
  parentId,
  title: id,
  icon: "",
});
/**
 * One dash per level. A reached page is also connected, so reached is tested first.
 */
const draw = (pages: ConnectablePage[], chosen: string[]) =>
  pageChoices(pages, chosen).map(
    ({ page, level, isConnected, isReached }) =>
      `${"-".repeat(level)}${page.id}${isReached ? " reached" : isConnected ? " chosen" : ""}`,
  );

test("a chosen page takes those below it along", () => {
  const pages = [
    page("home"),
    page("work"),
    page("plans", "work"),
    page("old", "plans"),
    page("lost", "gone"),
  ];
  expect(draw(pages, ["work"])).toEqual(["home", "work chosen", "-plans reached", "--old reached", "lost"]);
  // "old" is chosen itself, but "plans" above it already covers it, so it counts as reached.
  expect(draw(pages, ["plans", "old"])).toEqual(["home", "work", "-plans chosen", "--old reached", "lost"]);
});

test("lists no deeper than twenty levels below the top", () => {
  const chain = Array.from({ length: 30 }, (_, level) =>
    page(`p${level}`, level > 0 ? `p${level - 1}` : null),
  );
  // Levels 0 to 20 make 21 rows; the other 9 pages are left out.
  expect(draw(chain, [])).toHaveLength(21);
});
