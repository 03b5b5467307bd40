import { createBlock } from "../../model/constructors.ts";
import { isNestingBlock } from "../../model/pageRules.ts";
import type { Block, TextBlock } from "../../model/records.ts";
import { isTextBlock } from "../blockKinds.ts";
import type { ListEdit } from "../blockList.ts";
import { joinTexts } from "../list/joinTexts.ts";
import { realChildren, replaceBlock, withChildren } from "../list/nesting.ts";

const endOf = (block: Block | undefined): ListEdit["focus"] =>
  block && isTextBlock(block) ? { id: block.id, at: "end" } : undefined;

/** Text before the caret takes in the first pasted text, and with it what is nested there. */
function joinFirst(target: TextBlock, before: string, first: Block): Block[] {
  if (!isTextBlock(first)) return [{ ...target, content: before }, first];
  const joined: Block = { ...target, content: joinTexts(before, first.content).text };
  const children = realChildren(first);
  if (children.length === 0) return [joined];
  if (!isNestingBlock(joined)) return [joined, ...children];
  return [withChildren(joined, [...children, ...realChildren(target)], true)];
}

/**
 * Puts pasted blocks in the place of a selection inside a text block; `before` and `after` are the
 * texts around it. Null where blocks cannot go: in code, and when nothing was pasted.
 */
export function insertPasted(
  blocks: Block[],
  id: string,
  before: string,
  after: string,
  pasted: Block[],
): ListEdit | null {
  const index = blocks.findIndex((block) => block.id === id);
  const target = blocks[index];
  const [first, ...others] = pasted;
  if (!target || !first || !isTextBlock(target) || target.type === "code") return null;

  if (target.type === "toggle" && (others.length > 0 || first.type !== "paragraph")) {
    const toggle = withChildren(target, [...pasted, ...realChildren(target)], true);
    return { blocks: blocks.with(index, toggle), focus: endOf(pasted.at(-1)) };
  }

  // Plain text leaves the target its kind; anything else takes its place under its id.
  const staysTarget = before !== "" || first.type === "paragraph";
  let head: Block[] = [{ ...first, id }];
  if (before) head = joinFirst(target, before, first);
  else if (first.type === "paragraph") head = [{ ...target, content: first.content }];

  const placed = [...head, ...others];
  const last = placed.at(-1);
  let focus: ListEdit["focus"];
  if (last && isTextBlock(last)) {
    const { text, caret } = joinTexts(last.content, after);
    placed[placed.length - 1] = { ...last, content: text };
    focus = { id: last.id, at: caret };
  } else {
    const rest = createBlock("paragraph", after);
    placed.push(rest);
    focus = { id: rest.id, at: 0 };
  }
  return {
    blocks: staysTarget ? blocks.toSpliced(index, 1, ...placed) : replaceBlock(blocks, index, placed),
    focus,
  };
}
