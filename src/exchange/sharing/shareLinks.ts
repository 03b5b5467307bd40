import type { ServerClient } from "../../api/serverClient.ts";
import { desktop } from "../../platform/shell.ts";
import { createWaitingLink, takeFromAddress } from "../../platform/waitingLink.ts";
import { refreshSharedList } from "./sharedList.ts";
import { joinShare, type SharedPageRef } from "./sharingRequests.ts";

/** What a link to a shared page says: a token to join with, or a page that one may open already. */
type ShareLink = { token: string } | { ref: SharedPageRef };

const waiting = createWaitingLink("ruvel.waiting-share", (kept) => kept as ShareLink | null);

/** Takes links out of the address, and listens for those that the desktop app hands over. */
export function followShareLinks(): void {
  const { shared, sharedTeam, sharedPage } = takeFromAddress("shared", "sharedTeam", "sharedPage");
  if (shared) waiting.set({ token: shared });
  else if (sharedTeam && sharedPage) waiting.set({ ref: { teamId: sharedTeam, pageId: sharedPage } });
  desktop()?.onOpenShared?.(openShareLink);
}

/** A link that opened the app names this share. */
export const openShareLink = (token: string): void => waiting.set({ token });

/** Opens a page of another workspace that the person was told of. */
export const openSharedPage = (ref: SharedPageRef): void => waiting.set({ ref });

export const usePendingShareLink = waiting.use;

/** Opens a page again when the tab is loaded anew; the answer ends that. */
export function returnAfterReload(ref: SharedPageRef): () => void {
  waiting.keepForReload({ ref });
  return () => waiting.keepForReload(null);
}

/** Joins by the link that waits, and answers which page it leads to. It fails with the server's error. */
export async function joinPendingShare(api: ServerClient): Promise<SharedPageRef | null> {
  const link = waiting.take();
  if (!link) return null;
  const ref = "token" in link ? await joinShare(api, link.token) : link.ref;
  refreshSharedList();
  return ref;
}

/** The address by which people come back to a page that is shared with them. */
export function sharedPageLink(origin: string, { teamId, pageId }: SharedPageRef): string {
  return `${origin}/?${new URLSearchParams({ sharedTeam: teamId, sharedPage: pageId })}`;
}
