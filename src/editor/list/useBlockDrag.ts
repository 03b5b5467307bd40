/*
 * Keeps which blocks are dragged and where they would land, and decides whose drag an editor uses.
 * A nested editor under a provider gets the outer drag, so blocks can move between the lists;
 * without nesting or a provider it owns one.
 */
import { createContext, use, useState } from "react";
import type { Nesting } from "../../seams/blockProps.ts";
import type { BlockDrag, DropHint } from "../blockList.ts";

export const BlockDragContext = createContext<BlockDrag | null>(null);

const noDrag: Pick<BlockDrag, "draggingIds" | "dropHint" | "grip"> = { draggingIds: [], dropHint: null };

const isSameHint = (a: DropHint | null, b: DropHint | null) =>
  a === b || (a !== null && a.blockId === b?.blockId && a.placement === b.placement);

/** The drag that an editor takes part in: that of the editor around it, or one of its own. */
export function useBlockDrag(nesting: Nesting | undefined): { drag: BlockDrag; ownsDrag: boolean } {
  const outer = use(BlockDragContext);
  const [current, setCurrent] = useState(noDrag);
  const own: BlockDrag = {
    ...current,
    start: (draggingIds, grip) => setCurrent({ draggingIds, dropHint: null, grip }),
    // An equal hint gives back the same state object, so React has nothing to draw when the
    // pointer moves within one place.
    hint: (dropHint) =>
      setCurrent((before) => (isSameHint(before.dropHint, dropHint) ? before : { ...before, dropHint })),
    end: () => setCurrent(noDrag),
  };
  return nesting && outer ? { drag: outer, ownsDrag: false } : { drag: own, ownsDrag: true };
}
