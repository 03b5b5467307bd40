import { desktop, phone } from "./shell.ts";

/**
 * Whether the browser deletes what a website stored here after seven days without a visit. Those of one engine do,
 * unless the website was put on the home screen or into the dock.
 */
export const forgetsAfterWeek = (): boolean =>
  !desktop() &&
  !phone() &&
  navigator.vendor.startsWith("Apple") &&
  !matchMedia("(display-mode: standalone)").matches;

/** Asks such a browser to keep the notes. Others would ask the person, who has nothing to fear there. */
export async function askForLastingStorage(): Promise<void> {
  if (forgetsAfterWeek()) await navigator.storage?.persist?.();
}
