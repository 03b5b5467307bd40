import { lazyCode } from "../ui/lazyPart.tsx";

/**
 * Joins what was written in several places. Notes are shown without it, so its code comes after the first screen:
 * whoever brings in what others wrote fetches it before.
 */
export const merging = lazyCode(
  async () => {
    const [texts, words, tables, rebase, lists, pages, documents, workspaces, moves, relations, repeated] =
      await Promise.all([
        import("../model/merge/mergeText.ts"),
        import("../model/merge/mergeWords.ts"),
        import("../model/merge/mergeTable.ts"),
        import("../model/merge/rebase.ts"),
        import("../model/merge/mergeLists.ts"),
        import("../model/merge/mergePages.ts"),
        import("../model/merge/mergeDocument.ts"),
        import("../model/merge/mergeWorkspaces.ts"),
        import("../model/merge/movedAcrossPages.ts"),
        import("../model/merge/pairedRelations.ts"),
        import("../model/merge/repeatedBlocks.ts"),
      ]);
    return {
      ...texts,
      ...words,
      ...tables,
      ...rebase,
      ...lists,
      ...pages,
      ...documents,
      ...workspaces,
      ...moves,
      ...relations,
      ...repeated,
    };
  },
  { isUrgent: true, texts: "none" },
);

export function fetchedMerging() {
  if (!merging.part) throw new Error("What others wrote came before the code that joins it");
  return merging.part;
}
