import type { Block } from "../../model/records.ts";
import { markdownKinds } from "./kinds/markdownKinds.ts";
import { MarkdownReader } from "./markdownReader.ts";

const rules = Object.values(markdownKinds).flatMap(({ read }) => read ?? []);

/** The blocks that begin with a line. Whatever follows in them is read, too. */
export function readBlock(line: string, reader: MarkdownReader): Block[] {
  for (const rule of rules) {
    const blocks = rule(line, reader);
    if (blocks) return blocks;
  }
  return [];
}

/**
 * New blocks for a text that a model or an app wrote. Marks within a line stay as they are written: blocks read the
 * same ones.
 */
export const parseBlockMarkdown = (text: string): Block[] => new MarkdownReader(text, readBlock).readBlocks();
