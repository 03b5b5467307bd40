/*
 * Checks live cursors in a real browser, since anchors are found through layout, scrolling, hit
 * testing and the selection. The tests write marked elements into a fresh host, capture anchors
 * from them or build anchors by hand, and compare the points that come back. Glides and held
 * places are fed step by step with explicit times and texts, the sending queue runs on a fake
 * clock, and the last test renders the whole component.
 */
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { sendEvent } from "../../platform/windowEvents.ts";
import type { CursorAnchor } from "../../store/syncContract.ts";
import { anchorPoint, captureCursorAnchor, pageTreeAnchorPoint } from "./cursorAnchors.ts";
import { cursorQueue } from "./cursorSending.ts";
import { nextGlide } from "./glides.ts";
import { holdPlace } from "./heldPlaces.ts";
import { LiveCursors } from "./LiveCursors.tsx";

/**
 * An anchor that names no place; tests spread it and fill in just the fields they are about.
 */
const nowhere: CursorAnchor = {
  blockId: null,
  offset: 0,
  rowId: null,
  colId: null,
  viewId: null,
  part: null,
};
/**
 * The quote in the block id makes an unescaped attribute selector fail. The text is split by the
 * bold element, so offsets have to run across two text nodes.
 */
const text = `<div class="block-shell" data-block-id='b"1'><div data-editable="true">Hello <b>world</b></div></div>`;
/**
 * The column "due" marks both a heading and a cell, so a search has to tell them apart by the row.
 */
const table = `<div class="block-shell" data-block-id="db" data-live="title"><table>
  <tr><th data-live-col="due">Due</th></tr>
  <tr data-row-id="r1"><td data-live-col="name">Rent</td><td data-live-col="due">May</td></tr></table></div>`;

let host: HTMLElement;
let root: Root | undefined;
beforeEach(() => {
  host = document.body.appendChild(document.createElement("div"));
  host.className = "page-area";
  // The padding keeps content below the top 40 pixels of the page area, which count as out of
  // view. The monospace font gives characters one width, so caret positions can be calculated.
  host.style.cssText =
    "position:fixed;inset:0 0 auto;height:300px;padding-top:50px;overflow:auto;font:16px monospace";
});
afterEach(() => {
  root?.unmount();
  root = undefined;
  host.remove();
});
const find = (selector: string) => host.querySelector(selector) as HTMLElement;
const anchorOf = (selector: string) => captureCursorAnchor(find(selector)) ?? nowhere;

test("a place is named by its marks, and found again by them", () => {
  host.innerHTML = text + table;
  expect(anchorOf("td:last-child")).toEqual({
    ...nowhere,
    blockId: "db",
    rowId: "r1",
    colId: "due",
    part: "title",
  });
  // The heading has no row, so it is found through its column as a th; the cells are found inside
  // their row. The part "title" is in these anchors too, but counts only when no column matches.
  for (const selector of ["td", "td:last-child", "th"]) {
    expect(anchorPoint(anchorOf(selector))?.reference).toBe(find(selector));
  }
  expect(captureCursorAnchor(document.body)).toBeNull();
  expect(anchorPoint({ ...nowhere, blockId: "gone" })).toBeNull();
});

test("a caret stands before its character, and waits where text is still to arrive", () => {
  host.innerHTML = text;
  const surface = find("[data-editable]");
  const at = (offset: number) => anchorPoint({ ...nowhere, blockId: 'b"1', offset });
  const left = surface.getBoundingClientRect().left;
  const width = (at(1)?.x ?? 0) - left;
  expect(width).toBeGreaterThan(4);
  // Offset 8 lies in the bold word: the first text node takes 6 characters, which leaves 2 in
  // "world".
  expect(at(8)?.x).toBeCloseTo(left + 8 * width, 0);
  // The text has 11 characters, so 11 is its end and 12 is already beyond it.
  expect([at(11)?.isAhead, at(12)?.isAhead]).toEqual([false, true]);

  const first = nextGlide(undefined, at(3) as never, "s", 0);
  // A point that is ahead keeps the earlier target on the same element, so the pin stays at offset
  // 3 instead of jumping to the end of the text.
  const ahead = nextGlide(first, at(40) as never, "s", 10);
  expect(ahead.drawn).toEqual(first.drawn);
});

test("a caret stays behind its words while somebody here writes in front of it", () => {
  host.innerHTML = `<div class="block-shell" data-block-id="b"><div data-editable="true" contenteditable>one two</div></div>`;
  const surface = find("[data-editable]");
  const received = { ...nowhere, blockId: "b", offset: 7 };
  // The first call has nothing to compare with and just records the text and the received offset.
  let held = holdPlace(undefined, received);
  surface.focus();
  document.getSelection()?.collapse(surface.firstChild, 3);
  document.execCommand("insertText", false, " and");
  // The caret is now at 7 in a text of 11 characters, so the change ended at 7 - (11 - 7) = 3 in
  // the old text. That is before the held offset 7, which therefore grows by the 4 new characters.
  held = holdPlace(held, received);
  expect(held.offset).toBe(11);
  // Their own words arrive later than the place behind them.
  surface.textContent = "one and two!";
  expect(holdPlace(held, received).offset).toBe(11);
  // A new anchor object replaces the held place, even though the text is the same; objects are
  // compared by identity.
  expect(holdPlace(held, { ...received, offset: 12 }).offset).toBe(12);
});

test("an opened row is preferred to its line in the table", () => {
  // The opened row comes after the table line in the document, so taking the first match would
  // give the wrong element.
  host.innerHTML = `${table}<aside class="row-peek" data-live-row="r1"><p data-live-col="due">May</p></aside>`;
  expect(anchorPoint({ ...nowhere, rowId: "r1", colId: "due" })?.reference).toBe(find("p"));
});

test("what is scrolled away or covered shows no cursor", () => {
  host.innerHTML = `<div style="height:900px">${text}</div>`;
  const anchor = { ...nowhere, blockId: 'b"1' };
  expect(anchorPoint(anchor)).not.toBeNull();
  // The text moves from 50 pixels below the top of the host to 150 above it.
  host.scrollTop = 200;
  expect(anchorPoint(anchor)).toBeNull();
  host.scrollTop = 0;
  // The menu is neither inside the block nor around it, so the hit test at the point rejects the
  // block. It sits outside the host and has to be removed separately.
  const menu = document.body.appendChild(document.createElement("div"));
  menu.style.cssText = "position:fixed;inset:0;z-index:5";
  expect(anchorPoint(anchor)).toBeNull();
  menu.remove();
});

test("in a text from right to left a pin stands at the right", () => {
  host.innerHTML = `<div dir="rtl" data-live="cover" style="width:200px;height:40px">x</div>`;
  const box = find("[data-live]").getBoundingClientRect();
  expect(anchorPoint({ ...nowhere, part: "cover" })).toMatchObject({ x: box.right - 16, y: box.top + 12 });
});

test("a page in a closed branch is shown at the nearest page above it", () => {
  host.innerHTML = `<nav class="sidebar-scroll" style="width:240px"><div class="page-tree-item" data-page-id="top">Top</div></nav>`;
  const pages = { top: { parentId: null }, leaf: { parentId: "top" } } as never;
  const right = find("nav").getBoundingClientRect().right;
  // Without a button its width counts as 24, so the inset is 24 + 16 + 2 × 20 = 80. With the 40
  // pixel button below it becomes 96.
  expect(pageTreeAnchorPoint("leaf", pages, 2)).toMatchObject({ itemPageId: "top", x: right - 80 });
  expect(pageTreeAnchorPoint("unknown", pages, 0)).toBeNull();
  find(".page-tree-item").innerHTML = `<button class="tree-actions" style="width:40px;padding:0"></button>`;
  expect(pageTreeAnchorPoint("leaf", pages, 2)).toMatchObject({ x: right - 96 });
});

test("a pin glides at a pace that fits its way, and jumps where movement is unwanted", () => {
  host.innerHTML = text;
  const reference = host;
  // Starts a pin at 0 and moves it to 100 at time 10, to the same spot or another one.
  const glide = (spot: string, isStill = false) => {
    const start = nextGlide(undefined, { x: 0, y: 0, reference }, "here", 0);
    return nextGlide(start, { x: 100, y: 0, reference }, spot, 10, isStill);
  };
  expect([glide("here").duration, glide("there").duration]).toEqual([180, 550]);
  // At the moment the move starts the pin is still drawn where it was; without movement it is at
  // its target immediately.
  expect([glide("here").drawn.x, glide("here", true).drawn.x]).toEqual([0, 100]);
  // The long glide began at 10, so at 600 its 550 ms have passed and progress is capped at 1.
  const end = nextGlide(glide("there"), { x: 100, y: 0, reference }, "there", 600);
  expect(end.drawn.x).toBe(100);
});

describe("sending", () => {
  // The queue takes Date.now when it is created, so the fake clock has to be in place before that.
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  test("the first position goes out at once, then the latest one every 120 ms", () => {
    const send = vi.fn();
    const queue = cursorQueue(send);
    const at = (offset: number) => ({ ...nowhere, blockId: "b", offset });
    queue.add(at(1));
    // Even a wait of 0 ms goes through a timer, which the fake clock must run.
    vi.advanceTimersByTime(0);
    for (const offset of [2, 3, 3]) queue.add(at(offset));
    queue.add(null);
    vi.advanceTimersByTime(119);
    expect(send.mock.calls).toEqual([[at(1)]]);
    // This completes the 120 ms since the first send, and offset 3 goes out because it replaced
    // offset 2. The same anchor added again below equals the last queued one and is ignored.
    vi.advanceTimersByTime(1);
    queue.add(at(3));
    vi.advanceTimersByTime(500);
    expect(send.mock.calls).toEqual([[at(1)], [at(3)]]);
  });
});

test("a member's pin appears where their cursor is, and goes with them", async () => {
  host.innerHTML = text;
  root = createRoot(document.body.appendChild(document.createElement("div")));
  const send = vi.fn();
  const show = (pageIds: string[]) =>
    root?.render(
      <LiveCursors pageId="p1" people={[{ userId: "bob", name: "Bob", pageIds }]} pages={{}} send={send} />,
    );
  const pin = () => document.querySelector<HTMLElement>('[data-key="page:bob"]');
  const detail = { ...nowhere, userId: "bob", pageId: "p1", blockId: 'b"1', offset: 4 };
  show(["p1"]);
  // Whoever is given a place on the screen is listened to, as well.
  await expect
    .poll(() => document.querySelector<HTMLElement>('[data-key="side:bob"]')?.style.opacity)
    .toBe("0");
  // This event names a page that is not open and is ignored.
  sendEvent("norvi:cursor", { ...detail, pageId: "p2" });
  sendEvent("norvi:cursor", detail);
  await expect.poll(() => pin()?.style.opacity).toBe("1");

  // The press in the text sends nothing, as it is left to the selection; the press on the block
  // around it sends an anchor with offset 0.
  find("[data-editable]").dispatchEvent(new Event("pointerdown", { bubbles: true }));
  find(".block-shell").dispatchEvent(new Event("pointerdown", { bubbles: true }));
  await expect.poll(() => send.mock.calls).toEqual([[{ ...nowhere, blockId: 'b"1' }]]);

  // Bob stays in the list of people but is no longer on the open page, which is enough to remove
  // his pin.
  show(["p2"]);
  await expect.poll(pin).toBeNull();
});
