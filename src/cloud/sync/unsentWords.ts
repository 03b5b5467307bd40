import { blocksToPlainText } from "../../model/blocks/plainText.ts";
import { databasesIn } from "../../model/databaseIndex.ts";
import type { SyncDraft } from "../../model/merge/mergeWorkspaces.ts";
import type { Page } from "../../model/records.ts";

function linesOf(page: Page): string[] {
  const rows = databasesIn(page.blocks).flatMap((database) => database.rows);
  const comments = [page, ...rows].flatMap((place) => (place.passwordLocked ? [] : (place.comments ?? [])));
  return [page.title, ...blocksToPlainText(page.blocks), ...comments.map(({ text }) => text)];
}

/**
 * The lines that somebody wrote and the server never got, below the titles of their pages; empty when there are none.
 * What needs the notes password does not come out this way.
 */
export function unsentWords(drafts: readonly SyncDraft[]): string {
  const pages = drafts.flatMap((draft) => {
    if (!("page" in draft) || draft.page.passwordLocked) return [];
    const known = new Set(draft.base ? linesOf(draft.base) : []);
    const written = linesOf(draft.page).filter((line) => line.trim() && !known.has(line));
    return written.length > 0 ? [[...new Set([draft.page.title, ...written])].join("\n")] : [];
  });
  return pages.join("\n\n");
}
