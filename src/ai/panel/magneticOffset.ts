import type { PointerEvent } from "react";

/** From so many pixels on it is drawn with full strength. */
const reach = 40;

/** A small shift towards the pointer, seen from the middle of the element that hears of it. */
export function magneticOffset(
  { clientX, clientY, currentTarget }: Pick<PointerEvent, "clientX" | "clientY" | "currentTarget">,
  strength = 1.6,
): { x: number; y: number } {
  const { left, top, width, height } = currentTarget.getBoundingClientRect();
  const x = clientX - left - width / 2;
  const y = clientY - top - height / 2;
  const distance = Math.hypot(x, y) || 1;
  const pull = (strength * Math.min(1, distance / reach)) / distance;
  return { x: x * pull, y: y * pull };
}
