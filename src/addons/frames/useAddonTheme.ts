/*
 * Reads the theme from data-theme on the root element and draws anew when it changes; whatever is
 * not "dark" counts as light.
 */
import { useSyncExternalStore } from "react";
import type { AddonTheme } from "../api/addonApi.ts";

function follow(listener: () => void): () => void {
  const observer = new MutationObserver(listener);
  observer.observe(document.documentElement, { attributeFilter: ["data-theme"] });
  return () => observer.disconnect();
}

export function useAddonTheme(): AddonTheme {
  return useSyncExternalStore(follow, () =>
    document.documentElement.dataset.theme === "dark" ? "dark" : "light",
  );
}
