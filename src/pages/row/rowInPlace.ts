import { useEffect, useEffectEvent } from "react";

/** Closes the row that is shown in place of its page; null while none is. */
let leaveNow: (() => void) | null = null;

/** Going back leads from a row that covers its page to that page first. */
export function useRowInPlace(close: () => void, isInPlace: boolean): void {
  const leave = useEffectEvent(close);
  useEffect(() => {
    if (!isInPlace) return;
    const own = () => leave();
    leaveNow = own;
    return () => {
      if (leaveNow === own) leaveNow = null;
    };
  }, [isInPlace]);
}

/** Answers whether there was one. */
export function leaveRowInPlace(): boolean {
  const leave = leaveNow;
  leave?.();
  return leave !== null;
}
