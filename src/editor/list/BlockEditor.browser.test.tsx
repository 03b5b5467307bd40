/*
 * Drives the block editor in a real browser: each test opens a page, sends keys or clicks, and
 * compares what the page then holds with a short written form of the list. `open` puts the caret
 * into the first block, so typing can begin at once, and `written` reads the blocks back with
 * `writeList`. Keys take effect with a delay, so the tests mostly poll for a result instead of
 * reading it once. The last two tests look at the drawing itself: that text in sight does not
 * jump, and that typing leaves other blocks undrawn.
 */
import { afterEach, expect, onTestFinished, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { blockKinds } from "../../model/kinds/blockKinds.ts";
import { createBlock } from "../../model/kinds/textKinds.ts";
import type { Block } from "../../model/records.ts";
import { slots } from "../../seams/slots.ts";
import { writeList } from "../testing/listFixture.ts";
import { closePage, currentBlocks, openBlocks, replaceBlocks } from "../testing/pageFixture.tsx";
import { focusBlock } from "../text/focusBlock.ts";

/**
 * Keys go to whatever element has the focus, so this returns only once an editable text holds it;
 * keys sent earlier would miss the block.
 */
async function open(start: string | Block[]): Promise<void> {
  await openBlocks(start);
  focusBlock(currentBlocks()[0]?.id ?? "");
  await expect.poll(() => document.activeElement?.getAttribute("data-editable")).toBe("true");
}
/**
 * Hands back the polling expectation itself: `await written().toBe(…)` reads the blocks again and
 * again until they match or the time is up.
 */
const written = () => expect.poll(() => writeList(currentBlocks()));

afterEach(closePage);

test("a page is written with the keyboard alone", async () => {
  await open("");
  await userEvent.keyboard("# Plan{Enter}- milk{Enter}oats{Enter}{Tab}soy{Enter}{Enter}");
  // `{Shift>}` holds the key down until `{/Shift}`. Shift+Tab after the empty line leads out of
  // the nested list, so the divider and "done" stand at the top level.
  await userEvent.keyboard("{Shift>}{Tab}{/Shift}---done");
  await written().toBe("# Plan / - milk / - oats {- soy} / --- / done");
});

test("a space after typed brackets belongs to them", async () => {
  await open("");
  // A doubled bracket is how the keyboard syntax writes a single one: what is typed is "[] call
  // Sara", and both spaces before the name have to survive.
  await userEvent.keyboard("[[] call  Sara");
  await written().toBe("[] call  Sara");
});

test("the slash menu turns a block into the kind that is chosen", async () => {
  await open("Intro");
  await userEvent.keyboard(" /hea");
  await expect.element(page.getByText("Blocks matching “hea”")).toBeVisible();
  // The arrow moves on to the second match, which is why a heading of level two comes out. The "!"
  // shows that the caret is back in the text and that the query is gone from it.
  await userEvent.keyboard("{ArrowDown}{Enter}!");
  await written().toBe("## Intro!");
  await userEvent.keyboard(" /nothing");
  expect(document.querySelector(".slash-menu")).toBeNull();
});

test("after a new block that is no text the keyboard goes on", async () => {
  await open("one / two");
  // The caret lands at the beginning of "two" once the divider is there, so "new " is written
  // before it; `{End}` then goes behind "two" to open a line for the table.
  await userEvent.keyboard("{Enter}/divider{Enter}new {End}{Enter}/table{Enter}");
  await expect.poll(() => document.activeElement?.getAttribute("aria-label")).toBe("Row 1, column 1");
  await userEvent.keyboard("cell");
  await written().toBe("one / --- / new two / (table)");
  // The table is the fourth block; the typed word has to be in the first of its three cells.
  await expect.poll(() => JSON.stringify(currentBlocks()[3])).toContain('["cell","",""]');
});

test("arrows lead out of a table: to the text above it, and to where writing goes on below", async () => {
  await open("one");
  await userEvent.keyboard("{Enter}/table{Enter}");
  await expect.poll(() => document.activeElement?.getAttribute("aria-label")).toBe("Row 1, column 1");
  await userEvent.keyboard("{ArrowUp}");
  await expect.poll(() => document.activeElement?.getAttribute("data-editable")).toBe("true");
  // The mark ends up behind "one", which proves that the arrow put the caret at the end of the
  // text above.
  await userEvent.keyboard("!");
  await page.getByRole("textbox", { name: "Row 2, column 1" }).click();
  // From the second row the first arrow still stays in the table and the next one leaves it; the
  // letters then begin a new text below.
  await userEvent.keyboard("{ArrowDown}{ArrowDown}two");
  await written().toBe("one! / (table) / two");
});

test("Escape closes the menu and leaves the text", async () => {
  await open("");
  await userEvent.keyboard("/");
  await expect.element(page.getByText("To-do list")).toBeVisible();
  await userEvent.keyboard("{Escape}");
  await expect.poll(() => document.querySelector(".slash-menu")).toBeNull();
  await userEvent.keyboard("x");
  await written().toBe("/x");
});

test("the block menu colours, copies and turns a block", async () => {
  await open("one / two");
  // Looked up anew at each use, since edits may replace the element. It finds the first handle in
  // the page.
  const handle = () => document.querySelector<HTMLElement>(".drag-handle");
  handle()?.click();
  await page.getByRole("menuitemradio", { name: "Green text" }).click();
  await expect.poll(() => currentBlocks()[0]?.textColor).toBe("green");
  // Picking a colour leaves the menu open, so no second click on the handle comes before this one.
  await page.getByRole("menuitem", { name: "Duplicate" }).click();
  await written().toBe("one / one / two");
  handle()?.click();
  await page.getByRole("menuitem", { name: "2 columns" }).click();
  await written().toBe("«one | » / one / two");
  handle()?.click();
  // With a single column left the set dissolves, and its text stands in the list by itself again.
  await page.getByRole("menuitem", { name: "Remove column 2" }).click();
  await written().toBe("one / one / two");
});

test("Tab and Shift+Tab nest a block and take it out again, the caret staying in its text", async () => {
  await open("- one / - two");
  await userEvent.keyboard("{ArrowDown}{Tab}");
  await written().toBe("- one {- two}");
  // The X is typed right after the block was nested and the Y after it came out again: both land
  // behind "two" only if the caret outlives each move.
  await userEvent.keyboard("X{Shift>}{Tab}{/Shift}");
  await written().toBe("- one / - twoX");
  await userEvent.keyboard("Y");
  await written().toBe("- one / - twoXY");
});

test("the text in sight stays where it is when somebody adds lines above it", async () => {
  await open(Array.from({ length: 140 }, (_unused, index) => createBlock("paragraph", `Line ${index}`)));
  const line = Array.from(document.querySelectorAll(".block-shell"))[75] as Element;
  const top = () => Math.round(line.getBoundingClientRect().top);
  const nextFrame = () => new Promise(requestAnimationFrame);
  line.scrollIntoView({ block: "start" });
  // Two frames let the scrolling and the layout of what came into sight settle before the position
  // is measured.
  await nextFrame();
  await nextFrame();
  const before = top();
  for (let added = 0; added < 3; added++) {
    const count = currentBlocks().length;
    replaceBlocks(currentBlocks().toSpliced(55, 0, createBlock("paragraph", "new")));
    await expect.poll(() => document.querySelectorAll(".block-shell").length).toBe(count + 1);
    await nextFrame();
  }
  await expect.poll(() => Math.abs(top() - before)).toBeLessThan(3);
});

test("a keystroke draws no other block", async () => {
  let drawings = 0;
  // Stands in for the linked view and counts how often it is drawn. `fill` returns the function
  // that empties the slot again, which runs even when the test fails.
  const emptySlot = slots.linkedView.fill(() => {
    drawings++;
    return null;
  });
  onTestFinished(emptySlot);
  const others = Array.from(
    { length: 300 },
    (_unused, index): Block => ({ ...blockKinds.view.make(), id: `${index}` }),
  );
  await open([createBlock("paragraph", "Line"), ...others]);
  expect(drawings).toBe(300);
  await userEvent.keyboard("abc");
  // Waits until the letters have reached the blocks; the count below would otherwise be compared
  // before any redrawing could happen.
  await expect.poll(() => currentBlocks()[0]).toMatchObject({ content: "Lineabc" });
  expect(drawings).toBe(300);
});
