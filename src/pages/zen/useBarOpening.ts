import { type RefObject, useEffect, useState } from "react";

/** How near to the upper edge a pointer or a finger must come, in pixels. */
const edge = { pointer: 12, finger: 48 };
const closingTime = 1500;
const restTime = 2000;

/**
 * Whether the bar stands open: it comes when somebody goes to the upper edge, and leaves some time after they
 * have gone elsewhere. A pointer that rests is marked, so that it can be hidden.
 */
export function useBarOpening(barRef: RefObject<HTMLElement | null>): boolean {
  const [isOpen, setOpen] = useState(false);
  useEffect(() => {
    const { dataset } = document.documentElement;
    let closing: ReturnType<typeof setTimeout> | undefined;
    let resting: ReturnType<typeof setTimeout> | undefined;
    const follow = (event: PointerEvent) => {
      const reach = event.pointerType === "touch" ? edge.finger : edge.pointer;
      clearTimeout(closing);
      if (event.clientY <= reach || barRef.current?.contains(event.target as Node)) setOpen(true);
      else closing = setTimeout(() => setOpen(false), closingTime);
    };
    const onMove = (event: PointerEvent) => {
      follow(event);
      if (dataset.zenIdle !== undefined) delete dataset.zenIdle;
      clearTimeout(resting);
      resting = setTimeout(() => {
        dataset.zenIdle = "";
      }, restTime);
    };
    window.addEventListener("pointermove", onMove);
    window.addEventListener("pointerdown", follow);
    return () => {
      clearTimeout(closing);
      clearTimeout(resting);
      delete dataset.zenIdle;
      window.removeEventListener("pointermove", onMove);
      window.removeEventListener("pointerdown", follow);
    };
  }, [barRef]);
  return isOpen;
}
