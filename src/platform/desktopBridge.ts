import type { AddonManifest } from "./addonManifest.ts";
import type { LeftWords } from "./leftWords.ts";
import type { PhoneShell } from "./phoneShell.ts";

export type Unsubscribe = () => void;
export type FileKind = "any" | "pdf" | "video" | "audio";
export type UpdateState = "latest" | "downloading" | "unavailable" | "failed";

export interface Done {
  ok: boolean;
  error?: string;
}
export interface CachedFile extends Done {
  fileId?: string;
}
export interface ChosenFile {
  error?: string;
  canceled?: boolean;
  fileId?: string;
  name?: string;
  size?: number;
}
export interface ChosenImage {
  error?: string;
  canceled?: boolean;
  dataUrl?: string;
  fileName?: string;
}
export interface DesktopNotice {
  id: string;
  title: string;
  body: string;
  silent?: boolean;
}
export interface InstalledAddon {
  version: string;
  enabled: boolean;
  manifest: AddonManifest;
}
export interface CallState {
  active: boolean;
  since: number;
  app: string;
}
export interface McpStatus {
  enabled: boolean;
  running: boolean;
  error?: string;
  token: string;
  command: string;
  bridge: string;
  url: string;
}

/**
 * What differs from a value since it was stored whole. Saves have names; the whole goes by that of the save that
 * stored it.
 */
export interface StoredChanges {
  /** The save that stored the whole. */
  whole: string;
  /** The save that these changes belong to: they count only as long as no other is newer. */
  save: string;
  /** A patch of `model/merge/patch.ts` as JSON, "null" when nothing differs. */
  patch: string;
}

/** A stored value in the form in which it lies on the disk. */
export interface StoredNotes {
  /** The newest save, then those that it was built on; empty when nothing is stored, or by a save without a name. */
  trail: readonly string[];
  /** The value when it was last stored whole, pictures inline; null only when nothing is stored. */
  whole?: unknown;
  /** What changed since, pictures inline. */
  changes?: StoredChanges;
  /** What closing windows left since, the oldest first, pictures inline. The caller joins and stores it. */
  left?: readonly LeftWords[];
}

export interface DesktopBridge {
  /** True: the page's own origin belongs to the shell, no product server answers there. */
  readonly localOrigin: boolean;

  // Workspaces and pictures
  /**
   * What is stored under a key. `known` names saves whose values the caller still has: the whole is left out when
   * it is one of these.
   */
  loadWorkspace(key: string, known?: readonly string[]): Promise<StoredNotes>;
  /** The saves that the stored value was built on, newest first; before them what windows left since. */
  trailOf(key: string): Promise<readonly string[]>;
  /**
   * Stores a value whole (null deletes it); true once it is safely on disk. A trail begins with the name of this
   * save and that of the state it goes on from: when another one is stored, the answer is false and nothing is
   * written. Left words whose saves stand in it are part of the value, and forgotten. Without a trail it is always
   * written.
   */
  saveWorkspace(key: string, data: unknown, trail?: readonly string[]): Promise<boolean>;
  /** The same with what changed; false also when the whole that it belongs to is another one by now. */
  saveChanges(key: string, changes: StoredChanges, trail: readonly string[]): Promise<boolean>;
  /**
   * For a closing window, SYNCHRONOUS: takes what changed in the notes, for whoever loads them next; true when it is in
   * safe hands. False for a key that was deleted since this window loaded or stored it.
   */
  leaveWords(key: string, words: LeftWords): boolean;
  /** The same for a value that only this window has: it is written whatever is stored. */
  saveWorkspaceNow(key: string, data: unknown, trail?: readonly string[]): boolean;
  /** All windows are about to close: the shell waits a moment for what the callback promises. */
  onClosing(callback: () => Promise<unknown>): Unsubscribe;
  /** ANOTHER window stored or deleted a value. */
  onWorkspaceChanged(callback: (key: string) => void): Unsubscribe;
  /** Whether a picture is stored under this hash. */
  hasMedia(hash: string): Promise<boolean>;
  /** Stores a picture: the text of its data URL, under the SHA-256 of that text. */
  putMedia(hash: string, dataUrl: string): Promise<void>;
  /** Shows the person's stored workspace in the system's file manager. */
  revealWorkspace(userId: string): Promise<void>;

  // Files
  /** Lets the person pick a file and copies it into the shell's own store. */
  chooseFile(kind: FileKind): Promise<ChosenFile>;
  /** The bytes of a kept file, by file id or cached name; rejects when it is gone. */
  readFile(id: string): Promise<ArrayBuffer>;
  /** Opens a kept file in the system's application. */
  openFile(id: string): Promise<Done>;
  /** Shows a kept file in the system's file manager. */
  revealFile(id: string): Promise<Done>;
  /** Keeps a lasting copy, reachable by the answered id and by its cached name. */
  cacheFile(hash: string, name: string, bytes: ArrayBuffer): Promise<CachedFile>;
  /** Lets the person pick a picture. */
  chooseImage(): Promise<ChosenImage>;
  /** Downloads the picture behind a web link, or the preview picture of the page there. */
  fetchImage(url: string): Promise<{ dataUrl?: string; error?: string }>;

  // Windows and zoom
  window: Partial<WindowControls>;
  /** Sets the zoom factor of this window, 0.67 to 1.5; every window starts at 1. */
  setZoom(scale: number): void;
  /** Picture of this window: base64 text of a JPEG without the "data:" head, or null. */
  captureWindow(): Promise<string | null>;

  // Notifications
  /** Shows a system notification; true when it was shown. */
  notify(notice: DesktopNotice): Promise<boolean>;
  /** A notification was clicked; hands over the id given to notify. */
  onNotificationClick(callback: (id: string) => void): Unsubscribe;

  // Links and sign-in
  /** Opens an http, https, mailto or tel address outside the interface. */
  openExternal(address: string): Promise<{ ok: boolean }>;
  /** A page link was opened from outside; ws is empty when the link names no workspace. */
  onOpenPage(callback: (pageId: string, ws: string) => void): Unsubscribe;
  /** A share link was opened from outside. */
  onOpenShared(callback: (token: string) => void): Unsubscribe;
  /** A template link was opened from outside. */
  onOpenTemplate(callback: (id: string) => void): Unsubscribe;
  /** Signs in with Google outside the interface; pending until that has ended. */
  googleSignIn(startAddress: string): Promise<{ code?: string; error?: string }>;
  /** Gives up the waiting sign-in, which then answers the error "cancelled". */
  googleSignInCancel(): void;

  // Updates
  /** Looks for a newer desktop program. */
  checkForUpdates(): Promise<UpdateState>;

  addons: AddonControls;
  mcp: McpControls;
  meetings: MeetingControls;

  // Language and spelling
  /** SYNCHRONOUS: the language chosen at installation; only "ar" counts as Arabic. */
  installLanguage(): string;
  /** Told the interface's language once at every start. */
  reportLanguage(language: "en" | "ar"): void;
  arabicSpell: ArabicSpelling;

  // Backup
  /** Asks where to save and writes the backup file; rejects when writing fails. */
  exportWorkspace(workspace: unknown): Promise<{ canceled: boolean }>;
  /** Asks for a backup file and answers its JSON value; rejects when it has none. */
  importWorkspace(): Promise<{ canceled: boolean; workspace?: unknown }>;
}

export interface WindowControls {
  /** Opens one more window, on that page of that workspace when given. */
  open(pageId?: string, ws?: string): void;
  /** Closes this window; the interface still makes its last save. */
  close(): void;
  minimize(): void;
  toggleMaximize(): void;
  /** Whether this window is maximised: reported once after subscribing, then on every change. */
  onMaximized(callback: (maximised: boolean) => void): Unsubscribe;
  /** Gives this window the keyboard back after a confirmation box. */
  refocus(): void;
}

export interface AddonControls {
  /** Address under which `<id>/<version>/<path>` is served; without it `app://app/addons/`. */
  readonly baseUrl?: string;
  /** Every add-on the shell has installed, with its whole manifest, by id. */
  list(): Promise<Record<string, InstalledAddon>>;
  /** Fetches an add-on (or its newer version) from the server and checks and installs it. */
  install(server: string, id: string): Promise<Done>;
  /** Removes an add-on. */
  uninstall(id: string): Promise<void>;
  /** Turns an add-on on or off. */
  setEnabled(id: string, enabled: boolean): Promise<void>;
}

export interface McpControls {
  /** State of the local MCP port. */
  status(): Promise<McpStatus>;
  /** Turns the port on or off; off until a person turns it on. */
  setEnabled(enabled: boolean): Promise<McpStatus>;
  /** Makes a new token; the old one stops working at once. */
  newToken(): Promise<McpStatus>;
  /** One request body of an outside AI app, as text. */
  onRequest(callback: (requestId: string, body: string) => void): Unsubscribe;
  /** The answer to a request; the empty text when there is nothing to answer. */
  respond(requestId: string, text: string): void;
  /** Whether this window can answer, that is, holds an open workspace. */
  setReady(ready: boolean): void;
}

export interface MeetingControls {
  /** Starts or stops the detection of Zoom, Teams and Google Meet calls. */
  watch(on: boolean): void;
  /** A call began, or one that was reported has ended. */
  onState(callback: (state: CallState) => void): Unsubscribe;
}

export interface ArabicSpelling {
  /** Those of the given Arabic words that are misspelled. */
  check(words: string[]): Promise<string[]>;
  /** Spelling menu at a point of the viewport (CSS pixels); null when dismissed. */
  menu(word: string, x: number, y: number): Promise<{ replace: string } | { added: true } | null>;
}

declare global {
  interface Window {
    norvi?: Partial<DesktopBridge>;
    norviPhone?: PhoneShell;
  }
}
