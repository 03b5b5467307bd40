import { deepEqual } from "./deepEqual.ts";
import { mergePage } from "./mergePages.ts";
import { type DocumentPage, withTrashed } from "./trashedPages.ts";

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
  const merged: DocumentPage = mergePage(base ?? undefined, local, remote);
  const isTrashed = local.trashed && remote.trashed;
  return withTrashed(merged, isTrashed && (merged.trashed ?? local.trashed));
}
