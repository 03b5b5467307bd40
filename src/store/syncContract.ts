import type { ApiClient } from "../api/apiClient.ts";
import type { Cursor, Id, Presence, TeamRecord } from "../api/contract/records.ts";
import type { WorkspaceMeta } from "../model/merge/mergePages.ts";
import type { PushTrace, SyncDraft, WorkspaceLoad } from "../model/merge/mergeWorkspaces.ts";
import type { Page, Workspace } from "../model/records.ts";
import type { TeamFileStore } from "./files/teamFileStore.ts";

/*
 * What the workspace store and the engine that keeps a cloud workspace in step expect of each other.
 * The store is handed the way to `CloudSync` and never imports it.
 */

export type SyncState = "connecting" | "syncing" | "synced" | "offline" | "readonly" | "error";

/** Where a cursor stands, so that other devices find the place in their own layout. */
export type CursorAnchor = Omit<Cursor, "userId" | "pageId">;

/** What the engine asks of the store. */
export interface SyncHost {
  /** Brings in what others changed: runs at once on the newest workspace, without a step of undo. */
  apply(change: (workspace: Workspace) => Workspace): void;
  /** The detail is a sentence for the person. With "readonly" it only tells that something was not sent. */
  onState(state: SyncState, detail?: string): void;
  onPresence?(present: Presence[]): void;
  /** The team's record changed on the server, or a refusal can only be explained by it. */
  onTeamChanged(): void;
  /** The person is no longer in the workspace, or it is gone. */
  onRemoved(): void;
  /** Keeps unsent changes on the device; `leaving` when the page may end at any moment. */
  saveDrafts?(drafts: SyncDraft[], leaving: boolean): Promise<void> | void;
}

/** What a device knew of the server when it kept this. */
export interface SavedKnowledge {
  cursor: number;
  /** The restored backup of the server with which this device was joined last. */
  restored?: string;
  /** Page id, version, the page there (null when it was deleted), how its sealed text ends, and which seal it is. */
  pages: [id: Id, version: number, page: Page | null, sealEnd?: string, sealCount?: number][];
  meta?: { version: number; data: WorkspaceMeta; sealCount?: number };
  /** Of documents with changes that were unsent or unanswered, by "meta" or "page/<id>". */
  traces?: [document: string, traces: PushTrace[]][];
}

/** Versions and content last known from the server, kept so that the next start need not load everything. */
export interface SavedSyncState extends SavedKnowledge {
  teamId: Id;
  /** Names the save of all of this. */
  save?: string;
  /** What became known after that save. */
  later?: SavedKnowledge;
}

export interface SyncEngine {
  /** Everything the server holds. Rejects with a sentence for people. While more is to come, says how much has. */
  load(onPart?: (pages: number) => void): Promise<WorkspaceLoad>;
  /** Joins what was just loaded with changes that were kept on the device. */
  replay(load: WorkspaceLoad, drafts: readonly SyncDraft[]): WorkspaceLoad;
  /** Goes on from a saved state; false when the workspace must be loaded in full all the same. */
  resume(state: SavedSyncState, workspace: Workspace): boolean;
  /** What is known of the server, or became known after a revision. */
  exportState(after?: number): SavedSyncState;
  /** Grows with everything that becomes known of the server; 0 is the state that was resumed. */
  readonly revision: number;
  /** Connects, and sends whatever differs from the server. */
  start(workspace: Workspace): void;
  /** Hands in the newest workspace. */
  schedulePush(workspace: Workspace): void;
  /** Sends what is unsent; resolves when it is sent or has failed. */
  flush(): Promise<void>;
  hasPending(): boolean;
  drafts(): SyncDraft[];
  saveDraftsNow(leaving?: boolean): void;
  /** Called with true after every new team record that allows it: it also ends the pause after a refusal. */
  setWritable(writable: boolean): void;
  setPage(pageId: Id | null): void;
  sendCursor(anchor: CursorAnchor): void;
  /** Ends the engine; what is unsent still goes out. */
  dispose(): void;
}

/** What only the person can say, or has to hear. */
export interface SyncPerson {
  /** Whether pages may come in that the server sent without a seal. */
  askToTake(titles: readonly string[]): Promise<boolean>;
  /** Pages went into the trash that only the server calls deleted. */
  tellTrashed(titles: readonly string[]): void;
  /** The server was brought back from a backup, and joined with what this device holds. */
  tellRestored(): void;
}

export interface SyncEngineOptions {
  api: ApiClient;
  teamId: Id;
  host: SyncHost;
  /** Where pictures go that stand inside documents. */
  files(): TeamFileStore | null;
  /** The notes key of an encrypted workspace. */
  key: CryptoKey | null;
  /** Nobody is asked, and nothing readable taken, without it. */
  person?: SyncPerson;
}

/** Unsent changes of one team workspace on this device. */
export interface DraftsFile {
  read(): Promise<SyncDraft[]>;
  write(drafts: SyncDraft[], leaving?: boolean): Promise<void>;
  /** Keeps a copy that nothing but a person reads back. */
  backUp(drafts: SyncDraft[]): Promise<void>;
  /** From now on other tabs may answer for what is left in it. */
  close(): void;
}

/** Where the device keeps what it knows of the cloud copy of its notes. */
export interface CloudStateFile {
  /** Null when this device has met no copy yet; the state may be that of an earlier copy. */
  read(): Promise<SavedSyncState | null>;
  /**
   * Takes the state as it is now, beside the workspace, and answers what to run once that is stored: a
   * state older than the workspace is safe, a newer one would undo what others wrote.
   */
  prepare(engine: SyncEngine): () => Promise<void>;
  /** For a page that may end at any moment, once its workspace is safe. */
  keepNow(engine: SyncEngine): void;
}

export interface CloudSync {
  person: SyncPerson;
  createEngine(options: SyncEngineOptions): SyncEngine;
  openDrafts(teamId: Id, key: CryptoKey | null, person?: Id): DraftsFile;
  openCloudState(owner: string, teamId: Id): Promise<CloudStateFile>;
  /** What a workspace changed since a saved state. */
  draftsSince(state: SavedSyncState, workspace: Workspace): SyncDraft[];
}

/** The engine's code comes when the first workspace needs it. */
export interface CloudSyncSource {
  fetch(): Promise<CloudSync>;
}

/** A workspace on the server, with what the account does about it. */
export interface CloudSource {
  team: TeamRecord;
  api: ApiClient;
  /** The notes key, when this device holds it. */
  key: CryptoKey | null;
  /** Fetches the team's record again. */
  onTeamChanged(): void;
  onRemoved(): void;
}

/** A new cloud copy is called so until somebody renames the notes: then they have one name on all devices. */
export const unnamedCloudCopy = "My cloud";

/** The workspace that a screen shows. */
export type WorkspaceSource =
  | ({ kind: "team" } & CloudSource)
  | {
      kind: "local";
      /** Whose notes on this device: a user's id, or that of one of their private spaces. */
      owner: string;
      /** The copy in the cloud that the personal workspace is kept in step with. */
      cloud?: CloudSource;
    };
