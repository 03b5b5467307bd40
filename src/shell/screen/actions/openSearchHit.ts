import { withLinkedTitles } from "../../../model/blocks/linkedTitles.ts";
import { findRowWithWords } from "../../../model/blocks/rowWithWords.ts";
import { indexDatabases } from "../../../model/databaseIndex.ts";
import type { OpenScreen } from "../screenContext.ts";

/**
 * Leads from the palette to where words were found. The table does not show what is written on the page of a row,
 * nor rows that are filtered out: then the row opens.
 */
export function openSearchHit(
  { actions, pages }: OpenScreen,
  pageId: string,
  place: { query?: string; blockId?: string },
): void {
  const { query, blockId } = place;
  const blocks = withLinkedTitles(pages()[pageId]?.blocks ?? [], indexDatabases(pages()));
  const hit = query && blockId ? findRowWithWords(blocks, blockId, query) : null;
  if (hit && blockId) {
    actions.openRow(blockId, hit.rowId);
    actions.showBlock(hit.blockId);
  } else actions.openPageAt(pageId, place);
}
