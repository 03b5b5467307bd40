import type { ReactNode } from "react";
import { createPortal } from "react-dom";

/** Draws its children into an element elsewhere, or in place when there is none. */
export function SlotPortal({ slot, children }: { slot?: HTMLElement | null; children: ReactNode }) {
  return slot ? createPortal(children, slot) : children;
}
