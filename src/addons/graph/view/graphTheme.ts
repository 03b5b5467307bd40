import type { AddonTheme } from "../../api/addonApi.ts";
import type { GraphTheme } from "../graphTypes.ts";

/** The interface's colours and font as they are now, for a canvas, which knows no stylesheets. */
export function readGraphTheme(theme: AddonTheme): GraphTheme {
  const dark = theme === "dark";
  const style = getComputedStyle(document.documentElement);
  const read = (name: string, inDark: string, inLight = inDark) =>
    style.getPropertyValue(name).trim() || (dark ? inDark : inLight);
  return {
    background: read("--canvas", "#191919", "#ffffff"),
    text: read("--text", "#d4d4d4", "#2c2c2b"),
    muted: read("--text-secondary", "#9b9b9b", "#73726e"),
    accent: read("--accent", "#2383e2"),
    line: read("--text-muted", "#5a5a5a", "#a19e99"),
    font: getComputedStyle(document.body).fontFamily || "system-ui, sans-serif",
    dark,
  };
}
