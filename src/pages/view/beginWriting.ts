import { isTouchFirst } from "../../editor/shell/touchFirst.ts";
import { marks } from "../../seams/blockMarks.ts";
import { wasKeyPressedLast } from "../../ui/lastPress.ts";

/**
 * Whoever opens a page with a key goes on writing in its first text, and so does everybody in Zen. After a press
 * of the mouse people may only want to read: then the keys scroll the page. A page with no name and nothing to read
 * begins with its title. Answers whether the caret is there.
 */
export function beginWriting(page: Element | null | undefined): boolean {
  if (isTouchFirst() || !page?.matches(":not(.page-locked)")) return false;
  const [text, more] = page.querySelectorAll<HTMLElement>(`.${marks.shell} ${marks.editable}`);
  const title = page.querySelector<HTMLTextAreaElement>(".page-title-input");
  const isBlank = title?.value === "" && !more && text?.textContent === "";
  const isWanted = wasKeyPressedLast() || document.documentElement.dataset.zen !== undefined;
  const place = isBlank ? title : isWanted && text;
  if (!place) return false;
  place.focus({ preventScroll: true });
  return document.activeElement === place;
}
