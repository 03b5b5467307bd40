import type { Presence } from "../../api/contract/records.ts";
import type { SyncDraft } from "../../model/merge/mergeWorkspaces.ts";
import type { Workspace } from "../../model/records.ts";
import type { CursorAnchor, SyncState, WorkspaceSource } from "../syncContract.ts";

export type SaveState = "saved" | "saving" | "error";
/** "pending": safe on this device, but the server has not got everything yet. */
export type SaveResult = "saved" | "pending" | "failed";

/** How the open workspace fares, apart from its content. */
export interface WorkspaceStatus {
  loading: boolean;
  loadError: string | null;
  /** Of the save on this device; a team workspace stays "saved". */
  saveState: SaveState;
  /** The title of a page that cannot be saved, whatever keeps it from that; all others are. */
  unsavedPage: string | undefined;
  /** What keeps everything from being saved: no room is left, or a newer Ruvel has taken over the notes. */
  saveProblem: "full" | "outdated" | undefined;
  syncState: SyncState;
  syncDetail: string | undefined;
  /** The members who have a team workspace open now. */
  presence: readonly Presence[];
  /** The person may look at the workspace only. */
  readOnly: boolean;
  /** The personal workspace is being joined with its cloud copy, or kept in step with it. */
  cloudActive: boolean;
  canUndo: boolean;
  canRedo: boolean;
}

/** What a home asks of the store that it belongs to. */
export interface HomeHost {
  /** The newest workspace; null until one is loaded. */
  current(): Workspace | null;
  /** Takes in what others changed; does nothing once the home is closed. */
  applyRemote(change: (workspace: Workspace) => Workspace): void;
  report(status: Partial<WorkspaceStatus>): void;
}

/** Where the open workspace lives: with the server, or on this device. */
export interface WorkspaceHome {
  /** Rejects with an error whose message tells the person what is wrong. */
  load(): Promise<Workspace>;
  /** The loaded workspace is on screen; from now on changes are kept. */
  start(workspace: Workspace): void;
  changed(workspace: Workspace): void;
  /** The source's record or key changed; false when the workspace must be loaded again. */
  update(source: WorkspaceSource): boolean;
  saveNow(): Promise<SaveResult>;
  /** The page may end at any moment. Answers whether the person would lose something. */
  leave(): boolean;
  /** What the server has not got, of a workspace that lives there. */
  drafts?(): SyncDraft[];
  setPage?(pageId: string | null): void;
  sendCursor?(anchor: CursorAnchor): void;
  close(): void;
}
