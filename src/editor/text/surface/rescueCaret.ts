import { findBlockElement, marks } from "../../../seams/blockMarks.ts";
import { selectionIn } from "../caret.ts";
import { focusBlockNow } from "../focusBlock.ts";

const blockIdOf = (text: Element | undefined) =>
  text?.closest<HTMLElement>(`.${marks.shell}`)?.dataset.blockId;

/**
 * Called when a text with the caret leaves the screen, as when somebody else removed its block or moved
 * it, or its toggle was closed. Unless the caret is wanted elsewhere it follows the block, or goes to the
 * nearest text that is left.
 */
export function rescueCaret(surface: HTMLElement): void {
  const id = blockIdOf(surface);
  const offset = selectionIn(surface).start;
  const text = surface.textContent ?? "";
  const texts = [...document.querySelectorAll(marks.editable)];
  const place = texts.indexOf(surface);
  setTimeout(() => {
    if (document.activeElement !== document.body) return;
    if (id && findBlockElement(document, id)) {
      focusBlockNow(id, offset);
      return;
    }
    const isLeft = (text: Element) => text.isConnected;
    const textAbove = texts.slice(0, place).findLast(isLeft);
    const above = blockIdOf(textAbove);
    const below = blockIdOf(texts.slice(place + 1).find(isLeft));
    // Somebody joined the line to the one above: the caret stays in its words.
    const seam = text.trim() ? (textAbove?.textContent?.lastIndexOf(text) ?? -1) : -1;
    if (above) focusBlockNow(above, seam === -1 ? "end" : seam + offset);
    else if (below) focusBlockNow(below, 0);
  });
}
