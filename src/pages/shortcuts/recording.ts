/*
 * Turns key presses into new keys for one shortcut. A recording is a plain value: each press is
 * judged against it and gives the next one, mostly with a sentence to read aloud. Modifiers alone
 * only change what is held, while a full combination is looked up for clashes and then either
 * refused with an error or kept with the clashes still to be settled. Nothing here saves the
 * result.
 */
import { eventCombos, isAltGraphDown, type KeyPress } from "../../ui/shortcuts/keyCombos.ts";
import { type ShortcutOverrides, shortcutBindings } from "../../ui/shortcuts/shortcutOverrides.ts";
import { findShortcutClashes, reservedComboReason } from "../../ui/shortcuts/shortcutRules.ts";
import type { ShortcutDef } from "../../ui/shortcuts/shortcutTable.ts";
import { shortcutText } from "../../ui/shortcuts/shortcutText.ts";

/** The shortcut whose new keys are being pressed. */
export interface ShortcutRecording {
  id: string;
  /** Modifiers held so far: a combination without its key. */
  held: string;
  /**
   * Null until a press is accepted, and again once a later one is refused.
   */
  combo: string | null;
  /** Shortcuts that use the combination already. */
  clashes: ShortcutDef[];
  /**
   * Why a press was refused. It never stands beside a combination, as both outcomes start from a
   * fresh recording.
   */
  error: string | null;
}

export function startRecording(id: string): ShortcutRecording {
  return { id, held: "", combo: null, clashes: [], error: null };
}

export const joinLabels = (entries: readonly ShortcutDef[]) =>
  entries.map((entry) => entry.label).join(" and ");

export function heldModifiers(event: KeyPress): string {
  // Ctrl and the meta key both count as one "Mod". The order is fixed, so Shift and then Ctrl
  // still gives "Mod+Shift".
  const held = [(event.ctrlKey || event.metaKey) && "Mod", event.altKey && "Alt", event.shiftKey && "Shift"];
  return held.filter(Boolean).join("+");
}

interface Surroundings {
  list: readonly ShortcutDef[];
  overrides: ShortcutOverrides;
  /**
   * When left out, the keyboard's present state is asked for instead.
   */
  altGraph?: boolean;
}

/** Shortcuts of add-on views, which the table does not hold. */
const addonEntries = (list: readonly ShortcutDef[]) => list.filter((entry) => entry.id.startsWith("addon:"));

export function clashesOf(
  entry: ShortcutDef,
  combination: string,
  { list, overrides }: Surroundings,
): ShortcutDef[] {
  // The list holds the table's rows as well, so only the entries of add-ons are handed on as
  // extras.
  return findShortcutClashes(entry.id, combination, overrides, addonEntries(list));
}

/**
 * Gives the sentence that refuses a combination, or null when it may be used. The order decides
 * which reason is heard first. Clashes that can be changed don't refuse it; they are left for the
 * user to replace.
 */
function refusal(entry: ShortcutDef, combination: string, clashes: ShortcutDef[], around: Surroundings) {
  const keys = shortcutText(combination);
  // Only the first binding counts, so pressing a further one is not refused here.
  if (shortcutBindings(entry, around.overrides)[0] === combination) {
    return `${keys} is already the shortcut for ${entry.label}.`;
  }
  // Default keys pass even when they are reserved, so a changed shortcut can go back to them.
  const reserved = combination === entry.keys ? undefined : reservedComboReason(combination);
  if (reserved) return reserved;
  const fixed = clashes.filter((clash) => clash.fixed);
  return fixed.length > 0 ? `${keys} is taken by ${joinLabels(fixed)}, which can't be changed.` : null;
}

/** What a key press makes of a recording, with the sentence that is read aloud. */
export function judgePress(
  recording: ShortcutRecording,
  entry: ShortcutDef,
  event: KeyPress,
  around: Surroundings,
): { recording: ShortcutRecording; message?: string } {
  const fresh = startRecording(recording.id);
  const refuse = (error: string) => ({ recording: { ...fresh, error }, message: error });
  if (around.altGraph ?? isAltGraphDown()) {
    return refuse("AltGr types characters, so it can't be part of a shortcut.");
  }
  const [combo] = eventCombos(event);
  // Without a full combination the recording goes on. One that was accepted before stays, and then
  // no held modifiers are shown next to it.
  if (!combo) return { recording: { ...recording, held: recording.combo ? "" : heldModifiers(event) } };

  const clashes = clashesOf(entry, combo, around);
  const error = refusal(entry, combo, clashes, around);
  if (error) return refuse(error);
  const keys = shortcutText(combo);
  const message =
    clashes.length > 0
      ? `${keys} is already used for ${joinLabels(clashes)}. Press Tab to reach Replace or Cancel.`
      : `${keys}. Press Enter to save, or Escape to cancel.`;
  return { recording: { ...fresh, combo, clashes }, message };
}
