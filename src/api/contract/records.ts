/** The records that travel between interface and server. Times are whole milliseconds since 1970. */

import type { WorkspaceMeta } from "../../model/merge/mergePages.ts";
import type { Patch } from "../../model/merge/patch.ts";
import type { DocumentPage } from "../../model/merge/trashedPages.ts";

export type Ms = number;
export type Id = string;
/** SHA-256 as 64 lower-case hex digits. */
export type Hash = string;
export type Role = "owner" | "admin" | "member" | "viewer";

export interface UserRecord {
  id: Id;
  name: string;
  email: string;
  /** Address of the picture; a path is one of the server's. */
  avatar?: string;
  emailVerified: boolean;
  hasPassword: boolean;
  /** E-mail address of the connected Google account. */
  google?: string;
  /** Google sign-in is turned off for this account. */
  googleOff: boolean;
}

export interface Member {
  id: Id;
  name: string;
  email: string;
  role: Role;
  avatar?: string;
}

export interface Invite {
  id: Id;
  email: string;
  role: Role;
  expiresAt: Ms;
  /** A name. */
  invitedBy?: string;
}

/** A workspace held on the server, always as the asking person sees it. */
export interface TeamRecord {
  id: Id;
  name: string;
  kind: "team" | "personal";
  role: Role;
  /** False for viewers, and for everybody while the workspace is paused. */
  canWrite: boolean;
  /** Never goes back to false. */
  encrypted: boolean;
  createdAt: Ms;
  /** When the asking person came into it; left out by older servers. */
  joinedAt?: Ms;
  requiredAddons: string[];
  members?: Member[];
  /** Those who may open single pages, by name. */
  guests?: Pick<Member, "id" | "name">[];
  invites?: Invite[];
}

/** Workspaces come without members and invitations here. */
export interface Account {
  user: UserRecord;
  teams: TeamRecord[];
}

export interface SignIn extends Account {
  token: string;
}

/** The server was brought back from a backup: who joined a workspace between these times is not in it. */
export interface Restore {
  backupAt: Ms;
  restoredAt: Ms;
}

export interface ServerConfig {
  appName: string;
  version: string;
  signupsEnabled: boolean;
  googleSignIn: boolean;
  emailEnabled: boolean;
  /** `search` is false where its model cannot search the web. */
  agent?: { hosted: true; search?: false };
  /** The server turns speech into text. */
  voice?: { hosted: true };
  /** There is a desktop app to download. */
  windowsApp?: true;
  /** The latest first; none on a server that never was. */
  restores?: Restore[];
}

/** The order of the top-level pages. The trash stood here, too, before each page in it was a document of its own. */
export type Meta = WorkspaceMeta;

/** A page of an encrypted workspace: nothing but its id can be read. */
export interface SealedPage {
  id: Id;
  parentId: null;
  title: "";
  blocks: [];
  enc: string;
}

export interface SealedMeta {
  rootPageIds: [];
  trash: [];
  enc: string;
}

/** An open workspace that sends changes, and how many pushes it had begun with this one. */
export type PushOrigin = readonly [sender: Id, push: number];

/** What changed in a page; sealed in encrypted workspaces. */
export type PagePatch = Patch | string;

/** A document as the server holds it; without data when it is gone for good. */
export interface Doc {
  kind: "page" | "meta";
  /** "meta" for the meta document. */
  id: Id;
  version: number;
  seq: number;
  /** In the trash, or gone. A sealed page is so only if its seal says so, too. */
  deleted: boolean;
  data: DocumentPage | Meta | SealedPage | SealedMeta | null;
  /** What changed in a page, by the versions that came of it, in place of its data. */
  patches?: [version: number, PagePatch][];
  /**
   * The latest push of each sender that is part of this, with the version it made. By it a device whose
   * answer was lost knows its own words again.
   */
  pushes?: [...PushOrigin, version: number][];
}

/**
 * Pages in the trash go with `deleted`. Null stands for one that is gone for good; in encrypted workspaces a sealed
 * `GonePage` does.
 */
export type Change =
  | { kind: "page"; id: Id; baseVersion: number; page: DocumentPage | SealedPage | null; deleted?: true }
  | { kind: "page"; id: Id; baseVersion: number; patch: PagePatch; deleted?: true }
  | { kind: "meta"; id?: "meta"; baseVersion: number; meta: Meta | SealedMeta };

export type ChangeResult =
  | { status: "ok"; version: number }
  | ({ status: "conflict" } & Doc)
  /** "patch": the page must be sent whole. */
  | { status: "refused"; reason: "too_large" | "invalid" | "patch" };

export interface PullAnswer {
  cursor: number;
  more: boolean;
  docs: Doc[];
  /** The server takes patches; an older one says nothing. */
  patches?: true;
  /** Names the latest time that the workspace was brought back from a backup. */
  restored?: string;
}

export interface PushAnswer {
  restored?: string;
  results: ChangeResult[];
  previousSeq: number;
  seq: number;
}

/** A member with an open connection; the page open now stands first. */
export interface Presence {
  userId: Id;
  name: string;
  pageIds: Id[];
}

export interface Cursor {
  userId: Id;
  pageId: Id;
  blockId: string | null;
  offset: number;
  rowId: string | null;
  colId: string | null;
  viewId: string | null;
  part: string | null;
}

/** Events of the stream and what they carry. */
export interface StreamEvents {
  hello: { connectionId: string; presence: Presence[] };
  changed: { seq: number };
  presence: { presence: Presence[] };
  team: Record<string, never>;
  removed: Record<string, never>;
  cursor: Cursor;
  notification: Record<string, never>;
}

/** Bytes; `held` are unused files, not counted in `used`. */
export interface StorageUse {
  used: number;
  quota: number;
  held: number;
}

/** The notes key, sealed under the notes password and under the backup code. */
export interface Vault {
  v: 1;
  iterations: number;
  salt: string;
  sealed: string;
  backupSalt: string;
  backupSealed: string;
}

export interface NotesLock {
  enabled: boolean;
  vault: Vault | null;
}

export interface ServerNotification {
  id: Id;
  kind: "mention" | "assign";
  teamId: Id;
  teamName: string;
  actorId: Id | null;
  actorName: string;
  pageId: Id;
  blockId: Id | null;
  rowId: Id | null;
  createdAt: Ms;
  readAt: Ms | null;
}

export interface NotificationRequest {
  kind: "mention" | "assign";
  userIds: Id[];
  pageId: Id;
  blockId?: Id;
  rowId?: Id;
  /** Names the cause, so that a repeat is dropped. */
  key: string;
}

export interface Ticket {
  id: string;
  subject: string;
  status: "open" | "waiting" | "solved";
  createdAt: Ms;
  messages: TicketMessage[];
}

export interface TicketMessage {
  id: Id;
  author: "customer" | "assistant" | "operator";
  operator?: string;
  body: string;
  createdAt: Ms;
}

export const onboardingSteps = [
  "shown",
  "sent",
  "skipped",
  "built_clean",
  "built_retried",
  "failed",
  "cleared",
  "next_change",
] as const;
