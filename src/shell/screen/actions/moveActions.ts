import { moveBlockToPage } from "../../../model/operations/moveBlock.ts";
import { movePage } from "../../../model/operations/movePage.ts";
import type { Screen } from "../screenContext.ts";
import { offerUndo } from "./offerUndo.ts";
import { titleOf } from "./titleOf.ts";

/*
 * Moving begins with a drag or in a dialog, so its code comes after the first screen.
 */

export function movePageTo(
  { store }: Screen,
  pageId: string,
  parentId: string | null,
  beforeId?: string,
): void {
  store.update((current) => movePage(current, pageId, parentId, beforeId));
}

export function moveBlocks(
  screen: Screen,
  blockIds: readonly string[],
  fromPageId: string,
  toPageId: string,
): void {
  const { store, pages, showToast, guardReadOnly } = screen;
  if (guardReadOnly()) return;
  // Of a link the gate would think that it follows its page.
  if (pages()[fromPageId]?.locked || pages()[toPageId]?.locked) {
    showToast("Unlock the page first", "error");
    return;
  }
  const moves = store.update((current) => {
    let workspace = current;
    const done = blockIds.flatMap((blockId) => {
      const move = moveBlockToPage(workspace, blockId, fromPageId, toPageId);
      workspace = move?.workspace ?? workspace;
      return move ?? [];
    });
    return [workspace, done] as const;
  });
  const [first, ...others] = moves ?? [];
  if (!first) return;
  if (others.length > 0) {
    offerUndo(screen, "Blocks moved");
    return;
  }
  const { moved, child } = first;
  const name = moved.type === "database" ? moved.title || "Untitled database" : child && titleOf(child);
  const message = name ? `Moved “${name}” to “${titleOf(pages()[toPageId])}”` : "Block moved";
  offerUndo(screen, message);
}
