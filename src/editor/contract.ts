import type { ComponentType, ReactNode } from "react";
import type { AccountContextValue } from "../cloud/account/accountContext.ts";
import type { PageMap } from "../model/pageMap.ts";
import type { Block, BlockType, ButtonBlock } from "../model/records.ts";

/*
 * What other rooms meet of the editor: the editor of a list of blocks, the kinds and services that they
 * bring to it, and the marks by which they find blocks on the screen.
 */

/** Where an editor stands: at the top level, in a column, or among the children of a block. */
export type Nesting = "column" | "toggle";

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

export interface GalleryPick {
  addon: string;
  kind: string;
  id: string;
  label: string;
}

/** What the component of any other kind is given; it takes what it needs. */
export interface BlockKindProps<Kind extends Block = Block> {
  block: Kind;
  onChange(block: Kind): void;
  /** Changes the record as it is by then, also after the block left the screen: for late results. */
  onUpdate(change: (block: Kind) => Kind): void;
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

type BlockOf<Type extends BlockType> = Extract<Block, { type: Type }>;

type KindComponent = ComponentType<BlockKindProps<never>>;

const kindComponents = new Map<BlockType, KindComponent>();

/**
 * Says which component shows a kind of block. The editor's own kinds and, at start-up, other rooms
 * (databases, add-ons) register theirs; the slash menu offers only kinds that have one.
 */
export function registerBlockKind<Type extends BlockType>(
  type: Type,
  component: ComponentType<BlockKindProps<BlockOf<Type>>>,
): void {
  kindComponents.set(type, component as KindComponent);
}

export function blockKindComponent(type: BlockType): ComponentType<BlockKindProps> | undefined {
  return kindComponents.get(type) as ComponentType<BlockKindProps> | undefined;
}

/** Things that later rooms bring; what is missing hides its entries and keys. */
interface EditorServices {
  /** Databases can be made and edited; without them their rows are only shown. */
  databases?: boolean;
  /** Writing help answers the event "norvi:open-ai". */
  writingHelp?: boolean;
  VoiceRecorder?: ComponentType<{
    polished: boolean;
    meeting: boolean;
    onText(text: string, html?: string): void;
    onClose(): void;
  }>;
  /** Whether speech can be turned into text now. */
  canDictate?(): boolean;
  /** The words of a recording. It fails with a message for the person. */
  transcribeRecording?(account: AccountContextValue, recording: Blob): Promise<string>;
  /** The actions of a button. Its "insert" action shows what `renderTemplate` draws. */
  ButtonActionsEditor?: ComponentType<{
    block: ButtonBlock;
    pages?: PageMap;
    onChange(block: ButtonBlock): void;
    renderTemplate(): ReactNode;
  }>;
  ModuleGallery?: ComponentType<{
    /** False in a column and while the columns of a layout are being filled. */
    allowLayouts: boolean;
    initialTab: "layouts" | "modules";
    columnHint?: string;
    onPickLayout(widths: number[]): void;
    onPickModule(item: GalleryPick): void;
    onClose(): void;
  }>;
  /** The block kinds of add-ons that are on now, as entries of type "addon:<add-on>:<kind>". */
  addonEntries?(): readonly SlashEntry[];
}

export const editorServices: EditorServices = {};

/** Marks in the document that parts of the interface look for. */
export const marks = {
  shell: "block-shell",
  editor: "block-editor",
  editable: '[data-editable="true"]',
  dragRoot: "[data-drag-root]",
  addonHost: "[data-addon-host]",
} as const;

/** The frame of a block. Ids come from other devices too, so they are escaped. */
export function findBlockElement(root: ParentNode, blockId: string): HTMLElement | null {
  return root.querySelector<HTMLElement>(`.${marks.shell}[data-block-id="${CSS.escape(blockId)}"]`);
}

/** Under this clipboard type copied blocks travel as records, a JSON list, beside their text and HTML. */
export const blocksClipboardType = "application/norvi-blocks";

export interface SlashEntry {
  type: string;
  label: string;
  description: string;
  keywords: string;
  icon: ComponentType<{ size?: number }>;
}
