/*
 * Builds the list of shortcuts from the table and the add-on views, and shapes it for display by
 * grouping and searching. Those functions take the list as an argument and leave it unchanged; the
 * hook gives a component the list together with overrides that stay up to date.
 */
import { useState, useSyncExternalStore } from "react";
import { desktop } from "../../platform/shell.ts";
import { slots } from "../../seams/slots.ts";
import {
  getShortcutOverrides,
  type ShortcutOverrides,
  subscribeShortcutOverrides,
} from "../../ui/shortcuts/shortcutOverrides.ts";
import { type ShortcutDef, shortcutTable } from "../../ui/shortcuts/shortcutTable.ts";
import { shortcutText, workingBindings } from "../../ui/shortcuts/shortcutText.ts";

/** Every shortcut that works on this device, those of add-on views last. */
export function listShortcuts(isDesktop = desktop() !== undefined): ShortcutDef[] {
  // An empty slot gives no views, and a view without keys no entry. The prefix "addon:" must stay
  // the same as in recording.ts, which picks these entries out by it.
  const addonViews = (slots.addonViews.value?.() ?? []).flatMap(({ key, title, keys }): ShortcutDef[] =>
    keys ? [{ id: `addon:${key}`, group: "Add-ons", label: title, keys, fixed: true }] : [],
  );
  return [...shortcutTable.filter((row) => isDesktop || !row.desktopOnly), ...addonViews];
}

export function useShortcutList(): { list: ShortcutDef[]; overrides: ShortcutOverrides } {
  // Built once per mount: add-on views that arrive later are not in it, while changed overrides do
  // draw the component again.
  const [list] = useState(() => listShortcuts());
  const overrides = useSyncExternalStore(subscribeShortcutOverrides, getShortcutOverrides);
  return { list, overrides };
}

export type ShortcutGroup = [name: string, entries: ShortcutDef[]];

export function groupShortcuts(list: readonly ShortcutDef[]): ShortcutGroup[] {
  // A Map keeps the order of insertion, so groups stand in the order of their first entries, even
  // if a group's entries are scattered.
  const groups = new Map<string, ShortcutDef[]>();
  for (const entry of list) {
    const group = groups.get(entry.group);
    if (group) group.push(entry);
    else groups.set(entry.group, [entry]);
  }
  return [...groups];
}

/** The shortcuts that a search by action or keys finds: "ctrl+shift+z" and "ctrl shift z" mean the same. */
export function searchShortcuts(
  list: readonly ShortcutDef[],
  overrides: ShortcutOverrides,
  query: string,
  translate: (text: string) => string = (text) => text,
): ShortcutDef[] {
  // "Ctrl+Shift+Z" and " Ctrl  Shift Z " both become "ctrl shift z". A blank query finds the whole
  // list.
  const wanted = query.toLowerCase().replaceAll("+", " ").replace(/\s+/g, " ").trim();
  return list.filter((entry) => {
    const keys = workingBindings(entry, overrides).map((combination) => shortcutText(combination));
    const words = [entry.group, entry.label, entry.text ?? "", ...keys];
    const translated = words.map(translate);
    return [words, translated].some((texts) => texts.join(" ").toLowerCase().includes(wanted));
  });
}
