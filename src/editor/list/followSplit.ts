import { isTextBlock } from "../../model/kinds/blockKinds.ts";
import { carryOffset } from "../../model/merge/carryOffset.ts";
import { diffRegion } from "../../model/merge/diffRegion.ts";
import type { Block } from "../../model/records.ts";
import { marks } from "../../seams/blockMarks.ts";
import type { ListEdit } from "../blockList.ts";
import { rememberedSelection } from "../text/caretMemory.ts";

/**
 * Somebody else pressed Enter in the line with the caret: the caret goes with its words when these stand in
 * the new line. Null when it stays.
 */
export function followSplit(before: readonly Block[], after: readonly Block[]): ListEdit["focus"] | null {
  const id = document.activeElement?.closest<HTMLElement>(`.${marks.shell}`)?.dataset.blockId;
  const old = before.find((block) => block.id === id);
  const index = after.findIndex((block) => block.id === id);
  const [now, next] = [after[index], after[index + 1]];
  if (!old || !now || !next || old === now || before.some((block) => block.id === next.id)) return null;
  if (!isTextBlock(old) || !isTextBlock(now) || !isTextBlock(next)) return null;

  const caret = rememberedSelection([old])?.at[1] ?? 0;
  const { start, end, text } = diffRegion(old.content, now.content);
  const cut = old.content.slice(start, end);
  const isSplit = text === "" && cut.trim() !== "" && next.content.includes(cut.trim());
  return isSplit && caret > start ? { id: next.id, at: carryOffset(cut, next.content, caret - start) } : null;
}
