import type { PageMap } from "../pageMap.ts";
import type { Block } from "../records.ts";

/**
 * The address of a page within a published site; undefined for a page that is not part of it, and null for one whose
 * name readers must not learn either.
 */
export type PageAddress = (pageId: string) => string | null | undefined;

export interface MarkdownRendering {
  pages: PageMap;
  /** The place of a numbered block among its neighbours. */
  number: number;
  /** The entries of blocks inside. */
  inner(blocks: readonly Block[] | undefined): string[];
}

export interface HtmlRendering {
  pages: PageMap;
  /** Set for published pages: their style sheet lays out what other programs could not. */
  addressOf?: PageAddress;
  /** The HTML of a text with its marks, links and mentions. */
  words(text: string): string;
  /** The HTML of blocks inside. */
  inner(blocks: readonly Block[] | undefined): string;
}

/** How one kind of block reads outside of the workspace. */
export interface WrittenKind<Kind extends Block = Block> {
  /** Entries to be joined with line feeds. What nobody outside could use is left away. */
  markdown(block: Kind, rendering: MarkdownRendering): string[];
  /** Only addresses that passed `normalizeLink`, pages of the site and pictures ever become attributes. */
  html(block: Kind, rendering: HtmlRendering): string;
  /** The HTML list that neighbouring blocks share; their `html` is an item of it. */
  htmlList?: "ul" | "ol";
}
