import { type RefObject, useEffect } from "react";

const focusableSelector = [
  "a[href]",
  "button:not([disabled])",
  "input:not([disabled])",
  "select:not([disabled])",
  "textarea:not([disabled])",
  "[tabindex]",
  '[contenteditable]:not([contenteditable="false"])',
]
  .map((selector) => `${selector}:not([tabindex="-1"])`)
  .join(",");

export function focusableIn(element: HTMLElement): HTMLElement[] {
  return [...element.querySelectorAll<HTMLElement>(focusableSelector)].filter(
    (candidate) => candidate.getClientRects().length > 0,
  );
}

/** Puts the focus where the content asks for it with `data-autofocus`, else on its first field or entry. */
export function focusFirst(element: HTMLElement): void {
  const wanted = element.querySelector<HTMLElement>("[data-autofocus]");
  const first = focusableIn(element).find((one) =>
    one.matches('input, textarea, select, [role^="menuitem"]'),
  );
  const target = wanted ?? first ?? element;
  target.focus({ preventScroll: true });
  if (wanted?.dataset.autofocus === "select" && target instanceof HTMLInputElement) target.select();
}

/** Gives the focus back to whatever had it, when it was left on nothing. */
export function returnFocus(previous: Element | null): void {
  const isOnNothing = !document.activeElement || document.activeElement === document.body;
  if (isOnNothing && previous instanceof HTMLElement) previous.focus({ preventScroll: true });
}

/** Keeps the focus inside an element while it is shown, and gives it back afterwards. */
export function useHeldFocus(ref: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const element = ref.current;
    if (!element) return;
    const previous = document.activeElement;
    if (!element.contains(previous)) focusFirst(element);

    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key !== "Tab") return;
      const inside = focusableIn(element);
      const [first, last] = [inside[0], inside.at(-1)];
      const isLeaving = document.activeElement === (event.shiftKey ? first : last);
      if (!isLeaving && element.contains(document.activeElement)) return;
      event.preventDefault();
      (event.shiftKey ? last : first)?.focus();
    };
    element.addEventListener("keydown", onKeyDown);
    return () => {
      element.removeEventListener("keydown", onKeyDown);
      // The element leaves the page only after this.
      queueMicrotask(() => returnFocus(previous));
    };
  }, [ref]);
}
