import { useSyncExternalStore } from "react";

function subscribe(listener: () => void): () => void {
  const viewport = window.visualViewport;
  viewport?.addEventListener("resize", listener);
  viewport?.addEventListener("scroll", listener);
  return () => {
    viewport?.removeEventListener("resize", listener);
    viewport?.removeEventListener("scroll", listener);
  };
}

/** How much of the window's lower end the keyboard on the screen covers, in pixels. */
export function keyboardEdge(): number {
  const viewport = window.visualViewport;
  if (!viewport) return 0;
  // Who zoomed into the page sees less of it without any keyboard.
  const height = viewport.height * viewport.scale;
  return Math.max(0, Math.round(window.innerHeight - height - viewport.offsetTop));
}

export const useKeyboardEdge = (): number => useSyncExternalStore(subscribe, keyboardEdge);
