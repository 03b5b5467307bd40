/*
 * Exercises selecting, moving and dragging blocks in a real browser, with real mouse and keyboard
 * input and measured layout. A test opens a page from a short notation, such as "one / two /
 * three", acts on it, and compares the page's blocks, written back in that notation, with the
 * expected text. Input takes effect with a delay, so most results are polled; a value read just
 * once follows a poll or an action that has settled it. The page, the viewport and the text
 * direction are shared by the tests and put back after each one.
 */
import { afterEach, expect, test } from "vitest";
import { cdp, page, userEvent } from "vitest/browser";
import { createBlock } from "../../model/kinds/textKinds.ts";
import type { Block } from "../../model/records.ts";
import { blocksClipboardType } from "../../seams/blockMarks.ts";
import { createBlockFromMenu } from "../list/newBlocks.ts";
import { readList, writeList } from "../testing/listFixture.ts";
import { closePage, currentBlocks, openBlocks, press, subscribe } from "../testing/pageFixture.tsx";
import { focusBlock } from "../text/focusBlock.ts";
// The interface has it before anybody can drag; a drag of these tests would be over by the time it comes.
import "./drag/followDrag.ts";

afterEach(async () => {
  closePage();
  document.documentElement.removeAttribute("dir");
  await page.viewport(414, 896);
});

/**
 * Gives back a polling assertion, so it has to be awaited: it repeats until the blocks, read anew
 * at each try, match or the time is up.
 */
const written = () => expect.poll(() => writeList(currentBlocks()));
/**
 * Queried anew at each call, in document order. An index therefore means the block that stands
 * there now: after a move, shell(0) can be another block than before.
 */
const shells = () => [...document.querySelectorAll<HTMLElement>(".block-shell")];
const shell = (index: number) => shells()[index] as HTMLElement;
const selected = () => document.querySelectorAll(".marquee-highlighted").length;

type Point = [x: number, y: number];

/** Lets the real mouse do something at a point of this page. */
async function sendMouse(type: string, [x, y]: Point, buttons: number, modifiers = 0): Promise<void> {
  // The protocol takes coordinates of the outer window, while the tests may run in a frame that is
  // shown scaled. With a frame at left 20, drawn 207 pixels wide for an inner width of 414, the
  // scale is 0.5 and x = 100 becomes 20 + 100 * 0.5 = 70.
  const frame = window.frameElement?.getBoundingClientRect();
  const scale = frame ? frame.width / window.innerWidth : 1;
  await cdp().send("Input.dispatchMouseEvent", {
    type,
    x: (frame?.left ?? 0) + x * scale,
    y: (frame?.top ?? 0) + y * scale,
    button: "left",
    buttons,
    modifiers,
    clickCount: 1,
  } as never);
}

/** Moves the real mouse over points of this page with its button held. */
async function drawBox(...points: Point[]): Promise<void> {
  // The press happens at the first point, and the loop begins with that point again, so the first
  // movement with the button held covers no distance. The release is at the last point; with a
  // single point this is a plain click.
  const [first = [0, 0]] = points;
  await sendMouse("mouseMoved", first, 0);
  await sendMouse("mousePressed", first, 1);
  for (const point of points) await sendMouse("mouseMoved", point, 1);
  await sendMouse("mouseReleased", points.at(-1) ?? first, 0);
}
const middleOf = (element: Element) => {
  const box = element.getBoundingClientRect();
  return (box.top + box.bottom) / 2;
};
const select = async (from: number, to: number) => {
  // The box starts 10 pixels inside the right edge, beside short texts and not on them, as a press
  // on a text would select characters. The small step in between makes it a drag before the
  // pointer reaches the last block.
  const right = shell(from).getBoundingClientRect().right - 10;
  await drawBox(
    [right, middleOf(shell(from))],
    [right - 60, middleOf(shell(from)) + 8],
    [right - 80, middleOf(shell(to))],
  );
  // Both ends count: select(1, 2) waits for 2 - 1 + 1 = 2 highlighted blocks. Keys pressed after
  // this find the selection in place.
  await expect.poll(selected).toBe(to - from + 1);
};

// The place within the target decides: 4 pixels above the lower edge of the last block means below
// it, 5 pixels from the right edge at half height means beside it. The second drag takes "two",
// which is first by then, to "one", which is last.
test("a block is dragged by its handle to another place, and beside another block", async () => {
  await openBlocks("one / two / three");
  await userEvent.hover(shell(0));
  const handle = () => shell(0).querySelector(".drag-handle") as HTMLElement;
  const { width, height } = shell(2).getBoundingClientRect();
  await userEvent.dragAndDrop(handle(), shell(2), {
    targetPosition: { x: width / 2, y: height - 4 },
    steps: 8,
  });
  await written().toBe("two / three / one");
  // The marks of the drag have to be gone once the blocks are written.
  expect(document.querySelector(".dragging, .block-insert-hint")).toBeNull();
  await userEvent.hover(shell(0));
  await userEvent.dragAndDrop(handle(), shell(2), {
    targetPosition: { x: width - 5, y: height / 2 },
    steps: 8,
  });
  await written().toBe("three / «one | two»");
});

// The columns are the start, the dragged text, the side of the target, the target's text and the
// result. The rows cover a plain list, nested blocks and a column, where a wrong reading of the
// handle's position could put the block beside or outside its list.
test.each([
  ["one / two / three", "one", "below", "three", "two / three / one"],
  ["- a {one / two / three}", "three", "above", "one", "- a {three / one / two}"],
  ["«one / two | three / four»", "three", "below", "four", "«one / two | four / three»"],
])(
  "carried straight up or down by its handle, a block changes its place in its list: %s",
  async (start, from, side, to, result) => {
    await page.viewport(900, 600);
    // An outer element comes before what it contains, and its text includes theirs. The last match
    // is thus the innermost shell: "three" finds the nested block and not the item "a" around it.
    const find = (text: string) => shells().findLast((one) => one.textContent?.includes(text)) as HTMLElement;
    for (const direction of ["ltr", "rtl"]) {
      document.documentElement.dir = direction;
      // followDrag takes drops within the nearest .page-scroll and falls back to the list's own
      // element. The wrapper gives it an area that is not limited to the list.
      await openBlocks(start, {}, (shown) => <div className="page-scroll">{shown}</div>);
      await userEvent.hover(find(from));
      const handle = find(from).querySelector(".drag-handle") as HTMLElement;
      const [held, target] = [handle.getBoundingClientRect(), find(to).getBoundingClientRect()];
      const y = side === "above" ? 4 : target.height - 4;
      // Keeps the pointer on the vertical line through the middle of the handle. A handle at 40,
      // 20 wide, and a target at 70 give 40 + 10 - 70 = -20, a point outside the target's box,
      // which is why the drag below is forced.
      const x = held.left + held.width / 2 - target.left;
      await userEvent.dragAndDrop(handle, find(to), { targetPosition: { x, y }, force: true, steps: 8 });
      await written().toBe(result);
    }
  },
);

test("a block is dropped on a frame", async () => {
  await openBlocks("one / two / three");
  // A frame takes the pointer events over it into its own document, so a drop here arrives only if
  // the page makes frames let a drag pass. The drag is forced because the frame lies over the
  // shell.
  const film = shell(1).appendChild(document.createElement("iframe"));
  film.style.cssText = "position: absolute; inset: 0; inline-size: 100%; block-size: 100%";
  await userEvent.hover(shell(0));
  const handle = shell(0).querySelector(".drag-handle") as HTMLElement;
  const { height } = shell(1).getBoundingClientRect();
  const targetPosition = { x: 100, y: height - 6 };
  await userEvent.dragAndDrop(handle, shell(1), { targetPosition, force: true, steps: 8 });
  await written().toBe("two / one / three");
});

test("the border between two columns is dragged without selecting them", async () => {
  await page.viewport(900, 600);
  await openBlocks("«one | two»");
  const border = document.querySelector(".column-resizer") as HTMLElement;
  const { left, top, width } = border.getBoundingClientRect();
  await drawBox([left + width / 2, top + 10], [left + 60, top + 14], [left + 100, top + 14]);
  // The width is written when the border was dragged, so waiting for it makes the single look at
  // the selection below meaningful. The empty object accepts the second column with or without a
  // width.
  await expect.poll(() => currentBlocks()[0]).toMatchObject({ columns: [{ width: expect.any(Number) }, {}] });
  expect(selected()).toBe(0);
});

test("a block that is dragged as a whole leaves its player and its words to the pointer", async () => {
  const note = { name: "a.wav", seconds: 1, transcript: "Call Ann", dataUrl: "data:audio/wav;base64,AAAA" };
  await openBlocks([{ ...createBlockFromMenu("audio"), ...note } as Block]);
  await expect.poll(() => document.querySelector("audio")).not.toBeNull();
  // Whether the shell can be dragged depends on the part under the pointer, so each one is hovered
  // before the property is read. The selector is passed along to name the part that fails.
  for (const [part, isDragged] of Object.entries({ audio: false, ".voice-note-name": true, p: false })) {
    await userEvent.hover(document.querySelector(part) as Element);
    expect(shell(0).draggable, part).toBe(isDragged);
  }
});

test("a button's template is a part of its page for the arrows and for Select all", async () => {
  const button = { ...createBlockFromMenu("button"), template: [createBlock("paragraph", "inner")] } as Block;
  await openBlocks([createBlock("paragraph", "one"), button, createBlock("paragraph", "three")]);
  await page.getByRole("button", { name: "Configure button" }).click();
  const caretIn = () => document.activeElement?.textContent;
  await userEvent.click(page.getByText("inner"));
  await press("{ArrowDown}");
  await expect.poll(caretIn).toBe("three");
  await press("{ArrowUp}");
  await expect.poll(caretIn).toBe("inner");
  // With the caret in a text, Select all would take that text first. Without focus it goes for the
  // blocks.
  (document.activeElement as HTMLElement).blur();
  await press("{Control>}a{/Control}");
  await expect.poll(selected).toBe(3);
});

test("a press with Shift, and a drag from one text over others, select the blocks between", async () => {
  await openBlocks("one / two / three / four");
  const textOf = (index: number): Point => [
    shell(index).getBoundingClientRect().left + 12,
    middleOf(shell(index)),
  ];
  // The protocol's modifier bit for Shift.
  const shift = 8;
  focusBlock(currentBlocks()[0]?.id ?? "", 0);
  await expect.poll(() => document.activeElement?.textContent).toBe("one");
  await sendMouse("mouseMoved", textOf(1), 0, shift);
  await sendMouse("mousePressed", textOf(1), 1, shift);
  await sendMouse("mouseReleased", textOf(1), 0, shift);
  await expect.poll(selected).toBe(2);

  // Starts a new selection without Shift, from the second text to the fourth: three blocks, and
  // Delete leaves "one".
  await sendMouse("mousePressed", textOf(1), 1);
  await sendMouse("mouseMoved", textOf(2), 1);
  await sendMouse("mouseMoved", textOf(3), 1);
  // Some browsers go on with a selection of their own, which focuses what it reaches.
  shell(2).querySelector<HTMLElement>("[contenteditable]")?.focus();
  await sendMouse("mouseReleased", textOf(3), 0);
  await expect.poll(selected).toBe(3);
  await press("{Delete}");
  await written().toBe("one");
});

test("a box drawn beside the text selects blocks; keys copy, double and delete them", async () => {
  await openBlocks("one / two / three / four");
  await select(1, 2);
  // The doubles go below the originals, and two blocks stay selected, so Backspace brings back the
  // four blocks of the start.
  await press("{Control>}d{/Control}");
  await written().toBe("one / two / three / two / three / four");
  await expect.poll(selected).toBe(2);
  await press("{Backspace}");
  await written().toBe("one / two / three / four");
  await select(0, 1);
  await press("{Escape}");
  await expect.poll(selected).toBe(0);
});

// The sign | marks the caret in the start. In the second row, two steps up stretch the selection
// from "three" to "one" and the step down takes "one" out again, so Delete leaves just that. One
// Control+a takes the text with the caret, a second one takes the blocks of the page.
test.each([
  ["one| / two / three", "{Shift>}{ArrowDown}{/Shift}X", "X / three"],
  ["one / two / th|ree", "{Shift>}{ArrowUp}{ArrowUp}{ArrowDown}{/Shift}{Delete}", "one"],
  ["one| / two / three", "{Shift>}{ArrowDown}{/Shift}{ArrowDown}!", "one / two! / three"],
  ["one / - |two {- three} / four", "{ArrowDown}!", "one / - two {- !three} / four"],
  ["one / - two {- |three} / four", "{ArrowDown}{Home}!", "one / - two {- three} / !four"],
  ["one / - two {- |three} / four", "{ArrowUp}{Home}!", "one / - !two {- three} / four"],
  [
    "same words| / x / --- / same words here",
    "{ArrowDown}{ArrowDown}!",
    "same words / x / --- / same words! here",
  ],
  ["one| / - two {- three}", "{Control>}a{/Control}X", "X / - two {- three}"],
  ["one / - two {- three|}", "{Control>}aa{/Control}X", "X"],
  ["- one / - two| / - three", "{Shift>}{ArrowDown}{/Shift}{Tab}!", "- one {- two / - three!}"],
  ["- one {- two| / - three}", "{Shift>}{ArrowDown}{Tab}{/Shift}!", "- one / - !two / - three"],
  ["one| / --- / two", "{Delete}{Delete}", "one / two"],
  ["one| / ``` two", "{Delete}{Delete}", "one"],
  ["- one| {---} / ---", "{Delete}{Delete}", "- one {---} / ---"],
  [
    "one / - two {- th|ree} / four",
    "{Control>}{End}{/Control}!{Control>}{Home}{/Control}X",
    "Xone / - two {- three} / four!",
  ],
  ["one / - two {- th|ree} / four", "{Control>}{Shift>}{End}{/Shift}{/Control}X", "one / X"],
  ["--- / |", "{Backspace}{Backspace}X", "X"],
])("keys select beyond a text: %s + %s", async (start, keys, result) => {
  const blocks = readList(start.replace("|", ""));
  await openBlocks(blocks);
  // The start is read a second time with the sign left in, and both readings are flattened alike,
  // so an index in one fits the other. For "- one / - two {- th|ree}" the place is 2 and the caret
  // offset 2. Only direct children are included, so the caret cannot be put deeper.
  const texts = readList(start).flatMap((block) => [block, ...(block.children ?? [])]);
  const place = texts.findIndex((block) => "content" in block && block.content.includes("|"));
  const [before = ""] = (texts[place] as { content: string }).content.split("|");
  focusBlock(blocks.flatMap((block) => [block, ...(block.children ?? [])])[place]?.id ?? "", before.length);
  await expect.poll(() => document.activeElement?.getAttribute("data-editable")).toBe("true");
  await press(keys);
  await written().toBe(result);
});

test("the keys for moving and for the menu work on selected blocks, and on a picture's controls", async () => {
  const image = { ...createBlockFromMenu("image"), dataUrl: "data:image/gif;base64,R0lGODlhAQABAAAAACw=" };
  await openBlocks([...readList("one / two"), image, ...readList("three")]);
  focusBlock(currentBlocks()[0]?.id ?? "", 0);
  const up = "{Control>}{Shift>}{ArrowUp}{/Shift}{/Control}";
  const down = "{Control>}{Shift>}{ArrowDown}{/Shift}{/Control}";
  // From one / two / (image) / three, the first step down puts the pair below the image, the
  // second below "three", and the step up brings it back above "three". The pair stays selected
  // throughout.
  await press(`{Shift>}{ArrowDown}{/Shift}${down}${down}${up}`);
  await written().toBe("(image) / one / two / three");
  expect(selected()).toBe(2);
  await press("{Control>}/{/Control}");
  await expect.element(page.getByRole("menu", { name: "Selected blocks" })).toBeVisible();
  // The first Escape closes the menu, the second clears the selection.
  await press("{Escape}{Escape}");
  await expect.poll(selected).toBe(0);

  const picture = () => document.querySelector<HTMLElement>(".image-box button");
  picture()?.focus();
  await press(down);
  await written().toBe("one / (image) / two / three");
  // Focus has to survive the move, or the next keys would no longer reach the picture.
  await expect.poll(() => document.activeElement).toBe(picture());
  await press("{Control>}/{/Control}");
  await page.getByRole("menuitem", { name: "Delete" }).click();
  await written().toBe("one / two / three");
  await press("!");
  await written().toBe("one! / two / three");
});

test("Shift+Tab takes all selected blocks out in one change, in their order", async () => {
  const blocks = readList("- one {- two / - three / - four}");
  await openBlocks(blocks);
  focusBlock(blocks[0]?.children?.[0]?.id ?? "", 0);
  await press("{Shift>}{ArrowDown}{/Shift}");
  // Notes the blocks at each change. Taking the two out one at a time would leave two entries,
  // with a half-finished state first.
  const changes: string[] = [];
  const stop = subscribe(() => changes.push(writeList(currentBlocks())));
  await press("{Shift>}{Tab}{/Shift}");
  await written().toBe("- one {- four} / - two / - three");
  stop();
  expect(changes).toEqual(["- one {- four} / - two / - three"]);
});

test("the mouse selects characters within a text and whole blocks beyond it", async () => {
  await openBlocks("one line / two / three / four");
  const surface = (index: number) => shell(index).querySelector('[data-editable="true"]') as Element;
  const left = surface(0).getBoundingClientRect().left + 2;
  await drawBox(
    [left, middleOf(surface(0))],
    [left + 20, middleOf(surface(0))],
    [left + 20, middleOf(surface(2))],
  );
  await expect.poll(selected).toBe(3);
  await press("X");
  await written().toBe("X / four");
  // Goes into the next block and back: the block selection has to give way to characters again.
  // The end lies 60 pixels along, well past the single letter, so "X" is selected whole.
  await drawBox(
    [left, middleOf(surface(0))],
    [left + 5, middleOf(surface(1))],
    [left + 60, middleOf(surface(0))],
  );
  expect(selected()).toBe(0);
  expect(document.getSelection()?.toString()).toBe("X");
});

test("cut blocks are on the clipboard as text, HTML and records", async () => {
  await openBlocks("# Plan / - milk / rest");
  await select(0, 1);
  const copied: Record<string, string> = {};
  const read = (event: ClipboardEvent) => {
    for (const type of ["text/plain", "text/html", blocksClipboardType])
      copied[type] = event.clipboardData?.getData(type) ?? "";
  };
  // Notes what is set during the cut and passes it on, so that the clipboard still gets it. It has
  // to be a function with its own this, the DataTransfer it is called on.
  const original = DataTransfer.prototype.setData;
  DataTransfer.prototype.setData = function setData(type, data) {
    copied[type] = data;
    original.call(this, type, data);
  };
  document.addEventListener("copy", read);
  await press("{Control>}x{/Control}");
  await written().toBe("rest");
  document.removeEventListener("copy", read);
  // The prototype is shared with the tests that follow.
  DataTransfer.prototype.setData = original;
  expect(copied["text/plain"]).toBe("# Plan\n- milk");
  expect(copied["text/html"]).toBe("<h1>Plan</h1><ul><li>milk</li></ul>");
  expect(writeList(JSON.parse(copied[blocksClipboardType] ?? "[]") as Block[])).toBe("# Plan / - milk");
});

test("a secondary click on selected blocks opens their menu", async () => {
  await openBlocks("one / two / three");
  await select(1, 2);
  await userEvent.click(shell(1), { button: "right", position: { x: 200, y: 10 } });
  await page.getByRole("menuitem", { name: "Delete" }).click();
  await written().toBe("one");
});

test("keys act on selected blocks also after their menu was closed, and on a text once the caret is in it", async () => {
  await openBlocks("one / two / three / four");
  await select(1, 2);
  await userEvent.click(shell(1), { button: "right", position: { x: 60, y: 10 } });
  const menu = page.getByRole("menu", { name: "Selected blocks" });
  await expect.element(menu).toBeVisible();
  await userEvent.keyboard("{Escape}");
  await expect.element(menu).not.toBeInTheDocument();
  // Escape closed the menu and must not have reached the selection, which Delete needs next.
  expect(selected()).toBe(2);
  await userEvent.keyboard("{Delete}");
  await written().toBe("one / four");

  await select(0, 1);
  shell(0).querySelector<HTMLElement>("[data-editable]")?.focus();
  await expect.poll(selected).toBe(0);
});

test("2,000 blocks stay light under a drag: the layout is read near the pointer only", async () => {
  await openBlocks(
    Array.from({ length: 2000 }, (_unused, index) => createBlock("paragraph", `Line ${index}`)),
  );
  // Counts the layout reads of the whole drag. Reading 2,000 shells at each of the 8 steps would
  // make 16,000, far above the limit of 4,000.
  const measure = Element.prototype.getBoundingClientRect;
  let measured = 0;
  Element.prototype.getBoundingClientRect = function getBoundingClientRect() {
    measured++;
    return measure.call(this);
  };
  await userEvent.hover(shell(1));
  const handle = shell(1).querySelector(".drag-handle") as HTMLElement;
  await userEvent.dragAndDrop(handle, shell(6), { targetPosition: { x: 90, y: 28 }, steps: 8 });
  Element.prototype.getBoundingClientRect = measure;
  await expect.poll(() => currentBlocks()[6]).toMatchObject({ content: "Line 1" });
  expect(measured).toBeLessThan(4000);
});

test("blocks that were selected when their page was left hear no keys any more", async () => {
  await openBlocks("one / two / three");
  await select(0, 1);
  closePage();
  // It must be cancelable: dispatchEvent answers false only if a listener prevented such an event,
  // so true shows that no handler claimed the key.
  const press = new KeyboardEvent("keydown", { key: "Delete", bubbles: true, cancelable: true });
  expect(document.body.dispatchEvent(press)).toBe(true);
});
