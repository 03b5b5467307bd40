import { useEffect, useEffectEvent } from "react";

/** Stores what stands in a field when the whole page goes, before the workspace hears of it and keeps its last words. */
export function usePageLeaving(store: () => void): void {
  const storeNow = useEffectEvent(store);
  useEffect(() => {
    const onLeaving = () => storeNow();
    window.addEventListener("pagehide", onLeaving, true);
    return () => window.removeEventListener("pagehide", onLeaving, true);
  }, []);
}
