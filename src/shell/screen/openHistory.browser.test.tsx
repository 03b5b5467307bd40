import { afterEach, expect, test } from "vitest";
import { page as view } from "vitest/browser";
import type { Block, Page, Row } from "../../model/records.ts";
import { page, paragraph } from "../../model/workspaceFixture.ts";
import { listPageVersions, savePageVersion } from "../../pages/history/pageVersions.ts";
import { testUser } from "../shellFixture.tsx";
import type { OpenScreen } from "./screenContext.ts";
import { openScreen } from "./screenFixture.tsx";

let close = () => {};
afterEach(() => close());

const title = () => document.querySelector<HTMLTextAreaElement>(".page-title-input")?.value;
const restore = view.getByRole("button", { name: "Restore this version" });
const entries = () =>
  Array.from(document.querySelectorAll(".version-entry small"), (count) => count.textContent);

async function open(...pages: Page[]): Promise<OpenScreen> {
  const [screen, end] = await openScreen(pages);
  close = end;
  screen.actions.selectPage(pages[0]?.id ?? "");
  return screen;
}

test("a version comes back in one step of undo, and what it replaced is kept", async () => {
  const id = crypto.randomUUID();
  const old = page(id, [paragraph("p", "three old words")], { title: "Then" });
  await savePageVersion(testUser.id, old, 1);
  const screen = await open({ ...old, title: "Now", blocks: [paragraph("p", "new")] });
  screen.memory.set({ overlay: { kind: "history" } });
  await expect.poll(entries).toEqual(["3 words"]);
  await restore.click();
  await expect.poll(title).toBe("Then");
  await expect
    .poll(async () => (await listPageVersions(testUser.id, id)).map((one) => one.page.title))
    .toEqual(["Now", "Then"]);
  await view.getByRole("button", { name: "Undo" }).click();
  await expect.poll(title).toBe("Now");
});

test("a page behind the notes password leaves no trace when a version of it comes back", async () => {
  const id = crypto.randomUUID();
  const old = page(id, [paragraph("p", "open")], { title: "Then" });
  await savePageVersion(testUser.id, old, 1);
  const screen = await open({ ...old, title: "Secret", passwordLocked: true });
  const offers = () => view.getByText("Version history").elements().length;
  screen.actions.toggleOverlay("palette");
  await expect.element(view.getByText("Keyboard shortcuts")).toBeVisible();
  expect(offers()).toBe(0);
  screen.memory.set({ notesUnlocked: true });
  await expect.poll(offers).toBe(1);
  screen.memory.set({ overlay: { kind: "history" } });
  await restore.click();
  await expect.poll(title).toBe("Then");
  expect(screen.pages()[id]?.passwordLocked).toBe(true);
  expect(await listPageVersions(testUser.id, id)).toHaveLength(1);
});

test.each([
  ["a locked row on an open page", true, false, 0],
  ["an open row on a locked page", false, true, 1],
])("%s", async (_, isRowLocked, isPageLocked, restoreButtons) => {
  const id = crypto.randomUUID();
  const database = (row: Partial<Row>): Block => ({
    id: "d",
    type: "database",
    title: "Tasks",
    view: "table",
    columns: [{ id: "name", name: "Name", type: "text" }],
    rows: [{ id: "r", cells: { name: "Call" }, ...row }],
  });
  const states = ["first", "first", "then second"].map((text) =>
    page(id, [database({ blocks: [paragraph("p", text)] })]),
  );
  for (const [at, state] of [page(id), ...states].entries()) await savePageVersion(testUser.id, state, at);
  const screen = await open(page(id, [database({ locked: isRowLocked })], { locked: isPageLocked }));
  screen.memory.set({ overlay: { kind: "history", row: { databaseId: "d", rowId: "r" } } });
  await expect.poll(entries).toEqual(["2 words", "1 word"]);
  expect(restore.elements()).toHaveLength(restoreButtons);
});
