import { cloneBlocks } from "../../../model/blocks/cloneBlock.ts";
import { isTextBlock } from "../../../model/kinds/blockKinds.ts";
import { createBlock } from "../../../model/kinds/textKinds.ts";
import type { Block, TextBlock } from "../../../model/records.ts";
import type { ListEdit } from "../../blockList.ts";

/** Takes selected blocks away; the caret goes to the text that moved up, or the nearest one. */
export function deleteBlocks(blocks: Block[], ids: readonly string[]): ListEdit | null {
  const gone = new Set(ids);
  const first = blocks.findIndex((block) => gone.has(block.id));
  if (first === -1) return null;
  const rest = blocks.filter((block) => !gone.has(block.id));
  if (rest.length === 0) {
    const fresh = createBlock();
    return { blocks: [fresh], focus: { id: fresh.id, at: 0 } };
  }
  const place = Math.min(first, rest.length - 1);
  const next = rest.slice(0, place + 1).findLast(isTextBlock) ?? rest.slice(place + 1).find(isTextBlock);
  return { blocks: rest, ...(next && { focus: { id: next.id, at: 0 } }) };
}

/** Puts copies of selected blocks behind the last of them. */
export function duplicateBlocks(
  blocks: Block[],
  ids: readonly string[],
): { blocks: Block[]; copyIds: string[] } | null {
  const wanted = new Set(ids);
  const last = blocks.findLastIndex((block) => wanted.has(block.id));
  if (last === -1) return null;
  const copies = cloneBlocks(blocks.filter((block) => wanted.has(block.id)));
  return { blocks: blocks.toSpliced(last + 1, 0, ...copies), copyIds: copies.map((copy) => copy.id) };
}

/** Lets selected blocks change places with the block above or below them; they stay in their order. */
export function moveTogether(blocks: Block[], ids: readonly string[], step: -1 | 1): ListEdit | null {
  const wanted = new Set(ids);
  const isSelected = (block: Block) => wanted.has(block.id);
  const rest = blocks.filter((block) => !isSelected(block));
  const edge = step === -1 ? blocks.findIndex(isSelected) : blocks.findLastIndex(isSelected);
  // How many of the others stay before them.
  const before = blocks.slice(0, Math.max(edge, 0)).filter((block) => !isSelected(block)).length + step;
  if (edge === -1 || before < 0 || before > rest.length) return null;
  return {
    blocks: rest.toSpliced(before, 0, ...blocks.filter(isSelected)),
    movedId: blocks.find(isSelected)?.id,
  };
}

/** Puts a block in the place of the selected ones, with the caret at its end. */
export function replaceBlocks(blocks: Block[], ids: readonly string[], block: TextBlock): ListEdit | null {
  const gone = new Set(ids);
  const first = blocks.findIndex(({ id }) => gone.has(id));
  if (first === -1) return null;
  const rest = blocks.filter(({ id }) => !gone.has(id));
  return { blocks: rest.toSpliced(first, 0, block), focus: { id: block.id, at: "end" } };
}
