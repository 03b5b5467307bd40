import type { ComponentType, ReactNode } from "react";
import type { PageMap } from "../model/pageMap.ts";
import type { Block } from "../model/records.ts";

/** Where an editor stands: at the top level, in a column, or among the children of a block. */
export type Nesting = "column" | "toggle";

/** What the editor of a list of blocks is given. */
export interface BlockEditorProps {
  blocks: Block[];
  /** Receives the whole new list after each edit. */
  onChange(blocks: Block[]): void;
  pages?: PageMap;
  /** Makes a page under the page on screen and answers its id. */
  onCreatePage?(title: string, open: boolean): string;
  onOpenPage?(pageId: string): void;
  onMoveBlockToPage?(blockId: string, pageId: string): void;
  /** The page that the list belongs to. */
  sourcePageId?: string;
  nesting?: Nesting;
  /** Somewhere above stands a column: no column set or database may be made here. */
  inColumn?: boolean;
  /** The list that tables of contents in here read. */
  tocSource?: Block[];
  /** Takes a child out into the parent's list. */
  onOutdent?(blocks: readonly Block[]): void;
  /** The column lost its last block. */
  onEmptied?(): void;
}

/** What the component of a kind of block is given, unless it is a text; it takes what it needs. */
export interface BlockKindProps<Kind extends Block = Block> {
  block: Kind;
  onChange(block: Kind): void;
  /**
   * Changes the record as it is by then, also after the block left the screen: for late results. An upload or a draft
   * says that it was begun "earlier": then it also ends on a page that was locked meanwhile.
   */
  onUpdate(change: (block: Kind) => Kind, by?: "earlier"): void;
  onRemove(): void;
  /** The page that the block stands on. */
  pageId?: string;
  pages?: PageMap;
  onOpenPage?(pageId: string): void;
  /** The blocks that a table of contents reads. */
  toc?: readonly Block[];
  /** Runs a template button. */
  onPress?(): void;
  /** Draws an editor of nested blocks, for kinds that hold some of their own. */
  renderEditor?(props: BlockEditorProps): ReactNode;
}

/** An entry of the slash menu. */
export interface SlashEntry {
  type: string;
  label: string;
  description: string;
  keywords: string;
  icon: ComponentType<{ size?: number }>;
}

/** What a person chose in the gallery of modules. */
export interface GalleryPick {
  addon: string;
  kind: string;
  id: string;
  label: string;
}
