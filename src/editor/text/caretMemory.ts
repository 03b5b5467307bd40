import type { TextBlock } from "../../model/records.ts";

interface HeldSelection {
  start: number;
  end: number;
  /** The later of two has the greater one. */
  turn: number;
}

/**
 * What was selected in a text while its record was the present one. Undo brings back that very record, and
 * with it the place where somebody stood when they changed it.
 */
const held = new WeakMap<TextBlock, HeldSelection>();
let turn = 0;

export function rememberSelection(block: TextBlock, start: number, end: number): void {
  held.set(block, { start, end, turn: turn++ });
}

/** The selection that was remembered last in any of these texts. */
export function rememberedSelection(
  blocks: readonly TextBlock[],
): { id: string; at: readonly [start: number, end: number] } | null {
  let latest: { id: string; selection: HeldSelection } | null = null;
  for (const block of blocks) {
    const selection = held.get(block);
    if (selection && selection.turn > (latest?.selection.turn ?? -1)) latest = { id: block.id, selection };
  }
  return latest && { id: latest.id, at: [latest.selection.start, latest.selection.end] };
}
