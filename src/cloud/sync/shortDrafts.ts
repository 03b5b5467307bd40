import type { DocumentContent, SyncDraft } from "../../model/merge/mergeWorkspaces.ts";
import { applyPatch, makePatch, type Patch } from "../../model/merge/patch.ts";

/*
 * An unsent change holds its document several times: as it is, as the server has it, and as it was sent without
 * an answer. Kept on the device, all but one of these are what differs from that one.
 */

/** Stands for a content; without a patch it is the base itself. */
type ShortContent = [patch: Patch | null];

function mapContents(draft: SyncDraft, change: (content: DocumentContent) => unknown): SyncDraft {
  const traces = draft.traces?.map(({ kept, sent, ...trace }) => ({
    ...trace,
    ...(kept !== undefined && { kept: change(kept) }),
    sent: sent.map(([push, content]) => [push, change(content)]),
  }));
  const own =
    "meta" in draft ? { meta: change(draft.meta) } : "page" in draft ? { page: change(draft.page) } : {};
  return { ...draft, ...own, ...(traces && { traces }) } as SyncDraft;
}

export function shortenDraft(draft: SyncDraft): SyncDraft {
  const { base } = draft;
  if (!base) return draft;
  return mapContents(draft, (content): ShortContent | null => content && [makePatch(base, content)]);
}

/** Drafts that older code kept are whole already. */
export function restoreDraft(draft: SyncDraft): SyncDraft {
  return mapContents(draft, (content: DocumentContent | ShortContent) => {
    if (!Array.isArray(content)) return content;
    const [patch] = content;
    return patch ? applyPatch(draft.base, patch) : draft.base;
  });
}
