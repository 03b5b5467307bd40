import { useLayoutEffect, useRef, useState } from "react";
import { rememberOpener, returnFocus } from "./focus.ts";
import { isImeKey } from "./shortcuts/keyCombos.ts";

/** What these keys do needs the letters typed before them. */
const laterKeys = new Set(["Enter", "Escape", "ArrowUp", "ArrowDown"]);

export interface TypingAhead {
  /** What was waited for is here: the text goes to the field that takes the focus next. */
  arrive(): void;
  /** Gives the focus back, unless it went elsewhere. */
  end(): void;
}

/**
 * Takes what is typed for something that a key opened and whose code is still being fetched. Without it the
 * first letters would land in the page.
 */
export function takeTypingAhead(): TypingAhead {
  const opener = document.activeElement;
  const keys: KeyboardEventInit[] = [];
  let hasArrived = false;

  const field = document.createElement("input");
  field.className = "typing-ahead";
  field.setAttribute("aria-label", "Loading…");
  field.addEventListener("keydown", (event) => {
    const { key } = event;
    if (!laterKeys.has(key) || isImeKey(event)) return;
    event.preventDefault();
    event.stopPropagation();
    keys.push({ key, bubbles: true, cancelable: true });
  });
  const handOver = () => {
    field.remove();
    if (!hasArrived) return;
    if (field.value) document.execCommand("insertText", false, field.value);
    for (const key of keys) document.activeElement?.dispatchEvent(new KeyboardEvent("keydown", key));
  };
  field.addEventListener("blur", () => {
    // Another window may have the focus for a while. What takes it here may still select what it held before.
    if (field.isConnected && document.activeElement !== field) queueMicrotask(handOver);
  });

  rememberOpener(field, opener);
  document.body.append(field);
  field.focus({ preventScroll: true });
  return {
    arrive: () => {
      hasArrived = true;
    },
    end: () => {
      hasArrived = false;
      if (!field.isConnected) return;
      field.remove();
      returnFocus(opener);
    },
  };
}

/** Does so for a component from its first drawing until what it shows has arrived. */
export function useTypingAhead(isWanted: boolean, hasArrived: boolean): void {
  const [isWaiting] = useState(isWanted && !hasArrived);
  const typing = useRef<TypingAhead>(undefined);
  useLayoutEffect(() => {
    if (!isWaiting) return;
    typing.current = takeTypingAhead();
    return typing.current.end;
  }, [isWaiting]);
  useLayoutEffect(() => {
    if (hasArrived) typing.current?.arrive();
  }, [hasArrived]);
}
