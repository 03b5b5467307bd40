import { isTouchFirst } from "../../editor/shell/touchFirst.ts";
import { marks } from "../../seams/blockMarks.ts";
import { returnFocus } from "../../ui/focus.ts";
import { beginWriting } from "../view/beginWriting.ts";
import { holdCaretLine, scrollOnScreen, selectedElement } from "./followWriting.ts";
import { documentShellOf, zenDocumentRoot } from "./zenDocument.ts";

/** The block that people look at: the one with the caret while that can be seen, else the uppermost. */
function shellInSight(scroller: Element): HTMLElement | null {
  const { left, top, width, bottom } = scroller.getBoundingClientRect();
  const written = documentShellOf(selectedElement());
  const place = written?.getBoundingClientRect();
  if (place && place.bottom > top && place.top < bottom) return written;
  if (scroller.scrollTop === 0) return null;
  return documentShellOf(document.elementFromPoint(left + width / 2, top + 40));
}

/** What had the focus may be gone: then the text with the caret has it, else the page. */
function writeOn(): void {
  const { activeElement } = document;
  if (activeElement instanceof HTMLElement && !activeElement.checkVisibility()) activeElement.blur();
  const text = selectedElement()?.closest<HTMLElement>(marks.editable) ?? null;
  if (!isTouchFirst() && zenDocumentRoot()?.contains(text)) returnFocus(text);
  const isOnNothing = document.activeElement === document.body;
  if (isOnNothing && !beginWriting(zenDocumentRoot())) returnFocus(zenDocumentRoot()?.parentElement ?? null);
}

/** Carries out a change of everything around the page; afterwards people see the words they saw before. */
export function switchLayout(change: () => void): void {
  const scroller = zenDocumentRoot()?.parentElement;
  const shell = scroller ? shellInSight(scroller) : null;
  const before = shell?.getBoundingClientRect().top ?? 0;
  change();
  writeOn();
  if (!scroller || !shell?.isConnected) return;
  scrollOnScreen(scroller, shell.getBoundingClientRect().top - before, "instant");
  if (document.documentElement.dataset.zen) holdCaretLine("instant");
}
