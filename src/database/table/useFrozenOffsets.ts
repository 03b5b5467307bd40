import { type RefObject, useEffect, useState } from "react";
import { isSameList } from "../../model/merge/mergeLists.ts";
import { useKept } from "../../ui/useKept.ts";
import type { DatabaseView } from "../views/databaseView.ts";
import { frozenOffsets } from "./tableWidths.ts";

/** The table is drawn anew only after so many pixels, while its place changes. */
const roomStep = 20;

/** Where the frozen columns of a table stay, in the frame that it scrolls in. */
export function useFrozenOffsets(
  frame: RefObject<HTMLElement | null>,
  { block, visibleColumns }: DatabaseView,
): readonly number[] {
  const [room, setRoom] = useState<number>();
  const isFrozen = block.frozenColumnId !== undefined;
  useEffect(() => {
    if (!isFrozen || !frame.current) return;
    const observer = new ResizeObserver(([entry]) => {
      if (entry) setRoom(Math.floor(entry.contentRect.width / roomStep) * roomStep);
    });
    observer.observe(frame.current);
    return () => observer.disconnect();
  }, [frame, isFrozen]);
  return useKept(frozenOffsets(visibleColumns, block.frozenColumnId, room), isSameList);
}
