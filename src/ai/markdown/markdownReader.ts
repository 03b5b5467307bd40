import type { Block } from "../../model/records.ts";

const indentOf = (line = "") => line.search(/\S|$/);

/** A line without what changes while its block stays the same: the title of a page. */
export const lineKey = (line: string): string =>
  line.trimEnd().replace(/\[Subpage: .*\] (\(id [\w-]+\))$/, "$1");

/** Whether lines say the same, at whatever depth they stand as a whole. */
export function isSameText(a: readonly string[], b: readonly string[]): boolean {
  const [deepA, deepB] = [indentOf(a[0]), indentOf(b[0])];
  const bare = (line: string, deep: number) => lineKey(line.slice(Math.min(deep, indentOf(line))));
  return a.length === b.length && a.every((line, at) => bare(line, deepA) === bare(b[at] ?? "", deepB));
}

/** Nobody nests this deep, and whoever walks through the blocks later would run out of stack. */
const deepest = 40;

/** The lines of a text and how far they were read, shared by all that read in it. */
export class MarkdownReader {
  readonly #lines: readonly string[];
  readonly #readBlock: (line: string, reader: MarkdownReader) => Block[];
  /** Behind this line no columns end any more. */
  readonly #lastColumnsEnd: number;
  #at = 0;
  #depth: number;

  constructor(text: string, readBlock: (line: string, reader: MarkdownReader) => Block[], depth = 0) {
    this.#lines = text.replace(/\r\n?/g, "\n").split("\n");
    this.#readBlock = readBlock;
    this.#lastColumnsEnd = this.#lines.findLastIndex((line) => line.trim() === "</columns>");
    this.#depth = depth;
  }

  /** Whether a tag may open a body here. */
  get mayNest(): boolean {
    return this.#depth < deepest;
  }
  get hasColumnsEnd(): boolean {
    return this.#lastColumnsEnd >= this.#at;
  }

  /** The next line, without reading it; undefined at the end. */
  peek(): string | undefined {
    return this.#lines[this.#at]?.trim();
  }

  /** The next line as it was written. */
  takeRaw(): string | undefined {
    return this.#lines[this.#at++];
  }

  take(): string | undefined {
    return this.takeRaw()?.trim();
  }

  /** Whether the line read last and those behind it are all of these, at whatever depth; then they are read, too. */
  takeAll(lines: readonly string[]): boolean {
    const start = this.#at - 1;
    if (!isSameText(this.#lines.slice(start, start + lines.length), lines)) return false;
    this.#at = start + lines.length;
    return true;
  }

  /** The blocks on lines that stand further in than the first of those read last. */
  readDeeper(count = 1): Block[] {
    const indent = indentOf(this.#lines[this.#at - count]);
    const blocks: Block[] = [];
    this.#depth += 1;
    while (this.peek() && indentOf(this.#lines[this.#at]) > indent)
      blocks.push(...this.#readBlock(this.take() ?? "", this));
    this.#depth -= 1;
    return blocks;
  }

  /** The blocks of a text that stands within a line. */
  readText(text: string): Block[] {
    return new MarkdownReader(text, this.#readBlock, this.#depth).readBlocks();
  }

  /** All blocks up to a line that is the end tag, which is read too; without one, up to the end of the text. */
  readBlocks(endTag?: string): Block[] {
    const blocks: Block[] = [];
    this.#depth += 1;
    for (let line = this.take(); line !== undefined && line !== endTag; line = this.take()) {
      if (line) for (const block of this.#readBlock(line, this)) blocks.push(block);
    }
    this.#depth -= 1;
    return blocks;
  }
}
