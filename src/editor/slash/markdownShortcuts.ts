/*
 * Turns a short typed marker into a list edit, which pairs the new blocks with the place for the
 * caret. It only computes the edit; applying it is left to the caller.
 */
import { replaceBlock } from "../../model/blocks/nesting.ts";
import { isMarkedText, isTextBlock } from "../../model/kinds/blockKinds.ts";
import { createBlock } from "../../model/kinds/textKinds.ts";
import type { Block } from "../../model/records.ts";
import type { ListEdit } from "../blockList.ts";
import { editorKindOf, findKinds } from "../kinds/editorKinds.ts";
import { createBlockFromMenu } from "../list/newBlocks.ts";

const typedKinds = findKinds((kind) => kind.typed !== null);

/** The edit that a typed text asks for, such as "# " for a heading; null when it is just text. */
export function markdownEdit(blocks: Block[], id: string, text: string): ListEdit | null {
  // Rules out longer text before trying any pattern, so a marker can have four characters at most.
  if (text.length > 4) return null;
  const type = typedKinds.find((kind) => editorKindOf({ type: kind }).typed?.test(text));
  if (!type) return null;
  const index = blocks.findIndex((block) => block.id === id);
  const block = blocks[index];
  // A marker for the kind that the block already has stays ordinary text.
  if (!block || !isMarkedText(block) || block.type === type) return null;
  const made = createBlockFromMenu(type);
  // A text block takes over the old id, so the caret can stay in the same block.
  if (isTextBlock(made)) {
    return { blocks: replaceBlock(blocks, index, [{ ...made, id }]), focus: { id, at: 0 } };
  }
  // Other kinds are followed by a fresh text block, which gives the caret somewhere to go.
  const next = createBlock();
  return { blocks: replaceBlock(blocks, index, [made, next]), focus: { id: next.id, at: 0 } };
}
