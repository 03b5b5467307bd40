import { useEffect, useSyncExternalStore } from "react";
import { desktop } from "../../platform/shell.ts";
import { keepLocalEntry, readLocalEntry } from "../../store/device/localEntries.ts";

/** How large this device draws the interface. It outlives every workspace screen. */
const storageKey = "norvi-ui-scale";
const steps = [0.67, 0.75, 0.8, 0.9, 1, 1.1, 1.25, 1.5];

function readScale(): number | null {
  const stored = Number(readLocalEntry(storageKey));
  return Number.isFinite(stored) && stored > 0 ? stored : null;
}

let current = readScale();
let applied = 1;
const listeners = new Set<() => void>();

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

function applyScale(scale: number): void {
  if (scale === applied) return;
  applied = scale;
  const setZoom = desktop()?.setZoom;
  if (setZoom) {
    setZoom(scale);
    return;
  }
  const { style } = document.documentElement;
  style.zoom = scale === 1 ? "" : String(scale);
  style.setProperty("--ui-scale", String(scale));
}

export function setUiScale(scale: number): void {
  current = scale;
  keepLocalEntry(storageKey, String(scale));
  for (const listener of [...listeners]) listener();
}

/** The scale one step larger or smaller than the nearest step; 0 leads back to the normal size. */
export function steppedScale(scale: number, step: -1 | 0 | 1): number {
  if (step === 0) return 1;
  const distance = (index: number) => Math.abs((steps[index] ?? 1) - scale);
  const nearest = steps.reduce((best, _step, index) => (distance(index) < distance(best) ? index : best), 0);
  return steps[Math.max(0, Math.min(nearest + step, steps.length - 1))] ?? 1;
}

export function stepUiScale(step: -1 | 0 | 1): void {
  setUiScale(steppedScale(current ?? 1, step));
}

/** The scale in force. A workspace may carry one from older versions, which a new device takes over. */
export function useUiScale(workspaceScale?: number): number {
  const own = useSyncExternalStore(subscribe, () => current);
  const scale = own ?? workspaceScale ?? 1;
  useEffect(() => {
    if (own === null && workspaceScale) setUiScale(workspaceScale);
    applyScale(scale);
  }, [own, workspaceScale, scale]);
  return scale;
}
