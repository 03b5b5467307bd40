import { marks } from "../../../seams/blockMarks.ts";

/** Text that is selected inside one surface. */
export interface SelectedText {
  blockId: string;
  element: HTMLElement;
  rect: DOMRect;
}

let selected: SelectedText | null = null;
let isPressed = false;
const listeners = new Set<() => void>();

function readSelection(): SelectedText | null {
  const selection = document.getSelection();
  if (!selection || selection.isCollapsed || selection.rangeCount === 0) return null;
  const range = selection.getRangeAt(0);
  const { commonAncestorContainer: common } = range;
  const holder = common instanceof Element ? common : common.parentElement;
  const element = holder?.closest<HTMLElement>(marks.editable);
  const blockId = element?.closest<HTMLElement>(`.${marks.shell}`)?.dataset.blockId;
  if (!element || !blockId || !selection.toString().trim()) return null;
  return { blockId, element, rect: range.getBoundingClientRect() };
}

function isSame(a: SelectedText | null, b: SelectedText | null): boolean {
  if (!a || !b) return a === b;
  const sides = ["left", "top", "right", "bottom"] as const;
  return a.element === b.element && sides.every((side) => a.rect[side] === b.rect[side]);
}

/** Zen, the panels beside a page and the window move a text without any scrolling: something around it then changes its size. */
const surroundings = typeof ResizeObserver === "undefined" ? null : new ResizeObserver(() => look());

function followPlace(element: HTMLElement | undefined): void {
  surroundings?.disconnect();
  for (let around = element ?? null; around; around = around.parentElement) surroundings?.observe(around);
}

function publish(next: SelectedText | null): void {
  if (isSame(selected, next)) return;
  if (selected?.element !== next?.element) followPlace(next?.element);
  selected = next;
  for (const listener of [...listeners]) listener();
}

const look = () => {
  if (!isPressed) publish(readSelection());
};
const onDown = () => {
  isPressed = true;
};
const onUp = () => {
  isPressed = false;
  // The browser settles the selection after the button came up.
  setTimeout(look, 0);
};

/** One watch over the document's selection for all lists on the screen. */
export function subscribeSelectedText(listener: () => void): () => void {
  if (listeners.size === 0) {
    document.addEventListener("mousedown", onDown, true);
    document.addEventListener("mouseup", onUp, true);
    document.addEventListener("selectionchange", look);
    document.addEventListener("scroll", look, { capture: true, passive: true });
    // Something may have been selected before anybody watched, and a button that came up meanwhile was not heard.
    isPressed = false;
    selected = readSelection();
    followPlace(selected?.element);
  }
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
    if (listeners.size > 0) return;
    document.removeEventListener("mousedown", onDown, true);
    document.removeEventListener("mouseup", onUp, true);
    document.removeEventListener("selectionchange", look);
    document.removeEventListener("scroll", look, { capture: true });
    followPlace(undefined);
    selected = null;
  };
}

export const getSelectedText = (): SelectedText | null => selected;
export const forgetSelectedText = (): void => publish(null);
