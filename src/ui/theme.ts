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

/** The theme of the interface, and one that stands in for it. */
const themes: { own: Theme; borrowed?: Theme } = { own: "light" };

function show(change: Partial<typeof themes>): void {
  Object.assign(themes, change);
  document.documentElement.dataset.theme = themes.borrowed ?? themes.own;
}

/** Shows another theme than the interface's own, until the answer is called. */
export function borrowTheme(theme: Theme | undefined): () => void {
  show({ borrowed: theme });
  return () => show({ borrowed: undefined });
}

/** Shows a theme and remembers the choice for the next start's first paint. */
export function applyTheme(choice: "system" | Theme, system: Theme): void {
  show({ own: choice === "system" ? system : choice });
  try {
    localStorage.setItem("norvi-theme", choice);
  } catch {
    // The next start begins with the device's scheme.
  }
}
