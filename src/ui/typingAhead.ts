import { useLayoutEffect, useRef, useState } from "react";
import { rememberOpener, returnFocus } from "./focus.ts";
import { isLayerOpen } from "./layers.ts";
import { isImeKey } from "./shortcuts/keyCombos.ts";

/** What these keys do needs the letters typed before them. */
const laterKeys = new Set(["Enter", "ArrowUp", "ArrowDown"]);
/** What has not come so long after the last key may never come. */
const longestWait = 5000;

export interface TypingAhead {
  /** What was waited for is here: the text goes to the field that takes the focus next. */
  arrive(): void;
  /** Gives back the focus and what was typed, unless the focus went elsewhere. */
  end(): void;
}

/** Closes what lies over the page. */
function pressEscape(): void {
  const press = new KeyboardEvent("keydown", { key: "Escape", bubbles: true, cancelable: true });
  if (isLayerOpen()) document.activeElement?.dispatchEvent(press);
}

/** The answer writes where the caret is now, if that place still is there and has the focus. */
function rememberCaret(): (text: string) => void {
  const place = document.activeElement;
  const selection = document.getSelection();
  const caret = selection?.rangeCount ? selection.getRangeAt(0).cloneRange() : null;
  return (text) => {
    if (!text || place === document.body || document.activeElement !== place) return;
    if (caret && place instanceof HTMLElement && place.isContentEditable) {
      selection?.removeAllRanges();
      selection?.addRange(caret);
    }
    document.execCommand("insertText", false, text);
  };
}

/**
 * Takes what is typed for something that a key opened and whose code is still being fetched. Without it the
 * first letters would land in the page.
 */
export function takeTypingAhead(): TypingAhead {
  const opener = document.activeElement;
  const writeBack = rememberCaret();
  const keys: KeyboardEventInit[] = [];
  let hasArrived = false;
  /** Somebody does not want it any more. */
  let isLeft = false;

  const field = document.createElement("input");
  field.className = "typing-ahead";
  field.setAttribute("aria-label", "Loading…");
  const giveBack = () => {
    clearTimeout(timer);
    if (!field.isConnected) return;
    field.remove();
    returnFocus(opener);
    if (!isLeft) writeBack(field.value);
  };
  let timer = setTimeout(giveBack, longestWait);
  field.addEventListener("keydown", (event) => {
    clearTimeout(timer);
    timer = setTimeout(giveBack, longestWait);
    const { key } = event;
    if (isImeKey(event) || !(laterKeys.has(key) || key === "Escape")) return;
    event.preventDefault();
    event.stopPropagation();
    if (key === "Escape") {
      isLeft = true;
      giveBack();
    } else keys.push({ key, bubbles: true, cancelable: true });
  });
  const handOver = () => {
    clearTimeout(timer);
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
      // Once it is open.
      if (isLeft) setTimeout(pressEscape);
    },
    end: () => {
      hasArrived = false;
      giveBack();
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
