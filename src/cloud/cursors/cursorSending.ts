/*
 * Turns caret moves, presses and focus on the open page into cursor anchors and passes them to the
 * caller's send function at a limited pace. The caret's place comes from the selection, other
 * places from the touched element. Both end in one queue, where a newer anchor replaces one that
 * still waits.
 */
import { useEffect } from "react";
import type { CursorAnchor } from "../../store/syncContract.ts";
import { captureCursorAnchor, textOffsetTo, textSurface } from "./cursorAnchors.ts";

const pause = 120;

/** Sends the latest of many positions, at most one in each pause; the first goes out at once. */
export function cursorQueue(send: (anchor: CursorAnchor) => void, now: () => number = Date.now) {
  let lastQueued = "";
  let lastSentAt = Number.NEGATIVE_INFINITY;
  let waiting: CursorAnchor | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const sendWaiting = () => {
    timer = undefined;
    lastSentAt = now();
    if (waiting) send(waiting);
  };
  return {
    add(anchor: CursorAnchor | null): void {
      const text = JSON.stringify(anchor);
      if (!anchor || text === lastQueued) return;
      lastQueued = text;
      waiting = anchor;
      // A timer that already runs is kept and sends whatever is newest when it fires. With the
      // last send 50 ms ago the wait is 70 ms; before the first send the difference is infinite,
      // so the wait is 0.
      timer ??= setTimeout(sendWaiting, Math.max(0, pause - (now() - lastSentAt)));
    },
    stop: () => clearTimeout(timer),
  };
}

const elementOf = (node: Node | null) => (node instanceof Element ? node : (node?.parentElement ?? null));

/** The caret's place while it stands in the text of a block. */
function captureSelection(): CursorAnchor | null {
  const selection = document.getSelection();
  const surface = elementOf(selection?.focusNode ?? null)?.closest(textSurface);
  if (!selection?.focusNode || !surface?.closest(".block-shell")) return null;
  const offset = textOffsetTo(surface, selection.focusNode, selection.focusOffset);
  return captureCursorAnchor(elementOf(selection.focusNode) ?? surface, offset);
}

/** Lets the other members know where this person is on the open page. */
export function useCursorSending(pageId: string | null, send: (anchor: CursorAnchor) => void): void {
  useEffect(() => {
    if (!pageId) return;
    const queue = cursorQueue(send);
    const listening = new AbortController();
    const { signal } = listening;
    const onTouch = (event: Event) => {
      // Touches inside a text are left to the selection, which also knows the offset.
      if (!(event.target instanceof Element) || event.target.closest(textSurface)) return;
      queue.add(captureCursorAnchor(event.target));
    };
    document.addEventListener("selectionchange", () => queue.add(captureSelection()), { signal });
    document.addEventListener("pointerdown", onTouch, { signal, capture: true });
    document.addEventListener("focusin", onTouch, { signal, capture: true });
    // Stopping the queue drops an anchor that still waits, so it is not sent after the page has
    // changed.
    return () => {
      listening.abort();
      queue.stop();
    };
  }, [pageId, send]);
}
