import { withChildren } from "../../model/blocks/nesting.ts";
import { kindOf } from "../../model/kinds/blockKinds.ts";
import type { Block } from "../../model/records.ts";
import { markdownKindOf } from "./kinds/markdownKinds.ts";
import { lineKey, MarkdownReader } from "./markdownReader.ts";
import { readBlock } from "./parseBlockMarkdown.ts";
import { printLines } from "./printBlockMarkdown.ts";

interface Standing {
  block: Block;
  lines: readonly string[];
  /** Those above what is nested in it, where only its depth tells that. */
  head: readonly string[];
  /** The block and those inside it. */
  all: readonly Block[];
}

/**
 * Reads Markdown that comes in the place of some blocks. Where their lines stand in it again, they themselves are
 * meant, with all that Markdown cannot say; and what is further in than a list item belongs to it, as printed.
 */
export function readBack(text: string, blocks: readonly Block[]): Block[] {
  const standing = new Map<string, Standing[]>();
  for (const block of new Set(printLines(blocks).map((line) => line.block))) {
    const printed = printLines([block]);
    const lines = printed.map((line) => line.text);
    const key = lineKey(lines[0] ?? "");
    const isHead = block.children && !markdownKindOf(block).framesChildren;
    const head = isHead ? printed.filter((line) => line.block === block).map((line) => line.text) : [];
    const entry = { block, lines, head, all: printed.map((line) => line.block) };
    if (key) standing.set(key, [...(standing.get(key) ?? []), entry]);
  }
  const taken = new Set<Block>();
  const read = (line: string, reader: MarkdownReader): Block[] => {
    const same = standing
      .get(lineKey(line))
      ?.find(({ lines, all }) => !all.some((block) => taken.has(block)) && reader.takeAll(lines));
    if (same) {
      for (const block of same.all) taken.add(block);
      const { block, lines } = same;
      const nests = kindOf(block).nests && !markdownKindOf(block).framesChildren;
      const deeper = nests ? reader.readDeeper(lines.length) : [];
      return [deeper.length > 0 ? withChildren(block, [...(block.children ?? []), ...deeper]) : block];
    }
    const above = standing
      .get(lineKey(line))
      ?.find(({ block, head }) => head.length > 0 && !taken.has(block) && reader.takeAll(head));
    if (above) {
      taken.add(above.block);
      return [withChildren(above.block, reader.readDeeper(above.head.length))];
    }
    const found = readBlock(line, reader);
    const [first] = found;
    if (!first || found.length > 1 || !kindOf(first).nests || markdownKindOf(first).framesChildren)
      return found;
    const children = reader.mayNest ? reader.readDeeper() : [];
    return children.length > 0 ? [{ ...first, children }] : found;
  };
  return new MarkdownReader(text, read).readBlocks();
}
