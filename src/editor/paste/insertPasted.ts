import { realChildren, replaceBlock, withChildren } from "../../model/blocks/nesting.ts";
import { isMarkedText, isTextBlock } from "../../model/kinds/blockKinds.ts";
import { createBlock } from "../../model/kinds/textKinds.ts";
import { isNestingBlock } from "../../model/pageRules.ts";
import type { Block, TextBlock } from "../../model/records.ts";
import type { ListEdit } from "../blockList.ts";
import { joinTexts } from "../list/joinTexts.ts";

/** Text before the caret takes in the first pasted text, and with it what is nested there. */
function joinFirst(target: TextBlock, before: string, first: Block): Block[] {
  if (!isMarkedText(first)) return [{ ...target, content: before }, first];
  const joined: Block = { ...target, content: joinTexts(before, first.content).text };
  const children = realChildren(first);
  if (children.length === 0) return [joined];
  return isNestingBlock(joined) ? [withChildren(joined, children, true)] : [joined, ...children];
}

/**
 * Puts text behind the last thing on the screen, nested ones included, with the caret before it. Null when
 * that is something which takes no text.
 */
function joinLast(blocks: Block[], after: string): ListEdit | null {
  const last = blocks.at(-1);
  if (!last || !isTextBlock(last)) return null;
  const children = realChildren(last);
  const isClosed = last.type === "toggle" && last.open === false;
  if (children.length > 0 && !isClosed) {
    const inner = joinLast(children, after);
    return inner && { ...inner, blocks: blocks.with(-1, withChildren(last, inner.blocks)) };
  }
  if (after && (!isMarkedText(last) || children.length > 0)) return null;
  const { text, caret } = joinTexts(last.content, after);
  return { blocks: blocks.with(-1, { ...last, content: text }), focus: { id: last.id, at: caret } };
}

function endWith(blocks: Block[], after: string): ListEdit {
  const joined = joinLast(blocks, after);
  if (joined) return joined;
  const rest = createBlock("paragraph", after);
  return { blocks: [...blocks, rest], focus: { id: rest.id, at: 0 } };
}

/** Blocks that were moved here stand between the texts as they are: joined to one of them, the first would end. */
function insertBetween(target: TextBlock, before: string, after: string, moved: Block[]): ListEdit {
  const above = before.trim() ? [{ ...target, content: before }] : [];
  const rest = above.length > 0 ? createBlock("paragraph", after) : { ...target, content: after };
  const below = after.trim() ? [rest] : [];
  const placed = below.length > 0 ? { blocks: moved, focus: { id: rest.id, at: 0 } } : endWith(moved, "");
  return { ...placed, blocks: [...above, ...placed.blocks, ...below] };
}

/** Words behind what was pasted at the start of their line keep their block. */
function leaveBlockToWords({ blocks, focus }: ListEdit, id: string, firstId: string): ListEdit {
  const last = blocks.at(-1);
  const [first] = blocks;
  if (!first || !last || first === last || last.id !== focus?.id) return { blocks, focus };
  const renamed = blocks.with(0, { ...first, id: firstId }).with(-1, { ...last, id });
  return { blocks: renamed, focus: { ...focus, id } };
}

/**
 * Puts pasted blocks in the place of a selection inside a text block; `before` and `after` are the
 * texts around it. Null where blocks cannot go: in code, and when nothing was pasted. `areMoved` tells that
 * they were cut elsewhere, and keep their ids.
 */
export function insertPasted(
  blocks: Block[],
  id: string,
  before: string,
  after: string,
  pasted: Block[],
  areMoved = false,
): ListEdit | null {
  const index = blocks.findIndex((block) => block.id === id);
  const target = blocks[index];
  const [first, ...others] = pasted;
  if (!target || !first || !isMarkedText(target)) return null;

  const own = realChildren(target);
  if (target.type === "toggle" && (others.length > 0 || first.type !== "paragraph")) {
    const toggle = withChildren(target, [...pasted, ...own], true);
    return { blocks: blocks.with(index, toggle), focus: joinLast(pasted, "")?.focus };
  }
  if (areMoved && (before + after).trim()) {
    const between = insertBetween(target, before, after, pasted);
    return { ...between, blocks: blocks.toSpliced(index, 1, ...between.blocks) };
  }

  // Plain text leaves the target its kind; anything else takes its place under its id. What was moved, and a
  // database, is known by its own already.
  const headId = areMoved || first.type === "database" ? first.id : id;
  const staysTarget = before !== "" || first.type === "paragraph";
  const host = own.length > 0 ? (withChildren(target, []) as TextBlock) : target;
  let head: Block[] = [{ ...first, id: headId }];
  if (before) head = joinFirst(host, before, first);
  else if (first.type === "paragraph") head = [{ ...host, id: headId, content: first.content }];

  const whole = endWith([...head, ...others], after);
  const isAbove = !before.trim() && after.trim() !== "";
  const { blocks: placed, focus } = isAbove ? leaveBlockToWords(whole, id, first.id) : whole;
  if (own.length > 0 && !staysTarget) return { blocks: replaceBlock(blocks, index, placed), focus };
  const [top, ...rest] = placed;
  const kept = top && own.length > 0 ? withChildren(top, [...realChildren(top), ...own]) : top;
  return {
    blocks: [...blocks.slice(0, index), ...(kept ? [kept] : []), ...rest, ...blocks.slice(index + 1)],
    focus,
  };
}
