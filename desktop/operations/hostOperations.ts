import type {
  CachedFile,
  ChosenFile,
  Done,
  InstalledAddon,
  McpStatus,
  StoredChanges,
} from "../../src/platform/desktopBridge.ts";

import type { LeftWords } from "../../src/platform/leftWords.ts";

/*
 * What the desktop program does for its windows, as plain functions over a data folder. They know no browser and no
 * pipe. The script in the page (`desktop/page/`) makes the `DesktopBridge` of them.
 *
 * Arguments come from pages, imports and other people's workspaces: each operation checks them (`forms.ts`) before
 * it builds a path, an address or a command. A failure rejects with an `Error` whose message people can read, from
 * `src/platform/desktopFailures.ts`; other errors are logged, and people read that it cannot be done.
 */

/** A file on the disk. A page gets it as a `File`, without its bytes passing through this program. */
export class DiskFile {
  readonly path: string;

  constructor(path: string) {
    this.path = path;
  }
}

/** What a page hands over: a file that somebody chose on this computer, or bytes. */
export type GivenFile = DiskFile | Uint8Array;

/** What the room of notes answers to `load`; the page joins whole, changes and pictures. */
export interface StoredFiles {
  /** Newest save first. A value that was there before this program started goes by a name made up for it. */
  trail: readonly string[];
  /** JSON; null when nothing is stored, left out when the window knows the save that stored it. */
  whole?: DiskFile | null;
  changes?: StoredChanges;
  left: readonly LeftWords[];
  /** The texts of the data URLs that both of them name, by hash, as far as they are there. */
  pictures: Record<string, DiskFile>;
}

export interface NotesOperations {
  load(key: string, known: readonly string[]): Promise<StoredFiles>;
  trailOf(key: string): Promise<readonly string[]>;
  /** `value` is JSON; null deletes. All as `DesktopBridge.saveWorkspace` promises. */
  save(key: string, value: Uint8Array | null, trail?: readonly string[]): Promise<boolean>;
  saveChanges(key: string, changes: StoredChanges, trail: readonly string[]): Promise<boolean>;
  /** What a closing window leaves of notes: `text` is that of `LeftWords`. Not for a deleted key. */
  leave(key: string, save: string, text: string): Promise<void>;
  /** The last value of a closing window: written whatever is stored, but not for a deleted key. */
  saveLast(key: string, trail: readonly string[] | null, value: string): Promise<void>;
  hasMedia(hash: string): Promise<boolean>;
  putMedia(hash: string, dataUrl: Uint8Array): Promise<void>;
  reveal(userId: string): Promise<void>;
  /** Keeps a backup that no dialog could place in `backups/`, and shows it there. */
  keepBackup(name: string, backup: Uint8Array): Promise<void>;
}

export interface FileOperations {
  /** Copies a chosen file into the program's own store. */
  keep(name: string, file: GivenFile): Promise<ChosenFile>;
  /** By file id or cached name, as in all of these. */
  read(id: string): Promise<DiskFile>;
  open(id: string): Promise<Done>;
  reveal(id: string): Promise<Done>;
  cache(hash: string, name: string, file: GivenFile): Promise<CachedFile>;
  fetchImage(address: string): Promise<{ dataUrl?: string; error?: string }>;
}

export interface OutsideOperations {
  openExternal(address: string): Promise<{ ok: boolean }>;
  googleSignIn(startAddress: string): Promise<{ code?: string; error?: string }>;
  googleSignInCancel(): Promise<void>;
}

/** Offered only where a dictionary is installed. */
export interface SpellingOperations {
  check(words: readonly string[]): Promise<string[]>;
  suggest(word: string): Promise<string[]>;
  add(word: string): Promise<void>;
}

export interface AddonOperations {
  list(): Promise<Record<string, InstalledAddon>>;
  install(server: string, id: string): Promise<Done>;
  uninstall(id: string): Promise<void>;
  setEnabled(id: string, enabled: boolean): Promise<void>;
}

export interface McpOperations {
  status(): Promise<McpStatus>;
  setEnabled(enabled: boolean): Promise<McpStatus>;
  newToken(): Promise<McpStatus>;
  respond(requestId: string, text: string): Promise<void>;
  setReady(ready: boolean): Promise<void>;
}

/** All that a window can ask, by the rooms that answer. */
export interface HostOperations {
  notes: NotesOperations;
  files: FileOperations;
  outside: OutsideOperations;
  spelling: SpellingOperations;
  addons: AddonOperations;
  mcp: McpOperations;
}

/** What happens outside a window, with what its page hears of it. */
export interface HostEvents {
  workspaceChanged: [key: string];
  mcpRequest: [requestId: string, body: string];
}

/** A window, as the rooms see it. */
export interface HostWindow {
  /** Aborts when the window is gone. What it asked for is still done, so let go here of whatever takes long. */
  readonly closed: AbortSignal;
  /** When it was last in front, in ms. */
  readonly frontAt: number;
  tell<Event extends keyof HostEvents>(event: Event, ...args: HostEvents[Event]): void;
  /** The server on record: other servers are never asked for add-ons or sign-in. Null when there is none. */
  server(): Promise<string | null>;
}

/** A room of operations. It is open before the first window is. */
export interface HostRoom<Operations> {
  /** What one more window can ask. */
  connect(window: HostWindow): Operations;
  /** A file of the page's own origin, such as those of add-ons; null when the room has none under this path. */
  fileAt?(path: string): Promise<DiskFile | null>;
  /** The last window is closed: resolves once all is on the disk. */
  end?(): Promise<void>;
}

export type HostRooms = { [Name in keyof HostOperations]?: HostRoom<HostOperations[Name]> };

/** What differs by operating system. Programs are started with lists of arguments, never through a command shell. */
export interface SystemPrograms {
  /** Opens a web address, or one to write or call somebody, in the person's own programs. */
  openAddress(address: string): Promise<void>;
  openFile(path: string): Promise<void>;
  showInFolder(path: string): Promise<void>;
  /** Lets the system open links that begin with "norvi:" with this program and these arguments before the link. */
  registerLinks(program: string, args: readonly string[]): Promise<void>;
}

/** What every room is opened with. */
export interface Host {
  /** The data folder; it exists, and only its owner can look into it. */
  readonly folder: string;
  readonly system: SystemPrograms;
  /** For the terminal: what was tried, and the error. No values, secrets or whole addresses. */
  log(attempt: string, error: unknown): void;
}
