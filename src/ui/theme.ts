import { useSyncExternalStore } from "react";

export type Theme = "light" | "dark";

const darkQuery = () => window.matchMedia("(prefers-color-scheme: dark)");

function followSystem(listener: () => void): () => void {
  const query = darkQuery();
  query.addEventListener("change", listener);
  return () => query.removeEventListener("change", listener);
}

/** The colour scheme of the device, as it changes. */
export function useSystemTheme(): Theme {
  return useSyncExternalStore(followSystem, () => (darkQuery().matches ? "dark" : "light"));
}

/** Shows a theme and remembers the choice for the next start's first paint. */
export function applyTheme(choice: "system" | Theme, system: Theme): void {
  document.documentElement.dataset.theme = choice === "system" ? system : choice;
  try {
    localStorage.setItem("norvi-theme", choice);
  } catch {
    // The next start begins with the device's scheme.
  }
}
