import { type RefObject, useEffectEvent, useLayoutEffect } from "react";
import { isCovered } from "../../../ui/focus.ts";
import { isPlainKey } from "../../../ui/shortcuts/keyCombos.ts";
import { type ReviewKey, reviewKey } from "./reviewKeys.ts";

const fields = "input, textarea, select, [contenteditable]:not([contenteditable='false'])";

/**
 * Gives the keys of the window to a review while nothing lies over it. `act` answers whether it had a use for one.
 */
export function useReviewKeys(review: RefObject<HTMLElement | null>, act: (key: ReviewKey) => boolean): void {
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const key = reviewKey(event);
    const target = event.target instanceof Element ? event.target : document.body;
    if (key === undefined || event.defaultPrevented || !isPlainKey(event) || target.closest(fields)) return;
    if (!review.current || isCovered(review.current)) return;
    // A key that is still held would go through cards that nobody saw, or press the button that came last.
    if (event.repeat) return event.preventDefault();
    // Whoever has come to a button with the Tab key means that button.
    const isPress = key === "next" || key === "reveal";
    if (isPress && target.matches(":is(button, a, summary, [role^=menuitem]):focus-visible")) return;
    if (act(key)) event.preventDefault();
  });
  // At once: people press the next key before anything was painted.
  useLayoutEffect(() => {
    const listen = (event: KeyboardEvent) => onKeyDown(event);
    window.addEventListener("keydown", listen);
    return () => window.removeEventListener("keydown", listen);
  }, []);
}
