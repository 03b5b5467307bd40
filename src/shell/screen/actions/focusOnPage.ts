import { flushSync } from "react-dom";
import { beginWriting } from "../../../pages/view/beginWriting.ts";

/**
 * Lets people write on a page just opened: at once, since they type on without looking, and again when a menu or
 * a dialog has given the focus back to where it was. Who wrote meanwhile may be anywhere on the page by then.
 */
export function focusOnPage(focus: () => void): void {
  flushSync(() => {});
  focus();
  const isOnPage = (element: EventTarget | null) => (element as Element | null)?.closest?.(".page-document");
  let hasWritten = false;
  const noteKey = ({ target }: KeyboardEvent) => {
    hasWritten ||= Boolean(isOnPage(target));
  };
  window.addEventListener("keydown", noteKey, true);
  setTimeout(() => {
    window.removeEventListener("keydown", noteKey, true);
    if (!hasWritten && !isOnPage(document.activeElement)) focus();
  }, 60);
}

/** The title of a page just made is ready to be typed over. */
export function selectTitle(): void {
  focusOnPage(() => {
    const title = document.querySelector<HTMLTextAreaElement>(".page-title-input");
    title?.focus();
    title?.select();
  });
}

/** Lets whoever opened a page with a key write there. A row that opens with it, or a search, has the keyboard. */
export function writeOnPage(): void {
  const begin = () => {
    if (!document.querySelector(".row-peek, .find-bar, .typing-ahead"))
      beginWriting(document.querySelector(".page-document"));
  };
  // Behind the drawing.
  queueMicrotask(() => focusOnPage(begin));
}
