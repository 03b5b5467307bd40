import type { Block } from "../../model/records.ts";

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

  get depth(): number {
    return this.#depth;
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
