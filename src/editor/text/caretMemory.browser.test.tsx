/*
 * Checks in a real browser that undo and redo bring the caret or selection back. Each case opens a
 * text in which | marks the caret or both ends of a selection, makes one change, then swaps the
 * block records inside travelWithCaret and compares the marked text.
 */
import { afterEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { travelWithCaret } from "../list/undoCaret.ts";
import {
  closePage,
  currentBlocks,
  firstSurface,
  markedText,
  openText,
  press,
  replaceBlocks,
} from "../testing/pageFixture.tsx";

afterEach(closePage);

/**
 * A paste event made by a script inserts nothing by itself, so the text can arrive only through a
 * handler of the page.
 */
async function paste(text: string): Promise<void> {
  const clipboardData = new DataTransfer();
  clipboardData.setData("text/plain", text);
  firstSurface().dispatchEvent(
    new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true }),
  );
}

test.each([
  ["lines pasted into the middle", "one |two", () => paste("two a\nb"), "b|two"],
  ["words pasted over a selection", "one |two| three", () => paste("words"), "one words| three"],
  ["one more of the same letter", "a|aa", () => press("a"), "aa|aa"],
  ["a mark", "say |it| loud", () => press("{Control>}b{/Control}"), "say **|it|** loud"],
  ["the marker that closes a mark", "a _b|", () => press("_"), "a _b_|"],
  ["Enter", "a **b|c**", () => press("{Enter}"), "|**c**"],
])("undoing %s puts the caret back, and so does redoing it", async (_name, start, change, end) => {
  await openText(start);
  // The very records are kept for the way back: remembered selections are keyed by record object,
  // so an equal copy would find none.
  const before = currentBlocks();
  const travelTo = (blocks: typeof before) =>
    travelWithCaret(currentBlocks, () => {
      replaceBlocks(blocks);
      return true;
    });
  await change();
  await expect.poll(markedText).toBe(end);
  const after = currentBlocks();
  await press("{Control>}z{/Control}");
  travelTo(before);
  await expect.poll(markedText).toBe(start);
  travelTo(after);
  await expect.poll(markedText).toBe(end);
});

test("undoing a table with the caret in a cell goes on in the line that it was made of", async () => {
  await openText("/table|");
  const before = currentBlocks();
  replaceBlocks([{ id: "table", type: "table", rows: [["", ""]] }]);
  // The click moves the caret into a block that the undo takes away again.
  const cell = page.getByRole("textbox", { name: "Row 1, column 1" });
  await cell.click();
  travelWithCaret(currentBlocks, () => {
    replaceBlocks(before);
    return true;
  });
  await expect.poll(markedText).toBe("/table|");
});
