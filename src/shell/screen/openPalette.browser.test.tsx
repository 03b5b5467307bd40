import { expect, onTestFinished, test } from "vitest";
import { page as view } from "vitest/browser";
import { database, property, row } from "../../database/engine/databaseFixture.ts";
import { page } from "../../model/workspaceFixture.ts";
import { openScreen } from "./screenFixture.tsx";

test("in place of its page, a row is what the palette acts on, unless it needs the notes password", async () => {
  const { innerWidth, innerHeight } = window;
  await view.viewport(390, 800);
  onTestFinished(() => view.viewport(innerWidth, innerHeight));
  const rows = [row("r1", { name: "Paint" }), row("r2", { name: "Key" }, { passwordLocked: true })];
  const id = crypto.randomUUID();
  const [screen, close] = await openScreen([page(id, [database("tasks", [property("Name", "text")], rows)])]);
  screen.actions.selectPage(id);
  const history = view.getByRole("option", { name: /Version history/ });
  const openPaletteOn = async (rowId: string) => {
    screen.memory.set({ pendingPeek: { pageId: id, blockId: "tasks", rowId } });
    await expect.poll(() => screen.memory.state.shownRow?.rowId).toBe(rowId);
    screen.actions.toggleOverlay("palette");
    await expect.element(view.getByRole("option", { name: /Open settings/ })).toBeVisible();
  };
  await openPaletteOn("r1");
  await history.click();
  const place = { databaseId: "tasks", rowId: "r1" };
  await expect.poll(() => screen.memory.state.overlay).toMatchObject({ kind: "history", row: place });
  screen.actions.closeOverlay();
  await openPaletteOn("r2");
  await expect.element(history).not.toBeInTheDocument();
  close();
});
