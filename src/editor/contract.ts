import {
  type ComponentType,
  createContext,
  type KeyboardEvent,
  type PointerEvent,
  type ReactNode,
} from "react";
import type { AccountContextValue } from "../cloud/account/accountContext.ts";
import type { DropPlace } from "../model/blocks/moveBlocks.ts";
import type { ColorName } from "../model/colors.ts";
import type { PageMap } from "../model/pageMap.ts";
import type {
  Block,
  BlockType,
  ButtonBlock,
  ColumnsBlock,
  TextBlock,
  TextBlockType,
} from "../model/records.ts";

/**
 * What the parts of the block editor say to each other. The list (list/) owns the blocks and carries
 * out every change through its operations; shells (shell/) frame one block each; the text surface
 * (text/), the other kinds (kinds/), moving (move/) and the toolbars (toolbars/) receive what they
 * need from here and import none of each other's components.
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
  onOutdent?(block: Block): void;
  /** The column lost its last block. */
  onEmptied?(): void;
}

export interface SlashState {
  blockId: string;
  /** What was typed after the "/". */
  query: string;
  index: number;
  /** Offset of the "/" in the content. */
  at: number;
}

export interface GalleryState {
  blockId: string;
  tab: "layouts" | "modules";
  /** The columns of a layout just inserted are being filled. */
  fill?: { column: number; total: number };
  /** Put back when the gallery closes without a pick. */
  restore?: string;
}

export interface GalleryPick {
  addon: string;
  kind: string;
  id: string;
  label: string;
}

export interface DropHint {
  blockId: string;
  placement: DropPlace;
}

/** One drag for all editors of a page; the outermost one owns it. */
export interface BlockDrag {
  draggingIds: readonly string[];
  dropHint: DropHint | null;
  start(ids: readonly string[]): void;
  /** Shows where a drop would land; the same place keeps the same object. */
  hint(next: DropHint | null): void;
  end(): void;
}
export const BlockDragContext = createContext<BlockDrag | null>(null);

/** A place in an editable surface: one offset, or a start and an end, in the stored text. */
export type CaretWish = number | readonly [start: number, end: number] | "end";

export interface FocusedEditable {
  id: string;
  element: HTMLElement;
}

export interface KindButton {
  type: string;
  label: string;
  icon: ComponentType<{ size?: number }>;
  run(): void;
}

export interface ColorGrid {
  label: "Text color" | "Background color";
  field: "textColor" | "backgroundColor";
  current?: ColorName;
  choose(color: ColorName | undefined): void;
}

type Updated<Value> = Value | null | ((current: Value | null) => Value | null);

/**
 * Everything a shell can ask of its list. An editor makes this table once and never replaces it, so
 * that a keystroke draws only the block it changed; each entry works on the newest list.
 */
export interface BlockOperations {
  handleBlockKeys(event: KeyboardEvent, block: Block): void;
  startBlockDrag(event: React.DragEvent, block: Block): void;
  endDrag(): void;
  addAfter(blockId: string, kind?: string): void;
  updateBlock(blockId: string, block: Block): void;
  removeBlock(blockId: string): void;
  duplicateBlock(blockId: string): void;
  addColumnToLayout(setId: string): void;
  removeColumnFromLayout(setId: string, columnId: string): void;
  turnIntoButtons(block: Block): KindButton[];
  colorGrids(block: Block): ColorGrid[];
  startColumnResize(event: PointerEvent, set: ColumnsBlock, index: number): void;
  updateColumn(setId: string, columnId: string, blocks: Block[]): void;
  outdentFromToggle(parentId: string, child: Block): void;
  splitBlock(blockId: string, before: string, after: string): void;
  /**
   * Answers whether the paste became blocks; otherwise the surface pastes plain text itself.
   * `records` is what the clipboard holds under `blocksClipboardType`.
   */
  pasteStructuredText(
    blockId: string,
    before: string,
    after: string,
    text: string,
    html: string,
    records?: string,
  ): boolean;
  backspaceAtStart(blockId: string): void;
  deleteAtEnd(blockId: string): void;
  moveFocus(blockId: string, direction: -1 | 1): boolean;
  moveSlashSelection(step: -1 | 1): void;
  commitSlashSelection(): void;
  applyMarkdown(blockId: string, text: string): boolean;
  handleSlashInput(blockId: string, text: string): void;
  changeType(blockId: string, kind: string, fromMenu?: boolean): void;
  closeGallery(): void;
  placeLayout(blockId: string, widths: number[]): void;
  placeModule(blockId: string, item: GalleryPick): void;
  createSubpageFrom(blockId: string, title: string, rest: string): void;
  clearSelection(): void;
  pressButton(block: Extract<Block, { type: "button" }>): void;
  setBlockMenuFor(next: Updated<string>): void;
  setFocused(next: Updated<FocusedEditable>): void;
  setGallery(next: GalleryState | null): void;
  setSlash(next: Updated<SlashState>): void;
  onCreatePage(title: string, open: boolean): string;
  onOpenPage(pageId: string): void;
  onMoveBlockToPage(blockId: string, pageId: string): void;
  /**
   * Changes a block as it stands now, wherever it has gone since: for results that arrive late, such
   * as a stored picture or a transcript. Does nothing when the block is gone.
   */
  changeBlock(blockId: string, change: (block: Block) => Block): void;
}

/** What the surface of a text block is given. */
export interface TextBlockProps {
  block: TextBlock;
  /** Position of a numbered block in its run. */
  number?: number;
  /** The nested editor of its children. */
  toggleChildren?: ReactNode;
  /** The block is the only one of its editor. */
  showParagraphPlaceholder?: boolean;
  slashOpen?: boolean;
  onChange(block: TextBlock): void;
  /** Markdown shortcuts, slash queries; true when the input was used up. */
  onInputContent(text: string): boolean;
  onEnter(before: string, after: string): void;
  onPaste(before: string, after: string, text: string, html: string, records?: string): boolean;
  onBackspaceAtStart(): void;
  onDeleteAtEnd(): void;
  onArrowOut(direction: -1 | 1): boolean;
  onSlashMove(step: -1 | 1): void;
  onSlashCommit(): void;
  onSlashClose(): void;
  pages?: PageMap;
  onOpenPage?(pageId: string): void;
  onCreateSubpage?(title: string, rest: string): void;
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
export interface EditorServices {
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

export const nonTextBlockKinds: readonly BlockType[] = [
  "addon",
  "divider",
  "database",
  "view",
  "image",
  "page",
  "embed",
  "columns",
  "table",
  "toc",
  "file",
  "equation",
  "breadcrumb",
  "button",
];

export function isTextBlock(block: Block): block is TextBlock {
  return !nonTextBlockKinds.includes(block.type);
}

export function isTextKind(kind: string): kind is TextBlockType {
  return [
    "paragraph",
    "heading1",
    "heading2",
    "heading3",
    "quote",
    "bulleted",
    "numbered",
    "todo",
    "toggle",
    "callout",
    "code",
  ].includes(kind);
}

/** Kinds whose Enter makes another item of the same kind. */
export const listContinuationKinds: readonly BlockType[] = ["todo", "bulleted", "numbered"];
/** Kinds that are dragged by their whole frame. */
export const dragWholeKinds: readonly BlockType[] = ["page", "divider", "file", "toc", "breadcrumb"];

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

/** File blocks made by "Voice note": they begin to record when they are first shown. */
export const freshFileBlockIds = new Set<string>();

/** Draws an editor inside a block; given by the editor itself, so that shells need not import it. */
export const NestedEditorContext = createContext<ComponentType<BlockEditorProps> | null>(null);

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

export interface SlashEntry {
  type: string;
  label: string;
  description: string;
  keywords: string;
  icon: ComponentType<{ size?: number }>;
}
