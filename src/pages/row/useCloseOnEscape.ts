import { useEffect, useEffectEvent } from "react";
import { isImeKey } from "../../ui/shortcuts/keyCombos.ts";

/**
 * Escape closes the row, from wherever the focus is, unless somebody else has a use for the key: whatever
 * lies over the row closes first, and so do the menus and fields of its texts, which are no layers.
 */
export function useCloseOnEscape(close: () => void, isOpen: boolean): void {
  const closeNow = useEffectEvent(close);
  useEffect(() => {
    if (!isOpen) return;
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key === "Escape" && !event.defaultPrevented && !isImeKey(event)) closeNow();
    };
    window.addEventListener("keydown", onKeyDown);
    return () => window.removeEventListener("keydown", onKeyDown);
  }, [isOpen]);
}
