import type { ComponentType, DragEvent, KeyboardEvent, PointerEvent } from "react";
import type { DropPlace } from "../model/blocks/moveBlocks.ts";
import type { ColorName } from "../model/colors.ts";
import type { Block, ColumnsBlock, Workspace } from "../model/records.ts";
import type { BlockEditorProps, GalleryPick, SlashEntry } from "../seams/blockProps.ts";
import type { PasteDetails } from "./text/textBlockProps.ts";

/*
 * A list of blocks as its parts see it. The list (list/) owns the blocks and carries out every change
 * through its operations; shells (shell/) frame one block each. Extensions (selection, dragging, toolbars,
 * popovers: move/, text/toolbar/ and toolbars/) are drawn inside the editor's element after the shells;
 * they read the list, listen on its element, and carry out their work with `edit` and `set`. The shells
 * of a list lie in runs (".block-run") inside its element; those of nested lists lie deeper, in elements
 * of their own.
 */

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

export interface DropHint {
  blockId: string;
  placement: DropPlace;
}

/** Where across the page a drag took hold, and how far it may stray and still go straight up or down. */
export interface DragGrip {
  x: number;
  slack: number;
}

/** One drag for all editors of a page; the outermost one owns it. */
export interface BlockDrag {
  draggingIds: readonly string[];
  dropHint: DropHint | null;
  grip?: DragGrip;
  start(ids: readonly string[], grip: DragGrip): void;
  /** Shows where a drop would land; the same place keeps the same object. */
  hint(next: DropHint | null): void;
  end(): void;
}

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

/**
 * Everything a shell can ask of its list. An editor makes this table once and never replaces it, so
 * that a keystroke draws only the block it changed; each entry works on the newest list.
 */
export interface BlockOperations {
  handleBlockKeys(event: KeyboardEvent, block: Block): void;
  startBlockDrag(event: DragEvent, block: Block): void;
  endDrag(): void;
  addAfter(blockId: string, kind?: string): void;
  updateBlock(blockId: string, block: Block): void;
  removeBlock(blockId: string): void;
  duplicateBlock(blockId: string): void;
  moveBlock(blockId: string, step: -1 | 1): void;
  addColumnToLayout(setId: string): void;
  removeColumnFromLayout(setId: string, columnId: string): void;
  /** These two are for menus, which have fetched `menuEntries` with their own code. */
  turnIntoButtons(block: Block): KindButton[];
  colorGrids(block: Block): ColorGrid[];
  startColumnResize(event: PointerEvent, set: ColumnsBlock, index: number): void;
  updateColumn(setId: string, columnId: string, blocks: Block[]): void;
  outdentFromToggle(parentId: string, leaving: readonly Block[]): void;
  splitBlock(blockId: string, before: string, after: string): void;
  /**
   * Answers whether the paste became blocks; otherwise the surface pastes plain text itself.
   */
  pasteStructuredText(
    blockId: string,
    before: string,
    after: string,
    text: string,
    html: string,
    more?: PasteDetails,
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
  setBlockMenuFor(blockId: string | null): void;
  setFocused(
    next: FocusedEditable | null | ((current: FocusedEditable | null) => FocusedEditable | null),
  ): void;
  setGallery(next: GalleryState | null): void;
  setSlash(next: SlashState | null): void;
  onCreatePage(title: string, open: boolean): string;
  onOpenPage(pageId: string): void;
  onMoveBlockToPage(blockId: string, pageId: string): void;
  /**
   * Changes a block as it stands now, wherever it has gone since: for results that arrive late, such
   * as a stored picture or a transcript. Does nothing when the block is gone.
   */
  changeBlock(blockId: string, change: (block: Block) => Block, by?: "earlier"): void;
}

/** An edit as a pure function tells it: the new list, and where the caret goes. */
export interface ListEdit {
  blocks: Block[];
  focus?: { id: string; at: CaretWish };
  /** A block that changed its place, which is then said. */
  movedId?: string;
}

export type EditorPopover =
  | { kind: "recorder"; blockId: string; at: number; polished: boolean }
  | { kind: "emoji"; blockId: string; at: number }
  | { kind: "move"; blockId: string; title: string }
  /** The text as it stood when a link was asked for, and what of it shall be the link. */
  | { kind: "link"; blockId: string; text: string; start: number; end: number };

/** The state of one list while it is on screen; nothing of it is saved. */
export interface ListState {
  slash: SlashState | null;
  slashResults: readonly SlashEntry[];
  gallery: GalleryState | null;
  /** The block whose menu is open. */
  menuFor: string | null;
  /** In the order of the list; ids that leave the list leave the selection. */
  selectedIds: readonly string[];
  /** Its offset moves along with changes of the text. */
  popover: EditorPopover | null;
  /** Only on devices that are used by touch first. */
  focused: FocusedEditable | null;
  /** The to-do that "[]" has just made: a space typed next still belongs to those brackets. */
  typedBoxFor: string | null;
}

export interface BlockList {
  /** The newest blocks, also before they are drawn. */
  readonly blocks: Block[];
  readonly props: BlockEditorProps;
  /** The open workspace as it is now, where the list is part of one. */
  readonly workspace: Workspace | null;
  readonly state: ListState;
  readonly drag: BlockDrag;
  /** This list owns the drag: it listens for drops and touch lifts of all editors inside it. */
  readonly ownsDrag: boolean;
  readonly element: HTMLElement | null;
  readonly fx: BlockOperations;
  find(blockId: string): Block | undefined;
  /** Carries out an edit; false for null, and for a list that left the screen. */
  edit(edit: ListEdit | null): boolean;
  set(change: Partial<ListState>): void;
  /** Forgets a block that another list takes over, without telling of a change. */
  release(blockId: string): void;
}

export interface ListExtensionProps {
  list: BlockList;
  state: ListState;
  blocks: Block[];
  drag: BlockDrag;
}
