import { useEffect, useSyncExternalStore } from "react";
import type { SharedEntry } from "../../api/contract/sharing.ts";
import type { ServerClient } from "../../api/serverClient.ts";
import { keepLocalEntry, readLocalJson } from "../../store/device/localEntries.ts";
import { forgetOtherSeenPages } from "./seenPages.ts";
import { listSharedPages, type SharedPageRef } from "./sharingRequests.ts";

/** The pages that other workspaces share with the person, and how often they were asked to be fetched anew. */
let list: { pages: readonly SharedEntry[]; version: number } = { pages: [], version: 0 };
const listeners = new Set<() => void>();

function change(next: Partial<typeof list>): void {
  list = { ...list, ...next };
  for (const listener of [...listeners]) listener();
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** The list as it was last, which leads to pages without a connection, too. */
const keptKey = (userId: string) => `ruvel.shared-list:${userId}`;

const readKeptList = (userId: string) => (readLocalJson(keptKey(userId)) ?? []) as readonly SharedEntry[];

/** To be called when a page may have come or gone. */
export function refreshSharedList(): void {
  change({ version: list.version + 1 });
}

/** The entry of a shared page, as far as it is known. */
export function findSharedEntry({ teamId, pageId }: SharedPageRef): SharedEntry | undefined {
  return list.pages.find((page) => page.teamId === teamId && page.pageId === pageId);
}

/** The pages shared with a person, fetched while this is on screen. */
export function useSharedPages(api: ServerClient, userId: string | undefined): readonly SharedEntry[] {
  const { pages, version } = useSyncExternalStore(subscribe, () => list);
  useEffect(() => change({ pages: userId ? readKeptList(userId) : [] }), [userId]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each person and each version has its own list
  useEffect(() => {
    if (!userId) return undefined;
    let isLatest = true;
    listSharedPages(api).then(
      (found) => {
        if (!isLatest) return;
        change({ pages: found });
        keepLocalEntry(keptKey(userId), JSON.stringify(found));
        forgetOtherSeenPages(userId, found);
      },
      // The list stays as it was.
      () => {},
    );
    return () => {
      isLatest = false;
    };
  }, [api, userId, version]);
  return pages;
}
