import type { Block } from "../model/records.ts";
import type {
  BlockDrag,
  BlockEditorProps,
  BlockOperations,
  CaretWish,
  FocusedEditable,
  GalleryState,
  SlashEntry,
  SlashState,
} from "./contract.ts";

/*
 * How a list of blocks and what lies over it meet. The list (list/) keeps its newest blocks and the
 * state below. A layer (selection, dragging, toolbars, popovers: move/ and toolbars/) is drawn inside
 * the editor's element after the shells; it reads the list, listens on its element, and carries out
 * its work with `edit` and `set`. The shells of a list lie in runs (".block-run") inside its element;
 * those of nested lists lie deeper, in elements of their own.
 */

/** An edit as a pure function tells it: the new list, and where the caret goes. */
export interface ListEdit {
  blocks: Block[];
  focus?: { id: string; at: CaretWish };
}

export type EditorPopover =
  | { kind: "recorder"; blockId: string; at: number; polished: boolean; meeting: boolean }
  | { kind: "emoji"; blockId: string; at: number }
  | { kind: "move"; blockId: string; title: string };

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

export interface ListLayerProps {
  list: BlockList;
  state: ListState;
  blocks: Block[];
  drag: BlockDrag;
}
