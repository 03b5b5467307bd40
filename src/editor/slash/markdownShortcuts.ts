import { isTextBlock } from "../../model/kinds/blockKinds.ts";
import { createBlock } from "../../model/kinds/textKinds.ts";
import type { Block } from "../../model/records.ts";
import type { ListEdit } from "../blockList.ts";
import { replaceBlock } from "../list/nesting.ts";
import { createBlockFromMenu } from "../list/newBlocks.ts";

/** Typed as the whole text of a block, these make another kind of it. The first that fits counts. */
export const markdownShortcuts: readonly (readonly [pattern: RegExp, kind: Block["type"]])[] = [
  [/^#\s$/, "heading1"],
  [/^##\s$/, "heading2"],
  [/^###\s$/, "heading3"],
  [/^[-*+]\s$/, "bulleted"],
  [/^[1ai]\.\s$/, "numbered"],
  [/^\[\]$/, "todo"],
  [/^\[ ?\]\s$/, "todo"],
  [/^>\s$/, "toggle"],
  [/^"\s$/, "quote"],
  [/^"""\s$/, "callout"],
  [/^```$/, "code"],
  [/^---$/, "divider"],
];

/** The edit that a typed text asks for; null when it is just text. */
export function markdownEdit(blocks: Block[], id: string, text: string): ListEdit | null {
  if (text.length > 4) return null;
  const kind = markdownShortcuts.find(([pattern]) => pattern.test(text))?.[1];
  if (!kind) return null;
  const index = blocks.findIndex((block) => block.id === id);
  const block = blocks[index];
  if (!block || !isTextBlock(block) || block.type === "code" || block.type === kind) return null;
  const made = createBlockFromMenu(kind);
  if (kind === "divider") {
    const next = createBlock();
    return { blocks: replaceBlock(blocks, index, [made, next]), focus: { id: next.id, at: 0 } };
  }
  return { blocks: replaceBlock(blocks, index, [{ ...made, id }]), focus: { id, at: 0 } };
}
