import { useEffect } from "react";
import { focusableIn, holdFocus, returnFocus } from "../../ui/focus.ts";

/** The keys stay with the panel while it lies over the page. */
export function useDrawerFocus(isDrawerOpen: boolean): void {
  useEffect(() => {
    const drawer = isDrawerOpen ? document.querySelector<HTMLElement>(".app-shell > .sidebar") : null;
    if (!drawer) return;
    const previous = document.activeElement;
    focusableIn(drawer)[0]?.focus({ preventScroll: true });
    const letGo = holdFocus(drawer);
    return () => {
      letGo();
      setTimeout(() => returnFocus(previous));
    };
  }, [isDrawerOpen]);
}
