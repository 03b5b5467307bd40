import { cloneBlock } from "../../model/blocks/cloneBlock.ts";
import { realChildren, replaceBlock, withChildren } from "../../model/blocks/nesting.ts";
import type { ColorName } from "../../model/colors.ts";
import { isMarkedText, isTextBlock } from "../../model/kinds/blockKinds.ts";
import { createBlock } from "../../model/kinds/textKinds.ts";
import { isNestingBlock } from "../../model/pageRules.ts";
import type { Block, TextBlock } from "../../model/records.ts";
import type { ListEdit } from "../blockList.ts";
import { editorKindOf } from "../kinds/editorKinds.ts";
import { joinTexts } from "./joinTexts.ts";
import { turnInto } from "./turnInto.ts";

/*
 * Every edit of a list as a pure function: the list and what to do, to the new list and where the
 * caret goes. Null means that nothing is to be done, as for a block that is no longer there.
 */

const indexOf = (blocks: readonly Block[], id: string) => blocks.findIndex((block) => block.id === id);
const caretAtEnd = (block: Block | undefined): ListEdit["focus"] =>
  block && isTextBlock(block) ? { id: block.id, at: "end" } : undefined;

export function changeBlockIn(blocks: Block[], id: string, change: (block: Block) => Block): ListEdit | null {
  const index = indexOf(blocks, id);
  const block = blocks[index];
  if (!block) return null;
  const next = change(block);
  return { blocks: next === block ? blocks : blocks.with(index, next) };
}

export function setBlockColor(
  blocks: Block[],
  id: string,
  field: "textColor" | "backgroundColor",
  color: ColorName | undefined,
): ListEdit | null {
  return changeBlockIn(blocks, id, (block) => {
    const { [field]: _old, ...rest } = block;
    return (color ? { ...rest, [field]: color } : rest) as Block;
  });
}

export function insertAfter(blocks: Block[], id: string, block: Block): ListEdit | null {
  const index = indexOf(blocks, id);
  if (index === -1) return null;
  return { blocks: blocks.toSpliced(index + 1, 0, block), focus: caretAtEnd(block) };
}

/** A blank text block gives its place; anything else is followed. */
export function replaceOrInsertBlock(blocks: Block[], id: string, block: Block): ListEdit | null {
  const index = indexOf(blocks, id);
  const old = blocks[index];
  if (!old) return null;
  const isBlank = isTextBlock(old) && old.content.trim() === "";
  return { blocks: isBlank ? replaceBlock(blocks, index, [block]) : blocks.toSpliced(index + 1, 0, block) };
}

export function removeBlock(blocks: Block[], id: string): ListEdit | null {
  const index = indexOf(blocks, id);
  if (index === -1) return null;
  if (blocks.length === 1) {
    const fresh = createBlock();
    return { blocks: [fresh], focus: caretAtEnd(fresh) };
  }
  const rest = blocks.toSpliced(index, 1);
  return { blocks: rest, focus: caretAtEnd(rest[index - 1] ?? rest[0]) };
}

export function duplicateBlock(blocks: Block[], id: string): ListEdit | null {
  const index = indexOf(blocks, id);
  const block = blocks[index];
  return block ? { blocks: blocks.toSpliced(index + 1, 0, cloneBlock(block)) } : null;
}

export function moveBlockBy(blocks: Block[], id: string, step: -1 | 1): ListEdit | null {
  const index = indexOf(blocks, id);
  const block = blocks[index];
  const neighbour = blocks[index + step];
  if (!block || !neighbour) return null;
  return { blocks: blocks.with(index, neighbour).with(index + step, block), movedId: id };
}

const isBlank = (text: string) => text.trim() === "";

/**
 * Enter: the text before the caret stays, the text after it begins a new block. Words keep their block, also when
 * a line is made above them: links, cards and what others write in them know them by it.
 */
export function splitBlock(blocks: Block[], id: string, before: string, after: string): ListEdit | null {
  const index = indexOf(blocks, id);
  const block = blocks[index];
  if (!block || !isTextBlock(block)) return null;
  const isListItem = editorKindOf(block).isContinued;
  if (isListItem && isBlank(before + after)) return turnInto(blocks, id, "paragraph", before + after);

  const fresh = createBlock(isListItem ? block.type : "paragraph", after);
  const isMadeAbove = isBlank(before) && !isBlank(after);
  const [upper, lower] = isMadeAbove ? [fresh.id, id] : [id, fresh.id];
  const parts: TextBlock[] = [
    { ...block, id: upper, content: before },
    { ...fresh, id: lower },
  ];
  return { blocks: blocks.toSpliced(index, 1, ...parts), focus: { id: lower, at: 0 } };
}

/**
 * Backspace with the caret at the very start. "first" means that nothing stands before the paragraph
 * in this list: where the list is nested, the surrounding one decides.
 */
export function backspaceAtStart(blocks: Block[], id: string): ListEdit | "first" | null {
  const index = indexOf(blocks, id);
  const block = blocks[index];
  if (!block || !isTextBlock(block)) return null;
  if (block.type !== "paragraph") {
    const plain = turnInto(blocks, id, "paragraph", block.content);
    return plain && { ...plain, focus: { id, at: 0 } };
  }
  const previous = blocks[index - 1];
  if (!previous) return "first";
  if (!isTextBlock(previous)) return block.content === "" ? removeBlock(blocks, id) : null;

  // Code is kept word for word: nothing in it may be read as a mark.
  const joined = !isMarkedText(previous)
    ? { text: previous.content + block.content, caret: previous.content.length }
    : joinTexts(previous.content, block.content);
  // An empty line above gives way to the words, which take over its kind and what is nested in it.
  const whole = isBlank(previous.content) ? { ...previous, ...block, type: previous.type } : previous;
  return {
    blocks: blocks.toSpliced(index - 1, 2, { ...whole, content: joined.text } as TextBlock),
    focus: { id: whole.id, at: joined.caret },
  };
}

/** What comes next on the screen: the first block nested in this one, or the one below it. */
export function nextOnScreen(blocks: readonly Block[], id: string): Block | undefined {
  const index = indexOf(blocks, id);
  const block = blocks[index];
  if (!block) return undefined;
  const isClosed = block.type === "toggle" && block.open === false;
  return (isClosed ? undefined : realChildren(block)[0]) ?? blocks[index + 1];
}

/**
 * Delete with the caret at the very end: the text that comes next on the screen joins this one. Null when
 * no text follows in this list, or code, whose characters would be read as marks.
 */
export function deleteAtEnd(blocks: Block[], id: string): ListEdit | null {
  const index = indexOf(blocks, id);
  const block = blocks[index];
  const next = nextOnScreen(blocks, id);
  if (!block || !next || !isTextBlock(block) || !isMarkedText(next)) return null;

  const { text, caret } = joinTexts(block.content, next.content);
  const joined: TextBlock = { ...block, content: text };
  const focus = { id, at: caret };
  const [child, ...siblings] = realChildren(block);
  // An empty line goes, and the words below it stay what they are.
  if (!child && isBlank(block.content))
    return { blocks: blocks.toSpliced(index, 1), focus: { id: next.id, at: 0 } };
  const nested = realChildren(next);
  if (next === child) {
    return { blocks: blocks.with(index, withChildren(joined, [...nested, ...siblings])), focus };
  }
  const placed =
    nested.length > 0 && isNestingBlock(block)
      ? [withChildren(joined, [...realChildren(block), ...nested])]
      : [joined, ...nested];
  return { blocks: blocks.toSpliced(index, 2, ...placed), focus };
}
