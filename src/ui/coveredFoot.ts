import { screenLength } from "./screenLength.ts";
import { keyboardEdge } from "./useKeyboardEdge.ts";

let covered = 0;

/** Tells how much of the window's lower end is covered by what stands there, with the keyboard below it. */
export function coverFoot(height: number): void {
  covered = height;
  document.documentElement.style.setProperty("--covered-foot", screenLength(height));
}

/** The height of the window that keyboard and tools leave to be seen. */
export const freeHeight = (): number => window.innerHeight - Math.max(covered, keyboardEdge());
