import { findBlockElement, marks } from "../../../seams/blockMarks.ts";
import { isTouchFirst } from "../../shell/touchFirst.ts";
import { selectionIn } from "../../text/caret.ts";
import { focusBlockNow } from "../../text/focusBlock.ts";

/*
 * Where the keyboard goes on when what had it is done or gone, so that nothing typed next is lost. Under a
 * finger a text that takes the focus opens a keyboard over half the page: there only who types goes on.
 */

/** What a block asks to be filled in, the most telling first. */
const fields = [
  "textarea:not(.kind-caption *)",
  'input:not([type="checkbox"], [type="file"], [type="range"])',
  ".block-prompt button",
].map((selector) => `${selector}:enabled`);

/** Neither a handle nor the frame of a dialog is a place to stay at, nor is a list as a whole unless its keys are for selected blocks. */
const passingPlaces = `body, [role="dialog"], .drag-handle, .${marks.editor}:not(:has(> .block-run > .marquee-highlighted))`;

const isFocusFree = (): boolean => document.activeElement?.matches(passingPlaces) ?? true;

/** Whether a keyboard is in use: on a touch screen it is there only while something is being written. */
const isWriting = (): boolean =>
  !isTouchFirst() || document.activeElement?.matches(`${marks.editable}, input, textarea`) === true;

/** A text by the id of its block, which may be drawn anew meanwhile, or the room below a list. */
type Place = string | HTMLElement;

const textIn = (blockId: string) =>
  findBlockElement(document, blockId)?.querySelector<HTMLElement>(marks.editable);

/** Where writing goes on behind a block: in its list, in the room below that list, then around it. */
function placesBehind(shell: Element): Place[] {
  const list = shell.parentElement?.closest(`.${marks.editor}`);
  if (!list) return [];
  const texts = [...list.querySelectorAll<HTMLElement>(marks.editable)].filter(
    (text) => shell.compareDocumentPosition(text) === Node.DOCUMENT_POSITION_FOLLOWING,
  );
  const room = list.querySelector<HTMLElement>(":scope > .end-cap");
  const around = list.closest(`.${marks.shell}`);
  return [...texts.map(blockIdOf), ...(room ? [room] : []), ...(around ? placesBehind(around) : [])];
}

const blockIdOf = (text: Element) => text.closest<HTMLElement>(`.${marks.shell}`)?.dataset.blockId ?? "";

function enterFirst(places: readonly Place[]): void {
  for (const place of places) {
    const element = typeof place === "string" ? textIn(place) : place;
    if (!element?.checkVisibility()) continue;
    if (typeof place === "string") focusBlockNow(place, 0);
    else place.focus();
    return;
  }
}

/** Goes on behind a block that stays: at once, since the next letter may be on its way. */
export function writeBehind(shell: Element): void {
  enterFirst(placesBehind(shell));
}

/**
 * To be called when something that has the focus ends at a block: its menu, a drag, or the block itself.
 * Once that is drawn, and unless the focus is wanted elsewhere, the text of the block has it, or else the
 * next one behind it.
 */
export function writeOnAt(root: ParentNode | null, blockId: string): void {
  const shell = root && findBlockElement(root, blockId);
  if (!shell || !isWriting()) return;
  // What stands in columns outlives them.
  const inside = [...shell.querySelectorAll(marks.editable)].map(blockIdOf);
  const places = [...inside, ...placesBehind(shell)];
  setTimeout(() => {
    if (!isFocusFree()) return;
    const now = findBlockElement(document, blockId);
    const own = textIn(blockId);
    if (now?.classList.contains("marquee-highlighted")) {
      // Still selected, it goes on taking the keys for selected blocks.
      now.closest<HTMLElement>(`.${marks.editor}`)?.focus({ preventScroll: true });
    } else if (own?.checkVisibility()) {
      const { start, end } = selectionIn(own);
      focusBlockNow(blockId, [start, end]);
    } else enterFirst(now ? placesBehind(now) : places);
  });
}

/** Leads into a block that is no text: to what it asks for, or on to the text behind it. */
function settleIn(content: HTMLElement): void {
  const field = fields.map((selector) => content.querySelector<HTMLElement>(selector)).find(Boolean);
  const shell = content.closest(`.${marks.shell}`);
  if (!field) {
    if (shell) enterFirst(placesBehind(shell));
    return;
  }
  field.focus();
  const isWritten = field instanceof HTMLTextAreaElement || field instanceof HTMLInputElement;
  // Fields for numbers and dates have no caret to place.
  if (isWritten && field.selectionStart !== null)
    field.setSelectionRange(field.value.length, field.value.length);
}

/** Gives the focus to a block that has just come, as soon as it is drawn: its code may still be on the way. */
export function settleInBlock(root: HTMLElement, blockId: string): void {
  const written = document.activeElement;
  const look = (): boolean => {
    const shell = findBlockElement(root, blockId);
    // The text that the block takes the place of is still there.
    if (written?.matches(marks.editable) && document.activeElement === written && shell?.contains(written))
      return false;
    // Some kinds take the focus by themselves, and people go elsewhere meanwhile.
    if (!isFocusFree()) return true;
    const content = shell?.querySelector<HTMLElement>(":scope > .block-content");
    if (!content?.hasChildNodes()) return false;
    settleIn(content);
    return true;
  };
  let isSettled = false;
  const settle = () => {
    if (isSettled || !look()) return;
    isSettled = true;
    drawn.disconnect();
  };
  // With the drawing itself: the next letter may be on its way.
  const drawn = new MutationObserver(settle);
  drawn.observe(root, { childList: true, subtree: true });
  setTimeout(settle);
}

/**
 * Looks after the focus in a block that is no text. What had it may go away, as a form does once it is
 * filled in, or wait for something with its button off. The answer ends that.
 */
export function keepFocus(content: HTMLElement | null): (() => void) | undefined {
  if (!content) return undefined;
  let last: HTMLElement | null = null;
  const isDone = (element: HTMLElement) =>
    !element.isConnected || (element.matches(":disabled") && element.closest(".block-prompt") !== null);
  const onFocus = ({ target }: FocusEvent) => {
    last = target as HTMLElement;
  };
  const onLeave = ({ relatedTarget }: FocusEvent) => {
    if (relatedTarget) last = null;
  };
  const changes = new MutationObserver(() => {
    const left = last;
    if (!left || !isDone(left)) return;
    last = null;
    // The cell of a table is gone when others deleted it: what is typed next belongs in no other.
    if (left.matches("[data-cell]")) return;
    if (isTouchFirst() && !left.matches("input, textarea")) return;
    // At once: the next letter may be on its way.
    if (content.isConnected && (isFocusFree() || document.activeElement === left)) settleIn(content);
  });
  content.addEventListener("focusin", onFocus);
  content.addEventListener("focusout", onLeave);
  changes.observe(content, { attributeFilter: ["disabled"], childList: true, subtree: true });
  return () => {
    content.removeEventListener("focusin", onFocus);
    content.removeEventListener("focusout", onLeave);
    changes.disconnect();
  };
}
