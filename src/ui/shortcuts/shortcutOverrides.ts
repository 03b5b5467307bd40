import { eventCombos, type KeyPress } from "./keyCombos.ts";
import { findShortcut, type ShortcutDef } from "./shortcutTable.ts";

/** The person's own combinations by shortcut id; an empty text removes a shortcut. */
export type ShortcutOverrides = Record<string, string>;

const storageKey = "norvi.shortcuts";

/** Keeps only entries that name a row which may be changed. */
function readShortcutOverrides(): ShortcutOverrides {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(storageKey) ?? "{}");
    if (typeof stored !== "object" || stored === null) return {};
    return Object.fromEntries(
      Object.entries(stored).filter(([id, keys]) => {
        const row = findShortcut(id);
        return row && !row.fixed && typeof keys === "string";
      }),
    );
  } catch {
    return {};
  }
}

let current = readShortcutOverrides();
let isRecording = false;
const listeners = new Set<() => void>();

function publish(overrides: ShortcutOverrides): void {
  current = overrides;
  for (const listener of [...listeners]) listener();
}

if (typeof window !== "undefined") {
  window.addEventListener("storage", (event) => {
    if (event.key === storageKey || event.key === null) publish(readShortcutOverrides());
  });
}

export function getShortcutOverrides(): ShortcutOverrides {
  return current;
}

export function subscribeShortcutOverrides(listener: () => void): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

/** Takes effect at once, also when the device refuses to store it. */
export function saveShortcutOverrides(overrides: ShortcutOverrides): void {
  try {
    localStorage.setItem(storageKey, JSON.stringify(overrides));
  } catch {
    // The change still holds in this window.
  }
  publish(overrides);
}

/** The combinations in force: an override stands for all defaults of its row. */
export function shortcutBindings(def: ShortcutDef, overrides: ShortcutOverrides = current): string[] {
  const override = def.fixed ? undefined : overrides[def.id];
  const keys = override !== undefined ? [override] : [def.keys, ...(def.also ?? [])];
  return keys.filter((combination) => combination !== "");
}

/** While on, no shortcut reacts: the person is pressing the keys of a new one. */
export function setShortcutRecording(on: boolean): void {
  isRecording = on;
}

/** Many listeners ask about the same key, each for several shortcuts. */
const knownCombos = new WeakMap<KeyPress, string[]>();

function combosOf(event: KeyPress): string[] {
  const combos = knownCombos.get(event) ?? eventCombos(event);
  knownCombos.set(event, combos);
  return combos;
}

/** Whether a key event is the shortcut with that id, the person's own changes applied. */
export function matchesShortcut(event: KeyPress, id: string): boolean {
  // No shortcut is a character alone, and this is asked many times for every letter.
  if (event.key.length === 1 && !event.ctrlKey && !event.metaKey && !event.altKey) return false;
  const row = findShortcut(id);
  if (isRecording || !row) return false;
  const bindings = shortcutBindings(row);
  return bindings.length > 0 && combosOf(event).some((combination) => bindings.includes(combination));
}

/** The overrides after giving a shortcut new keys and taking them from the displaced ones. */
export function withAssignedShortcut(
  overrides: ShortcutOverrides,
  id: string,
  combination: string,
  displaced: readonly ShortcutDef[],
): ShortcutOverrides {
  const next = { ...overrides };
  for (const row of displaced) {
    next[row.id] = shortcutBindings(row, overrides).find((keys) => keys !== combination) ?? "";
  }
  if (findShortcut(id)?.keys === combination) delete next[id];
  else next[id] = combination;
  return next;
}

export function assignShortcut(
  id: string,
  combination: string,
  displaced: readonly ShortcutDef[] = [],
): void {
  saveShortcutOverrides(withAssignedShortcut(current, id, combination, displaced));
}

export function resetShortcut(id: string): void {
  const { [id]: _removed, ...rest } = current;
  saveShortcutOverrides(rest);
}

export function resetAllShortcuts(): void {
  saveShortcutOverrides({});
}
