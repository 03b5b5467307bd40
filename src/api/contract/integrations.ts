/** The records of programs outside that read and change chosen pages of a workspace. */

import type { Id, Ms } from "./records.ts";

/** What became of the last event. The interface shows the sentence as it stands. */
export const webhookStatuses = {
  delivered: "Last event delivered",
  refused: "Last event was refused by the address",
  unreachable: "The address could not be reached",
} as const;

export type WebhookStatus = keyof typeof webhookStatuses;

export interface Integration {
  id: Id;
  name: string;
  canWrite: boolean;
  /** The connected pages; it reaches what lies below them, too. */
  pageIds: Id[];
  lastUsedAt?: Ms;
  /** Its origin alone for those who may not manage the integration. */
  webhookUrl?: string;
  webhookStatus?: string;
  /** Signs the events; only for those who may manage the integration. */
  webhookSecret?: string;
  /** Whether the asking person may change it. */
  canManage: boolean;
}

/** A key that somebody made, as they are told of it. */
export interface HeldKey {
  integration: string;
  teamName: string;
}

/** The answer to a new password. */
export interface PasswordChanged {
  /** Integrations go on, since others may rely on them: these work with keys made in the account. */
  keys: HeldKey[];
}

/** A page that can be connected. */
export interface ConnectablePage {
  id: Id;
  parentId: Id | null;
  title: string;
  icon: string;
}

export interface IntegrationList {
  encrypted: boolean;
  integrations: Integration[];
  /** In the order of the tree. */
  pages: ConnectablePage[];
  canCreate: boolean;
}

export interface WebhookEvent {
  id: Id;
  type: `${"page" | "row"}.${"created" | "updated" | "deleted"}` | "test";
  createdAt: Ms;
  workspaceId: Id;
  page?: { id: Id; title: string; url: string };
  row?: { id: Id; databaseId: Id; title: string };
}
