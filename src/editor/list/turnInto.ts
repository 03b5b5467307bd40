import { becomeKind } from "../../model/blocks/becomeKind.ts";
import { replaceBlock } from "../../model/blocks/nesting.ts";
import { newId } from "../../model/ids.ts";
import { isTextBlock, mayStandIn } from "../../model/kinds/blockKinds.ts";
import { createColumnsBlock } from "../../model/kinds/columnsKind.ts";
import type { Block } from "../../model/records.ts";
import type { ListEdit } from "../blockList.ts";
import { freshFileBlockIds } from "../kinds/file/freshFileBlocks.ts";
import { createBlockFromMenu } from "./newBlocks.ts";

/**
 * Gives a block another kind. `text` is what of its text stays. A kind without text does not swallow
 * it: the block keeps the text and the new one follows.
 */
export function turnInto(blocks: Block[], id: string, kind: string, text: string): ListEdit | null {
  const index = blocks.findIndex((block) => block.id === id);
  const old = blocks[index];
  if (!old) return null;
  const made = createBlockFromMenu(kind);
  const wasText = isTextBlock(old);
  if (wasText && !isTextBlock(made) && text.trim()) {
    if (kind === "voice") freshFileBlockIds.add(made.id);
    return { blocks: blocks.toSpliced(index, 1, { ...old, content: text }, made) };
  }
  if (!isTextBlock(made)) {
    if (kind === "voice") freshFileBlockIds.add(id);
    return { blocks: replaceBlock(blocks, index, [becomeKind(old, made)]) };
  }
  const content = wasText ? text : "";
  // A to-do that becomes a to-do stays ticked, code keeps its language.
  const next: Block =
    wasText && old.type === made.type ? { ...old, content } : becomeKind(old, { ...made, content });
  return {
    blocks: old.type === made.type ? blocks.with(index, next) : replaceBlock(blocks, index, [next]),
    focus: { id, at: "end" },
  };
}

/** A page takes the block's place; the link keeps the block's id and colours. */
export function turnIntoPageLink(blocks: Block[], id: string, pageId: string): ListEdit | null {
  const index = blocks.findIndex((block) => block.id === id);
  const old = blocks[index];
  if (!old) return null;
  return { blocks: replaceBlock(blocks, index, [becomeKind(old, { id, type: "page", pageId })]) };
}

/** A link to a page follows the text that is left, or takes the block's place when none is. */
export function linkSubpage(blocks: Block[], id: string, pageId: string, rest: string): ListEdit | null {
  const index = blocks.findIndex((block) => block.id === id);
  const old = blocks[index];
  if (!old || !isTextBlock(old)) return null;
  const link: Block = { id: newId("page-link"), type: "page", pageId };
  if (!rest.trim()) return { blocks: replaceBlock(blocks, index, [link]) };
  return { blocks: blocks.toSpliced(index, 1, { ...old, content: rest.trimEnd() }, link) };
}

/**
 * Puts a block into the first of some new columns. A text from the slash menu replaces the block's
 * own; a blank one leaves a new paragraph.
 */
export function wrapInColumns(blocks: Block[], id: string, count: number, text?: string): ListEdit | null {
  const index = blocks.findIndex((block) => block.id === id);
  const old = blocks[index];
  if (!old || !mayStandIn(old, ["columns"])) return null;
  if (text !== undefined && !text.trim()) {
    const set = createColumnsBlock(count);
    const first = set.columns[0]?.blocks[0];
    return {
      blocks: replaceBlock(blocks, index, [set]),
      ...(first && { focus: { id: first.id, at: 0 } }),
    };
  }
  const first: Block = isTextBlock(old) && text !== undefined ? { ...old, content: text } : old;
  return { blocks: blocks.with(index, createColumnsBlock(count, first)), focus: { id, at: 0 } };
}
