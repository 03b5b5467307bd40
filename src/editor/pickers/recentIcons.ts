/*
 * Keeps the picked icons on the device as a JSON list of at most 24 strings; other values are
 * dropped on reading.
 */
import { keepLocalEntry, readLocalJson } from "../../store/device/localEntries.ts";

const storageKey = "norvi.recentIcons";
const maxRecentIcons = 24;

/** The emoji picked last, newest first. */
export function readRecentIcons(): string[] {
  const stored = readLocalJson(storageKey);
  if (!Array.isArray(stored)) return [];
  return stored.filter((icon) => typeof icon === "string").slice(0, maxRecentIcons);
}

export function rememberRecentIcon(icon: string): void {
  // Taken out before it goes in front, so no icon is listed twice.
  const icons = [icon, ...readRecentIcons().filter((recent) => recent !== icon)];
  keepLocalEntry(storageKey, JSON.stringify(icons.slice(0, maxRecentIcons)));
}
