import { prefersReducedMotion } from "./motion.ts";
import "./searchTarget.css";

const marks = new WeakMap<Element, ReturnType<typeof setTimeout>>();

/** Scrolls to an element smoothly, or at once for people who want little movement. */
export function scrollTo(element: Element, block: ScrollLogicalPosition): void {
  element.scrollIntoView({ behavior: prefersReducedMotion() ? "auto" : "smooth", block });
}

/** Lights an element up for a moment, so that the eye finds it. */
export function markSearchTarget(element: Element, time = 1400): void {
  clearTimeout(marks.get(element));
  element.classList.add("search-target");
  marks.set(
    element,
    setTimeout(() => element.classList.remove("search-target"), time),
  );
}
