import { isTouchFirst } from "../../editor/shell/touchFirst.ts";
import { marks } from "../../seams/blockMarks.ts";
import { wasKeyPressedLast } from "../../ui/lastPress.ts";

/** Nothing to read yet, and no name: whoever opens such a page wants to write. */
const isBlank = (title: HTMLTextAreaElement | null, texts: ArrayLike<HTMLElement>): boolean =>
  title?.value === "" && texts.length === 1 && texts[0]?.textContent === "";

/**
 * Whoever opens a page with a key goes on writing in its first text, and so does everybody in Zen. After a press
 * of the mouse people may only want to read: then the keys scroll the page. A blank page begins with its title.
 * Answers whether the caret is there.
 */
export function beginWriting(page: Element | null | undefined): boolean {
  if (isTouchFirst() || !page?.matches(":not(.page-locked)")) return false;
  const title = page.querySelector<HTMLTextAreaElement>(".page-title-input");
  const texts = page.querySelectorAll<HTMLElement>(`.${marks.shell} ${marks.editable}`);
  const isWanted = wasKeyPressedLast() || document.documentElement.dataset.zen !== undefined;
  const place = isBlank(title, texts) ? title : isWanted ? texts[0] : null;
  place?.focus({ preventScroll: true });
  return Boolean(place) && document.activeElement === place;
}
