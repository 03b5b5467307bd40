import { type RefObject, useEffect, useState } from "react";

const focusableSelector = [
  "a[href]",
  "button:not([disabled])",
  "input:not([disabled])",
  "select:not([disabled])",
  "textarea:not([disabled])",
  "summary",
  "[tabindex]",
  '[contenteditable]:not([contenteditable="false"])',
]
  .map((selector) => `${selector}:not([tabindex="-1"])`)
  .join(",");

const wantsFocus = "[data-autofocus]";

/** The entries of a menu, also where they stand in a dialog. */
export const entrySelector = '[role^="menuitem"], .menu-item:not([role])';

/** The Tab key stops once in a group of radio buttons: at the chosen one, else at the first. */
function isTabStop(candidate: HTMLElement, all: readonly HTMLElement[]): boolean {
  if (!(candidate instanceof HTMLInputElement) || candidate.type !== "radio" || candidate.checked)
    return true;
  const group = all.filter((one) => one instanceof HTMLInputElement && one.name === candidate.name);
  return group[0] === candidate && !group.some((one) => (one as HTMLInputElement).checked);
}

/** Where the Tab key stops within an element, in the order of reading. */
export function focusableIn(element: HTMLElement): HTMLElement[] {
  const shown = [...element.querySelectorAll<HTMLElement>(focusableSelector)].filter(
    (candidate) => candidate.getClientRects().length > 0,
  );
  return shown.filter((candidate) => isTabStop(candidate, shown));
}

/** Puts the focus where the content asks for it with `data-autofocus`, else on its first field or entry. */
export function focusFirst(element: HTMLElement): void {
  const wanted = element.querySelector<HTMLElement>(wantsFocus);
  // Looking for a place measures all that can have the focus.
  const target =
    wanted ??
    focusableIn(element).find((one) => one.matches(`input, textarea, select, ${entrySelector}`)) ??
    element;
  target.focus({ preventScroll: true });
  if (wanted?.dataset.autofocus === "select" && target instanceof HTMLInputElement) target.select();
}

/** For menus and dialogs: what had the focus before they opened. */
const openers = new WeakMap<Element, Element>();
/** For what opened something: what it stands in and can take the focus for it. */
const surroundings = new WeakMap<Element, Element>();

export function rememberOpener(opened: Element, opener: Element | null | undefined): void {
  if (!opener) return;
  openers.set(opened, opener);
  const around = opener.parentElement?.closest("[tabindex]");
  // Without a role it is no place for people to be: lists of blocks look after their focus themselves.
  if (around?.hasAttribute("role")) surroundings.set(opener, around);
}

/**
 * An element of a menu or dialog that is gone leads back to where that was opened, and a button that its own
 * doing took away to what it stood in.
 */
function placeThatRemains(element: Element | null): Element | null {
  let place = element;
  while (place && !place.isConnected) {
    let part: Element | null = place;
    while (part && !openers.has(part)) part = part.parentElement;
    place = (part ? openers.get(part) : surroundings.get(place)) ?? null;
  }
  return place;
}

/** Gives the focus back to whatever had it, when it was left on nothing. */
export function returnFocus(previous: Element | null): void {
  const isOnNothing = !document.activeElement || document.activeElement === document.body;
  const place = isOnNothing ? placeThatRemains(previous) : null;
  if (place instanceof HTMLElement) place.focus({ preventScroll: true });
}

/** Whether something came that wants the focus, such as the field of a next step. */
const asksForFocus = (records: readonly MutationRecord[]): boolean =>
  records
    .flatMap(({ addedNodes }) => Array.from(addedNodes))
    .some((node) => node instanceof Element && (node.matches(wantsFocus) || node.querySelector(wantsFocus)));

/**
 * Lets the Tab key go round within an element instead of leaving it, and keeps the focus there when what had
 * it goes away. The answer ends that.
 */
export function holdFocus(element: HTMLElement): () => void {
  let hadFocus = element.contains(document.activeElement);
  const onFocus = ({ target }: FocusEvent) => {
    hadFocus = element.contains(target as Node);
  };
  const changes = new MutationObserver((records) => {
    if (!hadFocus) return;
    // Later: a question that closes over it may still give the focus back.
    setTimeout(() => {
      if (!element.isConnected) return;
      const { activeElement } = document;
      const isFree = activeElement === element || activeElement === document.body;
      if (isFree && asksForFocus(records)) focusFirst(element);
      else returnFocus(element);
    });
  });
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== "Tab" || event.defaultPrevented) return;
    const inside = focusableIn(element);
    const [first, last] = [inside[0], inside.at(-1)];
    const { activeElement } = document;
    const isAtEdge = event.shiftKey
      ? activeElement === first || activeElement === element
      : activeElement === last;
    if (inside.length > 0 && !isAtEdge && element.contains(activeElement)) return;
    event.preventDefault();
    (event.shiftKey ? last : first)?.focus();
  };
  element.addEventListener("keydown", onKeyDown);
  document.addEventListener("focusin", onFocus);
  changes.observe(element, { childList: true, subtree: true });
  return () => {
    element.removeEventListener("keydown", onKeyDown);
    document.removeEventListener("focusin", onFocus);
    changes.disconnect();
  };
}

const isBehind = (element: Element, other: Element) =>
  !other.contains(element) &&
  (other.compareDocumentPosition(element) & Node.DOCUMENT_POSITION_PRECEDING) !== 0;

/** Whether a dialog or a menu lies over an element: keys that it hears from the whole window are not for it then. */
export const isCovered = (element: Element): boolean =>
  Array.from(document.querySelectorAll('[aria-modal="true"], .floating-menu')).some((cover) =>
    isBehind(element, cover),
  );

/**
 * A page that is still growing may ask for the focus while a dialog lies over it: what is typed belongs to the
 * dialog all the same. Menus and dialogs that opened since stand behind it in the document. The answer ends that, and
 * tells what asked last.
 */
function refuseFocusBelow(dialog: HTMLElement): () => Element | null {
  const { activeElement: first } = document;
  let latest = first instanceof HTMLElement && dialog.contains(first) ? first : dialog;
  let refused: HTMLElement | null = null;
  const onFocus = ({ target }: FocusEvent) => {
    if (!(target instanceof HTMLElement)) return;
    if (dialog.contains(target)) latest = target;
    else if (isBehind(target, dialog))
      // Later: whoever closes the dialog may give the focus to the page first.
      setTimeout(() => {
        const { activeElement } = document;
        if (!dialog.isConnected || !activeElement || !isBehind(activeElement, dialog)) return;
        refused = target;
        (latest.isConnected ? latest : dialog).focus({ preventScroll: true });
      });
  };
  document.addEventListener("focusin", onFocus);
  return () => {
    document.removeEventListener("focusin", onFocus);
    return refused;
  };
}

/** Keeps the focus inside an element while it is shown, and gives it back afterwards. */
export function useHeldFocus(ref: RefObject<HTMLElement | null>): void {
  // A field that asks for the focus has it before any effect runs.
  const [opener] = useState(() => document.activeElement);
  useEffect(() => {
    const element = ref.current;
    if (!element) return;
    const { activeElement } = document;
    const isTaken = element.contains(activeElement);
    if (!isTaken) focusFirst(element);
    const previous = isTaken || activeElement === document.body ? opener : activeElement;

    rememberOpener(element, previous);

    const letGo = holdFocus(element);
    const allowBelow = element.ariaModal === "true" ? refuseFocusBelow(element) : undefined;
    return () => {
      letGo();
      const refused = allowBelow?.() ?? null;
      // The element leaves the page only after this.
      queueMicrotask(() => {
        returnFocus(previous);
        returnFocus(refused);
      });
    };
  }, [ref, opener]);
}
