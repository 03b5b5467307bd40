import { findDatabaseBlock } from "../../../model/blocks/databases.ts";
import { withLinkedTitles } from "../../../model/blocks/linkedTitles.ts";
import { findRowWithWords } from "../../../model/blocks/rowWithWords.ts";
import { indexDatabases } from "../../../model/databaseIndex.ts";
import { foldedText } from "../../../model/searchFolding.ts";
import { ignoreSecondPress } from "../../../ui/lastPress.ts";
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
  // The palette lay over the page.
  ignoreSecondPress();
  const { query, blockId } = place;
  const blocks = withLinkedTitles(pages()[pageId]?.blocks ?? [], indexDatabases(pages()));
  const hit = query && blockId ? findRowWithWords(blocks, blockId, query) : null;
  if (hit && blockId) {
    actions.openRow(blockId, hit.rowId);
    actions.showBlock(hit.blockId);
  } else {
    const name = blockId && findDatabaseBlock(blocks, blockId)?.title;
    const isNamed = name && query && foldedText(name).includes(foldedText(query.trim()));
    // Its name stands in a field, where nothing can be found.
    actions.openPageAt(pageId, isNamed ? { blockId } : place);
  }
}
