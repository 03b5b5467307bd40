import { listLocalEntries } from "../../store/device/localEntries.ts";
import type { SharedPageRef } from "./sharingRequests.ts";

/* Entries of local storage that belong to one person and one page of another workspace. */

export const pageKey = (prefix: string, userId: string, { teamId, pageId }: SharedPageRef) =>
  `${prefix}${userId}:${teamId}:${pageId}`;

/** The pages for which a person has such an entry. */
export function listPageKeys(prefix: string, userId: string): SharedPageRef[] {
  const own = `${prefix}${userId}:`;
  return listLocalEntries(own).flatMap((key) => {
    const [teamId, pageId] = key.slice(own.length).split(":");
    return teamId && pageId ? [{ teamId, pageId }] : [];
  });
}
