import { isTouchFirst } from "../../editor/shell/touchFirst.ts";
import { marks } from "../../seams/blockMarks.ts";
import { wasKeyPressedLast } from "../../ui/lastPress.ts";

/**
 * Whoever opens a page with a key goes on writing in its first text, and so does everybody in Zen. After a press
 * of the mouse people may only want to read: then the keys scroll the page. Answers whether the caret is there.
 */
export function beginWriting(page: Element | null | undefined): boolean {
  const isWanted = wasKeyPressedLast() || document.documentElement.dataset.zen !== undefined;
  if (!isWanted || isTouchFirst() || !page?.matches(":not(.page-locked)")) return false;
  const text = page.querySelector<HTMLElement>(`.${marks.shell} ${marks.editable}`);
  text?.focus({ preventScroll: true });
  return text !== null && document.activeElement === text;
}
