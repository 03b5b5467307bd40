import type { KeyboardEvent } from "react";

/** Where an arrow key leads along the line: on (1) or back (-1) in the direction of reading. */
export function stepAlongLine({ key, currentTarget }: KeyboardEvent<HTMLElement>): -1 | 0 | 1 {
  if (key !== "ArrowLeft" && key !== "ArrowRight") return 0;
  const isMirrored = getComputedStyle(currentTarget).direction === "rtl";
  return (key === "ArrowRight") === isMirrored ? -1 : 1;
}

/** The same for arrows with Ctrl and Shift, which carry a tab or a heading along; on a locked page nothing. */
export function carryingStep(event: KeyboardEvent<HTMLElement>): -1 | 0 | 1 {
  const carries = (event.ctrlKey || event.metaKey) && event.shiftKey && !event.altKey;
  return carries && !event.currentTarget.closest(".page-locked") ? stepAlongLine(event) : 0;
}
