import { useEffect, useEffectEvent } from "react";
import { isImeKey } from "./shortcuts/keyCombos.ts";

/**
 * Everything that lies over the page and closes on Escape stands on this one stack: menus, pickers,
 * dialogs, the find bar. Escape reaches only the topmost.
 */
interface Layer {
  onEscape(): void;
}

const layers: Layer[] = [];

function onKeyDown(event: KeyboardEvent): void {
  const top = layers.at(-1);
  if (event.key !== "Escape" || !top || isImeKey(event)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  top.onEscape();
}

/** Whether the next Escape closes something. */
export const isLayerOpen = () => layers.length > 0;

/** Puts a layer on top; the answer takes it away. */
function pushLayer(layer: Layer): () => void {
  if (layers.length === 0) window.addEventListener("keydown", onKeyDown, true);
  layers.push(layer);
  return () => {
    const index = layers.lastIndexOf(layer);
    if (index !== -1) layers.splice(index, 1);
    if (layers.length === 0) window.removeEventListener("keydown", onKeyDown, true);
  };
}

/** Closes the component on Escape while nothing lies above it. */
export function useLayer(onEscape: () => void, isOpen = true): void {
  const close = useEffectEvent(onEscape);
  useEffect(() => (isOpen ? pushLayer({ onEscape: () => close() }) : undefined), [isOpen]);
}
