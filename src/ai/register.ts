import { slots } from "../seams/slots.ts";

/**
 * Fills the slots that earlier rooms keep open for writing help and voice. Called once, when the code that answers has
 * come: were they filled at start-up, the first press would be lost.
 */
export function registerAi(): void {
  slots.writingHelp.fill(true);
}
