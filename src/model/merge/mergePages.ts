import type { Page, TrashEntry } from "../records.ts";
import { later, mergeBlock, mergeBlockLists, mergeComments, plainText } from "./mergeBlocks.ts";
import { mergeFields } from "./mergeFields.ts";
import { joinMovedBlocks } from "./movedBlocks.ts";
import { joinMovedWords } from "./movedWords.ts";
import { hasSameShape, placesIn } from "./places.ts";
import { mayHaveMovedWords } from "./textFlows.ts";

export function mergePage(base: Page | undefined, local: Page, remote: Page): Page {
  return mergeFields<Page>(base, local, remote, {
    title: plainText,
    blocks: (base = [], local, remote) => {
      const merged = mergeBlockLists(base, local, remote);
      const isInPlace = hasSameShape(base, local) && hasSameShape(base, remote);
      if (isInPlace && !mayHaveMovedWords(base, local, remote)) return merged;
      const versions = { base: placesIn(base), local: placesIn(local), remote: placesIn(remote) };
      return joinMovedWords(joinMovedBlocks(merged, versions, mergeBlock), versions);
    },
    comments: mergeComments,
    updatedAt: later,
  });
}

/** The order of the top-level pages. The trash stood there, too, before each page in it was a document of its own. */
export interface WorkspaceMeta {
  rootPageIds: string[];
  trash: TrashEntry[];
}
