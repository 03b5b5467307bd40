import { desktop, phone } from "../../platform/shell.ts";
import { type ShortcutOverrides, shortcutBindings } from "./shortcutOverrides.ts";
import { findShortcut, type ShortcutDef } from "./shortcutTable.ts";

/** Whether the keyboard has a command key. */
export const isMac = typeof navigator !== "undefined" && navigator.platform.includes("Mac");

const keyNames: Record<string, string> = {
  ArrowLeft: "←",
  ArrowRight: "→",
  ArrowUp: "↑",
  ArrowDown: "↓",
  Escape: "Esc",
};
const macKeyNames: Record<string, string> = { Mod: "⌘", Alt: "⌥", Shift: "⇧" };

export function shortcutKeyLabels(combination: string, mac = isMac): string[] {
  return combination.split("+").map((key) => {
    if (mac && macKeyNames[key]) return macKeyNames[key];
    return key === "Mod" ? "Ctrl" : (keyNames[key] ?? key);
  });
}

export function shortcutText(combination: string, mac = isMac): string {
  return shortcutKeyLabels(combination, mac).join(" ");
}

const browserCombos = ["Mod+N", "Mod+T", "Mod+W", "Mod+Shift+N", "Mod+Shift+T", "Mod+Shift+W"];

/** Whether a combination never reaches the interface: browsers answer it themselves. */
export function isKeptByBrowser(combination: string, isDesktop = desktop() !== undefined): boolean {
  return !isDesktop && browserCombos.includes(combination);
}

/** The combinations of a shortcut that do something here. */
export function workingBindings(def: ShortcutDef, overrides?: ShortcutOverrides): string[] {
  return shortcutBindings(def, overrides).filter((combination) => !isKeptByBrowser(combination));
}

/** The keys that work for a shortcut now; empty on phones and when the person removed it. */
export function shortcutHint(id: string): string {
  const row = findShortcut(id);
  if (!row || phone()) return "";
  const keys = workingBindings(row)[0];
  return keys ? shortcutText(keys) : "";
}

/** Holds signs at an end of what is written from left to right, such as "⌘" and "←", in their place in Arabic. */
const leftToRight = "\u200e";

export function withShortcutHint(label: string, id: string): string {
  const hint = shortcutHint(id);
  if (!hint) return label;
  const [start, end] = [/^\w/, /\w$/].map((edge) => (edge.test(hint) ? "" : leftToRight));
  return `${label} (${start}${hint}${end})`;
}
