/*
 * Checks how stored workspaces are brought up to date and how a team workspace is put together
 * from server pages and local preferences. Preferences are either passed in directly or, for
 * damaged ones, read through a stubbed `localStorage`.
 */
import { expect, test, vi } from "vitest";
import type { Page, Workspace } from "../../model/records.ts";
import { buildTeamWorkspace, migrateWorkspace } from "./workspaceForms.ts";

const page = (id: string, parentId: string | null): Page => ({
  id,
  parentId,
  title: id,
  icon: "",
  blocks: [],
  createdAt: 1,
  updatedAt: 1,
});

test("an old workspace gets the present form, one that has it stays the very object", () => {
  const old: Workspace = {
    name: "",
    pages: { a: page("a", null), b: page("b", "a") },
    rootPageIds: ["a"],
    trash: [],
    favorites: [],
    recents: [],
    settings: { theme: "dark", sidebarWidth: 300 },
  };
  // Without a version it counts as 1, so both steps run: the first replaces the dark theme, the
  // second gives page a its missing link to b.
  const migrated = migrateWorkspace(old);
  expect(migrated.version).toBe(3);
  expect(migrated.settings).toEqual({ theme: "system", sidebarWidth: 300 });
  expect(migrated.pages.a?.blocks).toMatchObject([{ type: "page", pageId: "b" }]);
  expect(migrateWorkspace(migrated)).toBe(migrated);
  expect(migrateWorkspace(null)).toBeNull();
});

test("a team workspace keeps this device's favourites as far as they still exist", () => {
  const load = { pages: { a: page("a", null) }, rootPageIds: ["a"] };
  // Only favourites accept ids that start with "row:"; recents must be among the pages, so the
  // same row id is dropped there.
  const prefs = { favorites: ["a", "gone", "row:db:r1"], recents: ["gone", "a", "row:db:r1"] };
  expect(buildTeamWorkspace({ id: "t", name: "Team" }, load, prefs)).toMatchObject({
    version: 2,
    name: "Team",
    trash: [],
    favorites: ["a", "row:db:r1"],
    recents: ["a"],
    settings: { theme: "system", sidebarWidth: 260 },
  });
});

test.each([
  ['{"favorites":[null,"a"],"recents":5,"settings":7}', ["a"]],
  ["[]", []],
  ["{broken", []],
])("a team workspace opens with damaged preferences such as %s", (text, favorites) => {
  vi.stubGlobal("localStorage", { getItem: () => text });
  const pages = { a: page("a", null) };
  const workspace = buildTeamWorkspace({ id: "t", name: "Team" }, { pages, rootPageIds: ["a"] });
  // Undone before the assertion, so that a failing case does not leave the stub to later ones.
  vi.unstubAllGlobals();
  expect(workspace).toMatchObject({ favorites, recents: [], settings: { theme: "system" } });
});
