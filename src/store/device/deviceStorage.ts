import type { Workspace } from "../../model/records.ts";
import type { Unsubscribe } from "../../platform/desktopBridge.ts";

/**
 * The save that stored a value, then those that it was built on, newest first. By these a tab finds
 * the last state that it shares with another. Empty where the device keeps no record of saves.
 */
export type SaveTrail = readonly string[];

/** Names what several pages can make of the same saves, so that each knows it when another stores it. */
export const joinedName = (...saves: (string | undefined)[]) =>
  saves.filter((save) => save !== undefined).join("+");

/** Whether a save, or all that it was joined from, is part of a state with this trail. */
export const isPartOf = (trail: SaveTrail, save: string) =>
  trail.includes(save) || save.split("+").every((part) => trail.includes(part));

/** How many saves are remembered, by a page and beside a stored value. */
export const trailLength = 20;

export interface StoredState {
  /** Null when nothing is stored, or when it was deleted. */
  value: unknown;
  trail: SaveTrail;
}

/** A workspace that the device may hold; null for nothing. */
export interface EarlierState {
  trail: SaveTrail;
  workspace: Workspace | null;
}

/**
 * Where this device keeps its values, one implementation for each of the three settings. Keys are
 * those of the desktop shell: "<owner>", "<owner>-cloud", "team_<id>-drafts" and so on.
 */
export interface DeviceStorage {
  /** True where a save copies the whole value, pictures included, while nothing else can run. */
  readonly savesBlock: boolean;
  /** Rejects when something is stored that cannot be read: never take that for "nothing stored". */
  read(key: string): Promise<StoredState>;
  readTrail(key: string): Promise<SaveTrail>;
  /**
   * Resolves once the value is written; null deletes it. With a trail the write fails with
   * `StoredElsewhere` when the device no longer holds the state that the value was built on.
   */
  write(key: string, value: unknown, trail?: SaveTrail): Promise<void>;
  /**
   * For a page that is being left: keeps what changed since `earlier`, the states that may be stored now,
   * where it outlasts the page until the next one joins it with the stored value. Resolves once it is safe;
   * undefined when that is not possible, and not there where `writeNow` is sure to finish.
   */
  leave?(
    key: string,
    save: string,
    workspace: Workspace,
    earlier: readonly EarlierState[],
  ): Promise<void> | undefined;
  /** For a page that is being left: the write has begun, or is done, when this call returns. */
  writeNow(key: string, value: unknown, trail: SaveTrail): Promise<void>;
  /**
   * Gives an owner without a workspace the one that an older version kept for the whole browser;
   * false when there is none to take over.
   */
  adoptOlderWorkspace?(owner: string): Promise<boolean>;
  /** Another tab or window stored a value; `read` gives it. */
  onChanged(callback: (key: string, read: () => Promise<StoredState>) => void): Unsubscribe;
}

/** Another tab or window has stored a newer value under the key. */
export class StoredElsewhere extends Error {}

export const unreadableNotes = "Your notes in this browser could not be read. They have not been changed.";
