import { useEffect, useEffectEvent, useState } from "react";
import { isLayerOpen } from "../../ui/layers.ts";
import { isImeKey } from "../../ui/shortcuts/keyCombos.ts";

/** While any of these is there, Escape is for it and not for Zen. */
export const escapeOwnersSelector =
  ".zen-map, .find-bar, .command-palette, .row-peek, .modal-backdrop, [data-owns-escape]";

const armedTime = 2500;

/**
 * Leaves on a second Escape that follows the first at once; the answer is whether the first was pressed.
 * Browsers keep the Escape that ends full screen to themselves: it counts as well.
 */
export function useEscapeTwice(onLeave: () => void, ownsFullscreen: boolean): boolean {
  const [armedAt, setArmedAt] = useState(0);
  const isArmed = armedAt > 0;
  useEffect(() => {
    if (!armedAt) return;
    const timer = setTimeout(() => setArmedAt(0), armedTime);
    return () => clearTimeout(timer);
  }, [armedAt]);

  const press = useEffectEvent((mayLeave: boolean) => {
    if (isLayerOpen() || document.querySelector(escapeOwnersSelector)) return;
    if (isArmed && mayLeave) onLeave();
    else setArmedAt(Date.now());
  });
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key === "Escape" && !event.repeat && !isImeKey(event)) press(true);
    };
    window.addEventListener("keydown", onKeyDown, true);
    return () => window.removeEventListener("keydown", onKeyDown, true);
  }, []);

  useEffect(() => {
    let isOwn = ownsFullscreen;
    const onChange = () => {
      if (!isOwn || document.fullscreenElement) return;
      isOwn = false;
      press(false);
    };
    document.addEventListener("fullscreenchange", onChange);
    return () => {
      document.removeEventListener("fullscreenchange", onChange);
      // Without full screen there is nothing to leave.
      if (isOwn && document.fullscreenElement) document.exitFullscreen().catch(() => {});
    };
  }, [ownsFullscreen]);
  return isArmed;
}
