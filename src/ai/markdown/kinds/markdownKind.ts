import type { Block } from "../../../model/records.ts";
import type { MarkdownReader } from "../markdownReader.ts";

/** The titles of the pages that the reader may know of, by their ids. */
export type PageTitles = Pick<ReadonlyMap<string, string>, "get">;

export interface PrintedLine {
  text: string;
  block: Block;
  /** Which line of its text or code it is, or which row; undefined for what only shows or frames the block. */
  part?: number;
  /** The same without the marks around it. */
  words?: string;
}

export interface Printing {
  titles: PageTitles;
  /** The lines of blocks inside the block, so many steps further in. */
  inner(blocks: readonly Block[] | undefined, steps?: number): PrintedLine[];
}

/** The blocks that begin with a line; null when the line is nothing of the kind. */
export type MarkdownRule = (line: string, reader: MarkdownReader) => Block[] | null;

/** How models and apps read one kind of block, and write it. Both are asked for of every kind. */
export interface MarkdownKind<Kind extends Block = Block> {
  print(block: Kind, printing: Printing): readonly (PrintedLine | string)[];
  /** It prints what is nested in it among its own lines. For all others that follows, further in. */
  framesChildren?: true;
  /** Null when nobody can write it: its lines are then told from texts by what stands on the page already. */
  read: MarkdownRule | null;
}

/** Lines that can be named and changed one by one. */
export const partsOf = (block: Block, texts: readonly string[], words = texts): PrintedLine[] =>
  texts.map((text, part) => ({ text, block, part, words: words[part] ?? text }));
