import { type ComponentType, createContext } from "react";
import type { PageMap } from "../../model/pageMap.ts";
import type { Block } from "../../model/records.ts";
import type { BlockEditorProps, Nesting, SlashEntry } from "../../seams/blockProps.ts";
import type { BlockOperations, DropHint, GalleryState, SlashState } from "../blockList.ts";

/** Draws an editor inside a block; given by the editor itself, so that shells need not import it. */
export const NestedEditorContext = createContext<ComponentType<BlockEditorProps> | null>(null);

/** Answers all blocks of the page around, as they are by then. */
export const PageBlocksContext = createContext<() => readonly Block[]>(() => []);

/** Properties of a shell; each is the same for all shells but the ones it concerns. */
export interface BlockShellProps {
  block: Block;
  number?: number;
  onlyBlock: boolean;
  isDragging: boolean;
  isSelected: boolean;
  dropHint: DropHint | null;
  menuOpen: boolean;
  slash: SlashState | null;
  slashResults: readonly SlashEntry[];
  gallery: GalleryState | null;
  /** The whole list while this block's menu is open, so that the menu follows each change. */
  current: readonly Block[] | null;
  /** The headings that tables of contents in here list; the same array while they stay the same. */
  toc?: Block[];
  pages?: PageMap;
  nesting?: Nesting;
  inColumn: boolean;
  sourcePageId?: string;
  canCreatePage: boolean;
  canOpenPage: boolean;
  canMoveBlocks: boolean;
  fx: BlockOperations;
}

/** What draws the inside of a frame. */
export interface ContentProps<Kind extends Block = Block> {
  shell: BlockShellProps & { block: Kind };
}
