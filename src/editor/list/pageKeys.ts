import type { KeyboardEvent } from "react";
import { marks } from "../../seams/blockMarks.ts";
import { keyLetter } from "../../ui/shortcuts/keyCombos.ts";
import { matchesShortcut } from "../../ui/shortcuts/shortcutOverrides.ts";
import type { BlockList } from "../blockList.ts";
import { scrollContainerOf } from "../move/edgeScroll.ts";
import { ownShellOf } from "../move/placedShells.ts";
import { selectAllBlocks, selectBetween } from "../move/selection/blockSpan.ts";
import { placeAtPoint, selectionIn } from "../text/caret.ts";
import { focusBlockNow } from "../text/focusBlock.ts";
import { isAtTextEnd, isAtTextStart } from "../text/inline/hiddenSpans.ts";
import { hasClosedToggle, setAllToggles } from "./nesting.ts";

/** What stays in view when a page is turned, in pixels. */
const overlap = 80;

/** Puts the caret at the very beginning (-1) or end (1) of the page. */
function goToEdge(page: HTMLElement, side: -1 | 1): void {
  const texts = page.querySelectorAll<HTMLElement>(marks.editable);
  const text = texts[side === -1 ? 0 : texts.length - 1];
  const id = text?.closest<HTMLElement>(`.${marks.shell}`)?.dataset.blockId;
  if (id) focusBlockNow(id, side === -1 ? 0 : "end");
}

/** Scrolls by a window's height and takes the caret along, at its place in the window. */
function turnPage(page: HTMLElement, surface: HTMLElement, step: -1 | 1): void {
  const area = scrollContainerOf(page);
  const caret = document.getSelection()?.getRangeAt(0).getClientRects()[0] ?? surface.getBoundingClientRect();
  const before = area.scrollTop;
  area.scrollTo({ top: before + step * (area.clientHeight - overlap), behavior: "instant" });
  const place = placeAtPoint(caret.left + 1, caret.top + caret.height / 2);
  const holder = place?.[0] instanceof Element ? place[0] : place?.[0].parentElement;
  const target = holder?.closest<HTMLElement>(marks.editable);
  if (area.scrollTop === before) goToEdge(page, step);
  else if (place && target && page.contains(target)) {
    target.focus({ preventScroll: true });
    if (!(target instanceof HTMLTextAreaElement)) document.getSelection()?.collapse(...place);
  }
}

/** Whether a text is selected from end to end, so that "select all" can only mean more than it. */
function isWhollySelected(surface: HTMLElement): boolean {
  const { start, end } = selectionIn(surface);
  if (surface instanceof HTMLTextAreaElement) return start === 0 && end === surface.value.length;
  const text = surface.textContent ?? "";
  return isAtTextStart(text, start) && isAtTextEnd(text, end);
}

/**
 * Texts are edited one by one, so browsers keep the keys for a whole document within a single one. Here
 * they mean the page again.
 */
function pageKeyAction(list: BlockList, event: KeyboardEvent): (() => void) | undefined {
  const { key, shiftKey, altKey, target } = event;
  const { element: page, blocks } = list;
  if (matchesShortcut(event.nativeEvent, "toggleAll")) {
    return () => void list.edit({ blocks: setAllToggles(blocks, hasClosedToggle(blocks)) });
  }
  const surface = target instanceof Element ? target.closest<HTMLElement>(marks.editable) : null;
  if (!page || !surface || !page.contains(surface) || altKey) return undefined;

  const hasMod = event.ctrlKey || event.metaKey;
  // The first "select all" takes the text with the caret, the next one the page.
  if (hasMod && !shiftKey && keyLetter(event) === "a" && isWhollySelected(surface)) {
    return () => selectAllBlocks(list);
  }
  if (surface instanceof HTMLTextAreaElement) return undefined;
  if ((key === "PageUp" || key === "PageDown") && !hasMod && !shiftKey) {
    return () => turnPage(page, surface, key === "PageUp" ? -1 : 1);
  }
  const isUp = (key === "Home" && hasMod) || (key === "ArrowUp" && event.metaKey);
  const isDown = (key === "End" && hasMod) || (key === "ArrowDown" && event.metaKey);
  if (!isUp && !isDown) return undefined;
  if (!shiftKey) return () => goToEdge(page, isUp ? -1 : 1);
  const from = ownShellOf(page, surface)?.dataset.blockId;
  const to = blocks.at(isUp ? 0 : -1)?.id;
  return from && to && from !== to ? () => selectBetween(list, from, to) : undefined;
}

/** Keys that mean the page as a whole, wherever in it the caret stands. */
export function handlePageKeys(list: BlockList, event: KeyboardEvent): void {
  const action = event.defaultPrevented ? undefined : pageKeyAction(list, event);
  if (!action) return;
  event.preventDefault();
  action();
}
