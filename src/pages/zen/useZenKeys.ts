import { type RefObject, useEffect, useEffectEvent } from "react";
import { isCovered } from "../../ui/focus.ts";
import { matchesShortcut } from "../../ui/shortcuts/shortcutOverrides.ts";
import type { ZenCommands } from "./ZenBar.tsx";

export type ZoomStep = -1 | 0 | 1;

/** So far a wheel turns, or two fingers spread, for one step of the text's size. */
const wheelStep = 60;

/** The keys of Zen, and the ways to make its text larger and smaller. */
export function useZenKeys(
  commands: ZenCommands,
  zoomRef: RefObject<((step: ZoomStep) => void) | null>,
  isMapOpen: boolean,
): void {
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const act =
      (matchesShortcut(event, "zenTheme") && commands.nextTheme) ||
      (matchesShortcut(event, "zenFocus") && commands.nextFocus) ||
      (matchesShortcut(event, "zenMap") && commands.openMap);
    const page = document.querySelector(".page-document");
    // What a dialog covers stays as it is, but for the colours of everything.
    if (!act || (act !== commands.nextTheme && page && isCovered(page))) return;
    event.preventDefault();
    event.stopPropagation();
    act();
  });
  const stepText = useEffectEvent(commands.stepText);

  useEffect(() => {
    const keys = (event: KeyboardEvent) => onKeyDown(event);
    zoomRef.current = (step) => stepText(step);
    window.addEventListener("keydown", keys, true);
    return () => {
      zoomRef.current = null;
      window.removeEventListener("keydown", keys, true);
    };
  }, [zoomRef]);

  useEffect(() => {
    if (isMapOpen) return;
    let turned = 0;
    const onWheel = (event: WheelEvent) => {
      if (!event.ctrlKey) return;
      event.preventDefault();
      turned += event.deltaY;
      if (Math.abs(turned) < wheelStep) return;
      stepText(turned < 0 ? 1 : -1);
      turned = 0;
    };
    window.addEventListener("wheel", onWheel, { passive: false });
    return () => window.removeEventListener("wheel", onWheel);
  }, [isMapOpen]);
}
