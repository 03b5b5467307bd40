import { phone } from "../../platform/shell.ts";

let noHover: MediaQueryList | undefined;

/** Whether the device is used by finger: no pointer that hovers. Its editors show the block tools bar. */
export function isTouchFirst(): boolean {
  // Asked at each drawing, and one query answers faster than a new one.
  noHover ??= matchMedia("(hover: none)");
  return phone() !== undefined || noHover.matches;
}
