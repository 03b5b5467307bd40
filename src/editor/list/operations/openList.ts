import { isTextBlock } from "../../../model/kinds/blockKinds.ts";
import { carryOffset } from "../../../model/merge/carryOffset.ts";
import { isSameList } from "../../../model/merge/mergeLists.ts";
import { changeBlock } from "../../../model/operations/changeBlock.ts";
import type { Block, Workspace } from "../../../model/records.ts";
import type { BlockEditorProps } from "../../../seams/blockProps.ts";
import { type ButtonPress, slots } from "../../../seams/slots.ts";
import type { WorkspaceStore } from "../../../store/workspace/workspaceStore.ts";
import { announce } from "../../../ui/announce.ts";
import type {
  BlockDrag,
  BlockList,
  BlockOperations,
  EditorPopover,
  ListEdit,
  ListState,
} from "../../blockList.ts";
import { focusBlock } from "../../text/focusBlock.ts";
import { followSplit } from "../followSplit.ts";
import { createOperations } from "./operations.ts";

export const noIds: readonly string[] = [];
export const noResults: ListState["slashResults"] = [];

const closedState: ListState = {
  slash: null,
  slashResults: noResults,
  gallery: null,
  menuFor: null,
  selectedIds: noIds,
  popover: null,
  focused: null,
  typedBoxFor: null,
};

/** What surrounds a list: the properties of its editor and what the contexts around it offer. */
interface ListSurroundings {
  props: BlockEditorProps;
  drag: BlockDrag;
  ownsDrag: boolean;
  place?: ButtonPress["place"];
  databases?: ButtonPress["databases"];
  store?: WorkspaceStore | null;
}

/**
 * One list of blocks while its editor is on the screen. Edits work on the newest blocks, which may be
 * ahead of what is drawn: two edits in one turn both count.
 */
export class OpenList implements BlockList {
  blocks: Block[];
  state = closedState;
  element: HTMLElement | null = null;
  readonly fx: BlockOperations;
  #around: ListSurroundings;
  #drawn: Block[];
  #isOnScreen = false;
  readonly #focus: typeof focusBlock;
  readonly #listeners = new Set<() => void>();

  constructor(around: ListSurroundings, focus = focusBlock) {
    this.#around = around;
    this.#focus = focus;
    this.blocks = this.#drawn = around.props.blocks;
    this.fx = createOperations(this);
  }

  get props(): BlockEditorProps {
    return this.#around.props;
  }
  get workspace(): Workspace | null {
    return this.#around.store?.workspace ?? null;
  }
  get drag(): BlockDrag {
    return this.#around.drag;
  }
  get ownsDrag(): boolean {
    return this.#around.ownsDrag;
  }

  /** Takes over what has been drawn. */
  drawn(around: ListSurroundings): void {
    this.#around = around;
    if (around.props.blocks === this.#drawn) return;
    this.#drawn = around.props.blocks;
    const place = this.blocks === this.#drawn ? null : followSplit(this.blocks, this.#drawn);
    this.#adopt(this.#drawn);
    if (place) this.#focus(place.id, place.at, this.isDrawn);
  }

  /** From now on edits count; the answer ends that. */
  readonly open = (): (() => void) => {
    this.#isOnScreen = true;
    return () => {
      this.#isOnScreen = false;
    };
  };
  /** Whether the newest blocks are on the screen, as far as this list still is. */
  readonly isDrawn = (): boolean => !this.#isOnScreen || this.blocks === this.#drawn;
  readonly attach = (element: HTMLElement | null): void => {
    this.element = element;
  };
  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };
  readonly current = (): ListState => this.state;

  find(blockId: string): Block | undefined {
    return this.blocks.find((block) => block.id === blockId);
  }

  edit(edit: ListEdit | null): boolean {
    if (!edit || !this.#isOnScreen) return false;
    if (edit.blocks !== this.blocks) {
      this.#adopt(edit.blocks);
      this.props.onChange(edit.blocks);
    }
    if (edit.focus) this.#focus(edit.focus.id, edit.focus.at, this.isDrawn);
    const place = edit.movedId ? edit.blocks.findIndex(({ id }) => id === edit.movedId) + 1 : 0;
    if (place > 0) announce(`Moved to place ${place} of ${edit.blocks.length}`);
    return true;
  }

  release(blockId: string): void {
    this.blocks = this.blocks.filter((block) => block.id !== blockId);
  }

  set(change: Partial<ListState>): void {
    const names = Object.keys(change) as (keyof ListState)[];
    if (names.every((name) => this.state[name] === change[name])) return;
    this.state = { ...this.state, ...change };
    for (const listener of this.#listeners) listener();
  }

  /**
   * Changes a block of this list, or wherever it stands when it has left it or the list its screen. What was begun
   * earlier also reaches a page that was locked meanwhile, whose editor takes nothing any more.
   */
  changeLate(blockId: string, change: (block: Block) => Block, by?: "earlier"): void {
    const isHeld = by === "earlier" && this.element?.closest(".page-locked") != null;
    const isHere = this.#isOnScreen && !isHeld;
    const index = isHere ? this.blocks.findIndex((block) => block.id === blockId) : -1;
    const block = this.blocks[index];
    const next = block && change(block);
    // An unchanged list would still be a step of undo.
    if (next) this.edit(next === block ? null : { blocks: this.blocks.with(index, next) });
    else {
      const late = { history: "edit", by: "earlier" } as const;
      this.#around.store?.update((now) => changeBlock(now, blockId, change), late);
    }
  }

  press(press: Pick<ButtonPress, "button" | "insertTemplate">): void {
    const { place = null, databases = null, props } = this.#around;
    const { pages, onCreatePage, onOpenPage } = props;
    const actions = slots.buttonActions.value;
    if (actions) actions.run({ ...press, place, databases, pages, onCreatePage, onOpenPage });
    else press.insertTemplate(new Map());
  }

  #adopt(blocks: Block[]): void {
    const before = this.blocks;
    this.blocks = blocks;
    const { selectedIds, popover } = this.state;
    if (selectedIds.length > 0) {
      const selected = new Set(selectedIds);
      const kept = blocks.filter((block) => selected.has(block.id)).map((block) => block.id);
      if (!isSameList(kept, selectedIds)) this.set({ selectedIds: kept.length > 0 ? kept : noIds });
    }
    if (popover && "at" in popover) this.set({ popover: carryPopover(popover, before, blocks) });
  }
}

/** Keeps the place where words or an emoji will go, while others change the text around it. */
function carryPopover(
  popover: Extract<EditorPopover, { at: number }>,
  before: readonly Block[],
  after: readonly Block[],
): EditorPopover {
  const textIn = (blocks: readonly Block[]) => {
    const block = blocks.find((candidate) => candidate.id === popover.blockId);
    return block && isTextBlock(block) ? block.content : undefined;
  };
  const [old, next] = [textIn(before), textIn(after)];
  if (old === undefined || next === undefined || old === next) return popover;
  return { ...popover, at: carryOffset(old, next, popover.at) };
}
