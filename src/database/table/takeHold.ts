/** How long a finger rests on a handle until it holds it. */
const restMs = 250;

/**
 * Begins to drag a small handle in a table: with a mouse at once, with a finger after a short rest. One that
 * moves on before that scrolls the table, and changes nothing by mistake.
 */
export function takeHold(
  { pointerType, currentTarget: handle }: Pick<PointerEvent, "pointerType"> & { currentTarget: Element },
  begin: () => void,
): void {
  if (pointerType !== "touch") {
    begin();
    return;
  }
  const touching = new AbortController();
  const { signal } = touching;
  let isHeld = false;
  const timer = setTimeout(() => {
    isHeld = true;
    navigator.vibrate?.(10);
    begin();
  }, restMs);
  const refuseToScroll = (event: Event) => {
    if (isHeld) event.preventDefault();
  };
  handle.addEventListener("touchmove", refuseToScroll, { passive: false, signal });
  // It comes when the finger is lifted, and when the browser begins to scroll.
  const end = () => {
    clearTimeout(timer);
    touching.abort();
  };
  handle.addEventListener("lostpointercapture", end, { signal });
}
