import type { DesktopBridge } from "./desktopBridge.ts";
import type { PhoneShell } from "./phoneShell.ts";

/*
 * The interface runs in a browser, in the desktop shell or in the phone shell. Both shells put their
 * object on the window before the first module runs. A shell may offer only part of the operations:
 * test for the one you need, and hide its feature or take another way when it is missing.
 */

/** The desktop shell's operations; nothing outside it. */
export function desktop(): Partial<DesktopBridge> | undefined {
  return typeof window === "undefined" ? undefined : window.norvi;
}

/** The phone shell's operations; nothing outside it. */
export function phone(): PhoneShell | undefined {
  return typeof window === "undefined" ? undefined : window.norviPhone;
}
