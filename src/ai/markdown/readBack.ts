import { withChildren } from "../../model/blocks/nesting.ts";
import { kindOf } from "../../model/kinds/blockKinds.ts";
import type { Block } from "../../model/records.ts";
import type { PrintedLine } from "./kinds/markdownKind.ts";
import { markdownKindOf } from "./kinds/markdownKinds.ts";
import { lineKey, MarkdownReader } from "./markdownReader.ts";
import { readBlock } from "./parseBlockMarkdown.ts";
import { printLines } from "./printBlockMarkdown.ts";

interface Standing {
  block: Block;
  /** All that it prints, or its own lines alone. */
  printed: readonly PrintedLine[];
  /** What of it is nested in these. */
  children: readonly Block[];
}

/** Whether only their depth tells which lines belong to a block. */
const nestsByDepth = (block: Block) =>
  (kindOf(block).nests || block.children !== undefined) && !markdownKindOf(block).framesChildren;

/**
 * Reads Markdown that comes in the place of some blocks. Where their lines stand in it again, they themselves are
 * meant, with all that Markdown cannot say; and what is further in than a list item belongs to it, as printed.
 */
export function readBack(text: string, blocks: readonly Block[]): Block[] {
  const all = [...new Set(printLines(blocks).map((line) => line.block))].map((block) => ({
    block,
    printed: printLines([block]),
    children: block.children ?? [],
  }));
  const heads = all
    .filter(({ block, children }) => children.length > 0 && nestsByDepth(block))
    .map(({ block, printed }) => ({
      block,
      printed: printed.filter((line) => line.block === block),
      children: [],
    }));
  const standing = new Map<string, Standing[]>();
  for (const one of [...all, ...heads]) {
    const key = lineKey(one.printed[0]?.text ?? "");
    if (key) standing.set(key, [...(standing.get(key) ?? []), one]);
  }
  const taken = new Set<Block>();
  const read = (line: string, reader: MarkdownReader): Block[] => {
    const same = standing
      .get(lineKey(line))
      ?.find(
        ({ printed }) =>
          !printed.some(({ block }) => taken.has(block)) && reader.takeAll(printed.map((one) => one.text)),
      );
    if (same) {
      const { block, printed, children } = same;
      for (const one of printed) taken.add(one.block);
      const deeper = nestsByDepth(block) ? reader.readDeeper(printed.length) : [];
      const isWhole = children.length === (block.children ?? []).length;
      return [isWhole && deeper.length === 0 ? block : withChildren(block, [...children, ...deeper])];
    }
    const found = readBlock(line, reader);
    const [first] = found;
    if (!first || found.length > 1 || !nestsByDepth(first)) return found;
    const children = reader.mayNest ? reader.readDeeper() : [];
    return children.length > 0 ? [{ ...first, children }] : found;
  };
  return new MarkdownReader(text, read).readBlocks();
}
