import { deepEqual } from "./deepEqual.ts";
import { mergePage } from "./mergePages.ts";
import { replacedText, sharedPage } from "./sharedParts.ts";
import { type DocumentPage, withTrashed } from "./trashedPages.ts";

const latestOf = (page: DocumentPage) => Math.max(page.updatedAt ?? 0, page.trashed?.at ?? 0);

/**
 * Joins a page with that of a server which was brought back from a backup. `known` is what the server had before: what
 * is no later comes from the backup, and gives way to all that happened since. What was written after the restore is
 * joined, the later state first.
 */
export function joinRestored(
  known: DocumentPage | null,
  local: DocumentPage | null,
  remote: DocumentPage | null,
): DocumentPage | null {
  if (!remote) return mergeDocument(known, local, remote);
  // Somebody let go of it for good since: it is there again, and in nobody's way.
  if (!local) return withTrashed(remote, remote.trashed ?? { at: latestOf(remote), rootIndex: 0 });
  if (latestOf(remote) <= latestOf(known ?? local)) return local;
  const [later, earlier] = latestOf(remote) > latestOf(local) ? [remote, local] : [local, remote];
  const common = sharedPage(earlier, later, replacedText);
  return withTrashed(mergePage(common, later, earlier), later.trashed);
}

/**
 * Merges a page that each side may also have thrown away, restored or deleted for good, which is null. Whoever wrote in
 * it or brought it back wins against whoever let it go, and no words go for good that the other side never saw.
 */
export function mergeDocument(
  base: DocumentPage | null,
  local: DocumentPage | null,
  remote: DocumentPage | null,
): DocumentPage | null {
  if (local === base || deepEqual(local, base)) return remote;
  if (remote === base || deepEqual(remote, base)) return local;
  if (!local || !remote) {
    const left = local ?? remote;
    const isKnown =
      left?.trashed && base && deepEqual(withTrashed(left, undefined), withTrashed(base, undefined));
    return isKnown ? null : left;
  }
  const merged: DocumentPage = mergePage(base ?? sharedPage(remote, local), local, remote);
  const isTrashed = local.trashed && remote.trashed;
  return withTrashed(merged, isTrashed && (merged.trashed ?? local.trashed));
}
