import { useSyncExternalStore } from "react";
import { ApiError } from "../api/apiError.ts";
import type { ServerClient } from "../api/serverClient.ts";

/** The open workspace as far as it is on a server. */
export interface CloudWorkspaceLink {
  teamId: string;
  encrypted: boolean;
  api: ServerClient & { readonly token: string | null };
}

/** Null while the open workspace is on this device alone. */
export let cloudWorkspaceLink: CloudWorkspaceLink | null = null;
const listeners = new Set<() => void>();

function change(link: CloudWorkspaceLink | null): void {
  cloudWorkspaceLink = link;
  for (const listener of listeners) listener();
}

/** Answers how to take it back, which does nothing once another workspace is open. */
export function setCloudWorkspaceLink(link: CloudWorkspaceLink): () => void {
  change(link);
  return () => {
    if (cloudWorkspaceLink === link) change(null);
  };
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** Whether the open workspace is on a server that knows the person. */
export function useCloudSignedIn(): boolean {
  return useSyncExternalStore(subscribe, () => Boolean(cloudWorkspaceLink?.api.token));
}

export const isCloudEncrypted = (): boolean => cloudWorkspaceLink?.encrypted === true;

export function requireCloudWorkspace(): CloudWorkspaceLink {
  if (!cloudWorkspaceLink) {
    throw new ApiError(0, "Publishing needs a workspace that syncs to the cloud", "no_team");
  }
  return cloudWorkspaceLink;
}
