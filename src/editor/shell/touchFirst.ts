import { phone } from "../../platform/shell.ts";

/** Whether the device is used by finger: no pointer that hovers. Its editors show the block tools bar. */
export function isTouchFirst(): boolean {
  return phone() !== undefined || matchMedia("(hover: none)").matches;
}
