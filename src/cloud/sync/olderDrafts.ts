import type { SyncDraft } from "../../model/merge/mergeWorkspaces.ts";
import { documentsIn } from "../../model/merge/trashedPages.ts";

/**
 * Unsent changes that were kept when the whole trash was a part of the meta document: what changed in it then is a
 * change of each page now.
 */
export function withTrashedPages(drafts: SyncDraft[]): SyncDraft[] {
  const order = drafts.find((draft) => "meta" in draft);
  const [before, after] = [order?.base.trash, order?.meta.trash].map((trash) => documentsIn(trash ?? []));
  if (!order || !before || !after || before.size + after.size === 0) return drafts;
  const pages = new Map(
    drafts.flatMap((draft) => {
      if ("meta" in draft) return [];
      return [["page" in draft ? draft.page.id : draft.deleted, draft]];
    }),
  );
  for (const [id, page] of after) {
    const draft = pages.get(id);
    const isNews = draft ? "deleted" in draft : !before.has(id);
    if (isNews) pages.set(id, { page, base: draft?.base ?? null });
  }
  for (const [id, base] of before) if (!after.has(id) && !pages.has(id)) pages.set(id, { deleted: id, base });
  const { meta, base } = order;
  return [...pages.values(), { ...order, meta: { ...meta, trash: [] }, base: { ...base, trash: [] } }];
}
