/*
 * Judges whether a key combination may be given to a shortcut, without storing or changing
 * anything. One check searches the shortcut table, and any rows passed beside it, for others that
 * could answer the same press; the other returns a sentence to show when the combination is
 * reserved. Both compare whole strings, so modifiers must come in the order that the lists use.
 */
import { desktop } from "../../platform/shell.ts";
import { getShortcutOverrides, type ShortcutOverrides, shortcutBindings } from "./shortcutOverrides.ts";
import { findShortcut, type ShortcutDef, type ShortcutScope, shortcutTable } from "./shortcutTable.ts";
import { isKeptByBrowser, isMac, shortcutText } from "./shortcutText.ts";

/**
 * Refused on a Mac too, as this list is checked whatever the platform.
 */
const systemCombos = [
  "Alt+F4",
  "Alt+Tab",
  "Alt+Escape",
  "Alt+Space",
  "Mod+Escape",
  "Mod+Shift+Escape",
  "Mod+Alt+Delete",
  "Mod+Tab",
  "Mod+Shift+Tab",
];
const macSystemCombos = ["Mod+Q", "Mod+H", "Mod+M", "Mod+Space", "Mod+Alt+Escape"];
const clipboardCombos = ["Mod+C", "Mod+V", "Mod+X", "Mod+A", "Mod+Shift+V"];
const reloadCombos = ["F5", "F11", "F12", "Mod+R", "Mod+Shift+R", "Mod+Shift+I"];

/** Whether two shortcuts could both answer one key press. */
function scopesClash(a: ShortcutScope | undefined, b: ShortcutScope | undefined): boolean {
  // "text" and "table" may share keys, but "zen" or no scope overlaps with everything.
  return a === b || !a || !b || a === "zen" || b === "zen";
}

/** The shortcuts that already use a combination where the given one would. */
export function findShortcutClashes(
  id: string,
  combination: string,
  overrides: ShortcutOverrides = getShortcutOverrides(),
  extra: readonly ShortcutDef[] = [],
): ShortcutDef[] {
  const changed = findShortcut(id);
  if (!changed) return [];
  // The last condition spares defaults that two rows share on purpose: "Mod+/" belongs to both
  // "shortcuts" and "blockMenu", and choosing it again for either is no clash.
  return [...shortcutTable, ...extra].filter(
    (row) =>
      row.id !== id &&
      scopesClash(row.scope, changed.scope) &&
      shortcutBindings(row, overrides).includes(combination) &&
      !(row.keys === combination && changed.keys === combination),
  );
}

/** Why a combination cannot be recorded, or undefined when it can. */
export function reservedComboReason(
  combination: string,
  { isDesktop = desktop() !== undefined, mac = isMac }: { isDesktop?: boolean; mac?: boolean } = {},
): string | undefined {
  const keys = shortcutText(combination, mac);
  if (systemCombos.includes(combination) || (mac && macSystemCombos.includes(combination))) {
    return `Your computer keeps ${keys} for itself.`;
  }
  if (clipboardCombos.includes(combination))
    return `${keys} is needed for copying, pasting and selecting text.`;
  if (reloadCombos.includes(combination)) return `${keys} is kept for reloading and full screen.`;
  if (isKeptByBrowser(combination, isDesktop)) {
    return `Browsers keep ${keys} for themselves. It can only be used in the desktop app.`;
  }

  const parts = combination.split("+");
  const key = parts.at(-1) ?? "";
  const hasAlt = parts.includes("Alt");
  // "F2" and "Alt+ArrowUp" pass without Mod; "Alt+K" and "Shift+A" go on to a refusal.
  if (parts.includes("Mod") || /^F\d{1,2}$/.test(key) || (hasAlt && key.length > 1)) return undefined;
  const mod = mac ? "⌘" : "Ctrl";
  return hasAlt
    ? `Alt with a letter or symbol types characters on some keyboards. Add ${mod}.`
    : `That key is needed for typing and moving around. Add ${mod}.`;
}
