import type { Unsubscribe } from "../platform/desktopBridge.ts";

/** What is stored under a key, and which save it came from. */
export interface StoredState {
  /** Null when nothing is stored, or when it was deleted. */
  value: unknown;
  /** Names the save that stored the value; empty where the device keeps no such mark. */
  mark: string;
  /** The mark of the state that this save was made from. */
  from: string;
}

/** The marks that a save leaves with its value. */
export type SaveMarks = Pick<StoredState, "mark" | "from">;

/**
 * Where this device keeps its values, one implementation for each of the three settings. Keys are
 * those of the desktop shell: "<owner>", "<owner>-cloud", "team_<id>-drafts" and so on.
 */
export interface DeviceStorage {
  /** True where a save copies the whole value, pictures included, while nothing else can run. */
  readonly savesBlock: boolean;
  /** Rejects when something is stored that cannot be read: never take that for "nothing stored". */
  read(key: string): Promise<StoredState>;
  /** The mark of the stored value alone. */
  readMark(key: string): Promise<string>;
  /**
   * Resolves once the value is written; null deletes it. With marks the write fails with
   * `StoredElsewhere` when the device no longer holds the state that the save was made from.
   */
  write(key: string, value: unknown, marks?: SaveMarks): Promise<void>;
  /** For a page that is being left: the write has begun, or is done, when this call returns. */
  writeNow(key: string, value: unknown, marks: SaveMarks): Promise<void>;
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
