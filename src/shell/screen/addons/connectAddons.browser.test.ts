/*
 * Checks what an add-on may do to the open workspace once connectAddons has handed it over. Every
 * test opens a screen with the pages Home and Set, calls hostServices as an add-on would, and
 * reads the outcome from the screen. The services are shared by the module, so they have to be
 * disconnected after each test.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { page as view } from "vitest/browser";
import { hostServices } from "../../../addons/host/hostServices.ts";
import type { AddonBlock, Page } from "../../../model/records.ts";
import { page } from "../../../model/workspaceFixture.ts";
import { merging } from "../../../store/merging.ts";
import type { OpenScreen } from "../screenContext.ts";
import { openScreen } from "../screenFixture.tsx";
import { placeOnScreen } from "../tabs.ts";
import { connectAddons } from "./connectAddons.ts";

const block: AddonBlock = { id: "x", type: "addon", addon: "cards", kind: "set", schemaVersion: 1, data: 0 };

let screen: OpenScreen;
let ends: (() => void)[];
beforeEach(async () => {
  const [opened, close] = await openScreen([page("Home"), page("Set", [block])]);
  screen = opened;
  // The add-ons are let go first, while the screen they use is still open.
  ends = [connectAddons(screen, { files: null, workspaceId: "here" }), close];
});
afterEach(() => {
  for (const end of ends) end();
});

/**
 * Clears both locks before it sets the given one, so lock({}) unlocks the page.
 */
const lock = (part: Partial<Page>) =>
  screen.actions.updatePage({
    ...(screen.pages().Set as Page),
    locked: false,
    passwordLocked: false,
    ...part,
  });
const patch = (data: unknown) => hostServices.patchBlock("cards", "Set", "x", { data });
const stored = () => ((screen.pages().Set as Page).blocks[0] as AddonBlock).data;

test("locks bind add-ons, the notes password until it is given", async () => {
  // The entries are evaluated from left to right, so stored() reads what the patch left behind.
  expect([patch(1), stored()]).toEqual([true, 1]);
  lock({ locked: true });
  expect([patch(2), stored()]).toEqual([false, 1]);
  await expect.element(view.getByText("“Set” is locked. Unlock it first.")).toBeVisible();
  lock({ passwordLocked: true });
  // A refusal comes back as false from a patch and as an empty id from createPage.
  expect([patch(3), hostServices.createPage({ parentId: "Set" }), stored()]).toEqual([false, "", 1]);
  screen.memory.set({ notesUnlocked: true });
  expect([patch(4), stored()]).toEqual([true, 4]);
});

test("what an add-on remembers is no text: locks let it pass, and undo leaves it", async () => {
  // connectAddons is called directly here, so the merging code that it counts on has to be loaded
  // first.
  await merging.fetch();
  const space = { ...block, addon: "study", kind: "space", data: { v: 1, newPerDay: 20, days: {} } };
  const change = (data: object) =>
    hostServices.patchBlock("study", "Set", "x", (latest) => ({
      data: { ...(latest.data as object), ...data },
    }));
  const write = (title: string) => screen.actions.updatePage({ ...(screen.pages().Set as Page), title });
  screen.actions.updatePage({ ...(screen.pages().Set as Page), blocks: [space] });
  write("Physics");
  expect(change({ days: { "2026-03-02": { n: 1 } } })).toBe(true);
  expect(change({ newPerDay: 5 })).toBe(true);
  lock({ locked: true });
  // The lock stops newPerDay, which is a setting, but lets days through, which holds what the
  // add-on remembers.
  expect([change({ newPerDay: 9 }), change({ days: { "2026-03-02": { n: 2 } } })]).toEqual([false, true]);
  lock({});
  const days = { "2026-03-02": { n: 2 } };
  const shown = () => [screen.pages().Set?.title, stored()];
  // One undo takes back the title and newPerDay together, from 5 to 20, while days keeps n at 2;
  // redo brings back both and still leaves days alone.
  expect([screen.store.undo(), ...shown()]).toEqual([true, "Set", { v: 1, newPerDay: 20, days }]);
  expect([screen.store.redo(), ...shown()]).toEqual([true, "Physics", { v: 1, newPerDay: 5, days }]);
});

test("a page that an add-on makes opens in front of its view", () => {
  const shown = () => placeOnScreen(screen.memory.state.navigation);
  screen.actions.openPlace({ kind: "view", key: "cards:all" });
  expect(shown().kind).toBe("view");
  const pageId = hostServices.createPage({ title: "New", blocks: [block] });
  expect(shown()).toEqual({ kind: "page", pageId });
  expect(screen.pages()[pageId]).toMatchObject({ title: "New", blocks: [block] });
});
