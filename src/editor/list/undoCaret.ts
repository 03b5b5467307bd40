import type { Block } from "../../model/records.ts";
import { marks } from "../../seams/blockMarks.ts";
import type { TravelResult } from "../../store/workspace/undoHistory.ts";
import type { ListEdit } from "../blockList.ts";
import { selectionIn } from "../text/caret.ts";
import { rememberedSelection } from "../text/caretMemory.ts";
import { focusBlockNow } from "../text/focusBlock.ts";
import { changedPlace, differingTexts } from "./changedPlace.ts";

/** Where somebody stood when they changed the state that is back now, or else where the two differ. */
function placeOfChange(before: readonly Block[], after: readonly Block[]): ListEdit["focus"] | null {
  const changed = changedPlace(before, after);
  return changed && (rememberedSelection(differingTexts(before, after)) ?? changed);
}

/**
 * Takes a step of undo or redo, and puts the caret where the page changed by it. A person who writes
 * elsewhere, in the title or a cell, keeps their place. `readBlocks` tells the blocks of the page.
 */
export function travelWithCaret(
  readBlocks: () => readonly Block[],
  travel: () => TravelResult,
): TravelResult {
  const { activeElement } = document;
  const isInPage = activeElement === document.body || activeElement?.closest(`.${marks.editor}`);
  const editable = activeElement?.closest<HTMLElement>(marks.editable);
  const id = editable?.closest<HTMLElement>(`.${marks.shell}`)?.dataset.blockId;
  const held = editable && id ? { id, at: selectionIn(editable).start } : null;
  const before = readBlocks();
  const result = travel();
  if (result !== true) return result;

  const after = readBlocks();
  const place = before === after ? null : (placeOfChange(before, after) ?? held);
  const isCell = activeElement?.matches("input, textarea") && !editable;
  if (place && isInPage) {
    const show = () => focusBlockNow(place.id, place.at);
    // The page is drawn at the end of this task; a block or cell that is gone by then has lost the caret.
    if (!isCell) queueMicrotask(show);
    setTimeout(() => {
      if (document.activeElement === document.body) show();
    });
  }
  return true;
}
