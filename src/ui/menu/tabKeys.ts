import type { KeyboardEvent } from "react";
import { isPlainKey } from "../shortcuts/keyCombos.ts";

/** The arrows along the line move between the tabs of a list; where it ends, they begin anew. */
export function moveBetweenTabs(event: KeyboardEvent<HTMLElement>): void {
  const isMirrored = getComputedStyle(event.currentTarget).direction === "rtl";
  const step = { ArrowRight: isMirrored ? -1 : 1, ArrowLeft: isMirrored ? 1 : -1 }[event.key];
  if (!step || !isPlainKey(event)) return;
  const tabs = [...event.currentTarget.querySelectorAll<HTMLElement>('[role="tab"]')];
  const next = tabs[(tabs.indexOf(document.activeElement as HTMLElement) + step + tabs.length) % tabs.length];
  event.preventDefault();
  next?.focus();
}
