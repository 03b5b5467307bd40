import { useLayoutEffect, useRef, useState } from "react";
import { rememberOpener, returnFocus } from "./focus.ts";

/** What these keys do needs the letters typed before them. */
const laterKeys = new Set(["Enter", "Escape", "ArrowUp", "ArrowDown"]);

/**
 * Takes what is typed for a part that is still being fetched, and gives it to the field in which that part begins.
 * Without it the first letters would land in the page.
 */
export function TypingAhead({ hasArrived }: { hasArrived: boolean }) {
  const field = useRef<HTMLInputElement>(null);
  const [keys] = useState<KeyboardEventInit[]>([]);
  const [isOver, setOver] = useState(hasArrived);

  useLayoutEffect(() => {
    const element = field.current;
    if (!element) return;
    const opener = document.activeElement;
    rememberOpener(element, opener);
    element.focus({ preventScroll: true });
    // The element leaves the page only after this.
    return () => queueMicrotask(() => returnFocus(opener));
  }, []);

  const handOver = (text: string) => {
    if (text) document.execCommand("insertText", false, text);
    for (const key of keys) document.activeElement?.dispatchEvent(new KeyboardEvent("keydown", key));
  };

  if (isOver) return null;
  return (
    <input
      ref={field}
      className="typing-ahead"
      aria-label="Loading…"
      onKeyDown={({ key, nativeEvent }) => {
        if (!laterKeys.has(key) || nativeEvent.isComposing) return;
        nativeEvent.preventDefault();
        nativeEvent.stopPropagation();
        keys.push({ key, bubbles: true, cancelable: true });
      }}
      onBlur={({ target }) => {
        // Another window may have the focus for a while.
        if (document.activeElement === target) return;
        // The part may still select what its field held before.
        if (hasArrived) queueMicrotask(() => handOver(target.value));
        setOver(true);
      }}
    />
  );
}
