import type { Block } from "../../model/records.ts";
import type { PageTitles, PrintedLine, Printing } from "./kinds/markdownKind.ts";
import { markdownKindOf } from "./kinds/markdownKinds.ts";

const step = "  ";

/** The lines that `printBlockMarkdown` gives, each with the block that it shows. */
export function printLines(
  blocks: readonly Block[] | undefined,
  titles: PageTitles = new Map(),
  indent = "",
): PrintedLine[] {
  if (!Array.isArray(blocks)) return [];
  const inner: Printing["inner"] = (list, steps = 1) => printLines(list, titles, step.repeat(steps));
  const linesOf = (block: Block): PrintedLine[] => {
    if (typeof block !== "object" || block === null) return [];
    const kind = markdownKindOf(block);
    const own = kind
      .print(block, { titles, inner })
      .flatMap((line) =>
        typeof line === "string" ? line.split("\n").map((text): PrintedLine => ({ text, block })) : line,
      );
    return kind.framesChildren ? own : own.concat(inner(block.children));
  };
  return blocks.flatMap(linesOf).map((line) => ({ ...line, text: line.text && indent + line.text }));
}

/** Blocks as lines for a model or an app to read, and mostly to write back. */
export const printBlockMarkdown = (
  blocks: readonly Block[] | undefined,
  titles: PageTitles,
  indent = "",
): string[] => printLines(blocks, titles, indent).map(({ text }) => text);
