import { expect, test } from "vitest";
import { database, row } from "../../database/engine/databaseFixture.ts";
import { createBlockFromMenu } from "../../editor/list/newBlocks.ts";
import type { Row } from "../../model/records.ts";
import { page } from "../../model/workspaceFixture.ts";
import { openScreen } from "./screenFixture.tsx";
import { hidesNotes } from "./useTransfer.ts";

async function pictureFile(): Promise<File> {
  const canvas = new OffscreenCanvas(20, 20);
  canvas.getContext("2d")?.fillRect(0, 0, 20, 20);
  return new File([await canvas.convertToBlob({ type: "image/png" })], "dot.png", { type: "image/png" });
}

test("a picture that was on its way when the page was locked still comes in", async () => {
  const empty = createBlockFromMenu("image");
  const [screen, close] = await openScreen([page("Home", [empty])]);
  const frame = () => document.querySelector('[aria-label="Image"]');
  await expect.poll(frame).not.toBeNull();
  const dataTransfer = new DataTransfer();
  dataTransfer.items.add(await pictureFile());
  frame()?.dispatchEvent(new DragEvent("drop", { dataTransfer, bubbles: true, cancelable: true }));
  const home = () => screen.pages().Home ?? page("gone");
  screen.actions.updatePage({ ...home(), locked: true });
  await expect.poll(() => home().blocks[0]).toMatchObject({ dataUrl: expect.stringMatching(/^data:image/) });
  expect(home().locked).toBe(true);
  close();
});

test("a page needs the notes password for a locked row below it", () => {
  const hides = (rest: Partial<Row>) => {
    const inner = page("inner", [database("tasks", [], [row("r", {}, rest)])], { parentId: "outer" });
    return hidesNotes({ outer: page("outer"), inner }, "outer");
  };
  expect([hides({}), hides({ passwordLocked: true })]).toEqual([false, true]);
});
