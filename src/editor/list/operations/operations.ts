/*
 * Builds the table of operations through which the parts of the editor act on one list. Most
 * entries compute an edit from list.blocks at the moment of the call and hand it to list.edit,
 * which takes it or, given null, turns it down; menus and popovers change through list.set
 * instead. Because nothing is read in advance, the table can be made once and kept while the
 * blocks change. Code for the gallery, the menu entries and pasting is loaded apart, so the
 * operations that use it have to cope with its absence.
 */
import { cloneBlock } from "../../../model/blocks/cloneBlock.ts";
import { fillVariables } from "../../../model/buttons.ts";
import { isTextBlock } from "../../../model/kinds/blockKinds.ts";
import type { Block, ButtonBlock } from "../../../model/records.ts";
import { lazyCode } from "../../../ui/lazyPart.tsx";
import type { BlockList, BlockOperations } from "../../blockList.ts";
import { selectBetween } from "../../move/selection/blockSpan.ts";
import { pasting } from "../../paste/pasting.ts";
import { markdownEdit } from "../../slash/markdownShortcuts.ts";
import { menuEntries } from "../../slash/menuEntries.ts";
import { addColumn, removeColumn, updateColumn } from "../columnLayouts.ts";
import {
  backspaceAtStart,
  changeBlockIn,
  deleteAtEnd,
  duplicateBlock,
  insertAfter,
  moveBlockBy,
  nextOnScreen,
  removeBlock,
  splitBlock,
} from "../listEdits.ts";
import { outdentChildren } from "../nesting.ts";
import { createBlockFromMenu } from "../newBlocks.ts";
import { handleBlockKeys } from "./blockKeys.ts";
import { changeType, createSubpageFrom } from "./changeType.ts";
import { startColumnResize } from "./columnResize.ts";
import { moveFocus } from "./moveFocus.ts";
import { outdentBlocks } from "./outdentBlocks.ts";
import { handleSlashInput, openSlash } from "./slashState.ts";
import { startBlockDrag } from "./startBlockDrag.ts";
import { writeOnAt } from "./writeOn.ts";

const galleryPicks = lazyCode(() => import("./galleryPicks.ts"), { isUrgent: true, texts: "none" });

/** Does at once what somebody picked in the gallery, unless the code for it is still coming. */
function withPicks(run: (picks: typeof import("./galleryPicks.ts")) => void): void {
  // Runs in the same turn if the code is there. Otherwise the pick waits for it and then meets the
  // list as it is by that time, so the functions it calls look up state and blocks themselves.
  if (galleryPicks.part) run(galleryPicks.part);
  else void galleryPicks.fetch().then(run);
}

/** What operations need of a list beyond what its extensions see. */
interface OperatedList extends BlockList {
  /**
   * Unlike edit, this reaches a block that has left the list, or whose list has left the screen.
   */
  changeLate(blockId: string, change: (block: Block) => Block, by?: "earlier"): void;
  press(press: { button: ButtonBlock; insertTemplate(variables: ReadonlyMap<string, string>): void }): void;
}

/** Backspace at the very start; a nested paragraph without a block above it leaves its list. */
function backspace(list: BlockList, blockId: string): void {
  const result = backspaceAtStart(list.blocks, blockId);
  // "first" says there is no block above to join with; any other result is an edit or null.
  if (result !== "first") {
    // Looked up before the edit, while the block is sure to have its old place. For the first
    // block the index is -1, which gives undefined.
    const above = list.blocks[list.blocks.findIndex((block) => block.id === blockId) - 1];
    // A caret cannot stand in a picture or a table: the keys go on with the whole block.
    if (list.edit(result) && above && !isTextBlock(above)) selectBetween(list, above.id, above.id);
    return;
  }
  const block = list.find(blockId);
  const { onEmptied, onOutdent } = list.props;
  if (!block) return;
  // An owner that takes onEmptied is told only when a single empty text is left. In such a list
  // Backspace at the start does not lead out a level, even if onOutdent is given too.
  if (onEmptied) {
    const isEmpty = list.blocks.length === 1 && isTextBlock(block) && block.content === "";
    if (isEmpty) onEmptied();
  } else if (onOutdent) outdentBlocks(list, [blockId], 0);
}

/** Enter; in an empty paragraph at the end of what is nested it leads out one level. */
function enter(list: BlockList, blockId: string, before: string, after: string): void {
  const last = list.blocks.at(-1);
  const isEmptyEnd = last?.id === blockId && last.type === "paragraph" && last.content.trim() === "";
  // If the block cannot be led out, Enter goes on to split it like any other.
  if (isEmptyEnd && outdentBlocks(list, [blockId], 0)) return;
  list.edit(splitBlock(list.blocks, blockId, before, after));
}

/** Delete at the very end. What cannot join the text is selected first, so that nothing large goes unseen. */
function deleteForward(list: BlockList, blockId: string): void {
  // An edit that was taken means the texts were joined. Only a refusal leads to selecting the next
  // block, so a second Delete can act on it knowingly.
  if (list.edit(deleteAtEnd(list.blocks, blockId))) return;
  const next = nextOnScreen(list.blocks, blockId);
  if (next) selectBetween(list, next.id, next.id);
}

/**
 * Puts a copy of the button's template above the button, which itself stays.
 */
function insertTemplate(list: BlockList, button: ButtonBlock, variables: ReadonlyMap<string, string>): void {
  // Looked up only now, since the variables may arrive some time after the press and the button
  // may have moved or gone.
  const index = list.blocks.findIndex((block) => block.id === button.id);
  if (index === -1) return;
  // Variables are filled in for the texts at the top level of the template; other blocks go in as
  // cloneBlock returns them.
  const copies = button.template.map((block) => {
    const copy = cloneBlock(block);
    return isTextBlock(copy) ? { ...copy, content: fillVariables(copy.content, variables) } : copy;
  });
  // The caret goes to the end of the first text. A template without one leaves the focus alone.
  const first = copies.find(isTextBlock);
  list.edit({
    blocks: list.blocks.toSpliced(index, 0, ...copies),
    ...(first && { focus: { id: first.id, at: "end" as const } }),
  });
}

/** The operations of a list, made once; each works on the newest blocks. */
export function createOperations(list: OperatedList): BlockOperations {
  const closeBlockMenu = () => list.set({ menuFor: null });
  return {
    handleBlockKeys: (event, block) => handleBlockKeys(list, event, block),
    startBlockDrag: (event, block) => startBlockDrag(list, event, block),
    endDrag: () => list.drag.end(),
    addAfter(blockId, kind = "paragraph") {
      list.set({ slash: null });
      list.edit(insertAfter(list.blocks, blockId, createBlockFromMenu(kind)));
    },
    // Puts the given block in whole, so whatever changed in it since the caller read it is
    // replaced. Where that matters, changeBlock takes a function that receives the newest block.
    updateBlock: (blockId, block) => void list.edit(changeBlockIn(list.blocks, blockId, () => block)),
    removeBlock(blockId) {
      closeBlockMenu();
      writeOnAt(list.element, blockId);
      // For the last block, an owner with onEmptied decides what happens and the list makes no
      // edit of its own.
      const isLast = list.blocks.length === 1 && list.blocks[0]?.id === blockId;
      if (isLast && list.props.onEmptied) list.props.onEmptied();
      else list.edit(removeBlock(list.blocks, blockId));
    },
    duplicateBlock(blockId) {
      closeBlockMenu();
      list.edit(duplicateBlock(list.blocks, blockId));
    },
    moveBlock(blockId, step) {
      closeBlockMenu();
      list.edit(moveBlockBy(list.blocks, blockId, step));
    },
    addColumnToLayout(setId) {
      closeBlockMenu();
      list.edit(addColumn(list.blocks, setId));
    },
    removeColumnFromLayout(setId, columnId) {
      closeBlockMenu();
      writeOnAt(list.element, setId);
      list.edit(removeColumn(list.blocks, setId, columnId));
    },
    // Empty until the code of the menu entries has arrived.
    turnIntoButtons: (block) => menuEntries.part?.turnIntoButtons(list, block) ?? [],
    colorGrids: (block) => menuEntries.part?.colorGrids(list, block) ?? [],
    startColumnResize: (event, set, index) => startColumnResize(list, event, set, index),
    updateColumn: (setId, columnId, blocks) =>
      void list.edit(updateColumn(list.blocks, setId, columnId, blocks)),
    outdentFromToggle: (parentId, leaving) => void list.edit(outdentChildren(list.blocks, parentId, leaving)),
    splitBlock(blockId, before, after) {
      list.set({ slash: null });
      enter(list, blockId, before, after);
    },
    // False means nothing was pasted here, which is also the answer while the paste code is not
    // loaded.
    pasteStructuredText: (blockId, before, after, text, html, more) =>
      pasting.part?.pasteBlocks(list, list.blocks, blockId, [before, after], { text, html, ...more }) ??
      false,
    backspaceAtStart: (blockId) => backspace(list, blockId),
    deleteAtEnd: (blockId) => deleteForward(list, blockId),
    moveFocus: (blockId, direction) => moveFocus(list, blockId, direction),
    moveSlashSelection(step) {
      const { slash, slashResults } = list.state;
      const count = slashResults.length;
      // Wraps around at both ends. Adding count keeps the sum from going negative: with 5 results,
      // index 0 and step -1, (0 - 1 + 5) % 5 is 4.
      if (slash && count > 0) list.set({ slash: { ...slash, index: (slash.index + step + count) % count } });
    },
    commitSlashSelection() {
      const { slash, slashResults } = list.state;
      // If the results have become fewer than the index, the first one is taken; with no results
      // nothing happens.
      const entry = slash && (slashResults[slash.index] ?? slashResults[0]);
      if (entry) changeType(list, slash.blockId, entry.type, true);
    },
    // Answers whether the typed text was used up as a shortcut. "[]" already makes the box, so a
    // blank typed right after it is swallowed here instead of becoming the first letter of the
    // text.
    applyMarkdown(blockId, text) {
      // The box of "[] " is there before its blank.
      if (text === " " && list.state.typedBoxFor === blockId) {
        list.set({ typedBoxFor: null });
        return true;
      }
      if (!list.edit(markdownEdit(list.blocks, blockId, text))) return false;
      // Remembers the block only after "[]"; any other shortcut that takes effect forgets it, so
      // that a later blank counts as text.
      list.set({ typedBoxFor: text === "[]" ? blockId : null });
      return true;
    },
    handleSlashInput: (blockId, text) => handleSlashInput(list, blockId, text),
    changeType: (blockId, kind, fromMenu) => changeType(list, blockId, kind, fromMenu),
    closeGallery: () => withPicks((picks) => picks.closeGallery(list)),
    placeLayout: (blockId, widths) => withPicks((picks) => picks.placeLayout(list, blockId, widths)),
    placeModule: (blockId, item) => withPicks((picks) => picks.placeModule(list, blockId, item)),
    createSubpageFrom: (blockId, title, rest) => createSubpageFrom(list, blockId, title, rest),
    clearSelection: () => list.set({ selectedIds: [] }),
    // The list decides when to call back: at once with no variables if there are no button
    // actions, or else through those actions.
    pressButton: (button) =>
      list.press({ button, insertTemplate: (variables) => insertTemplate(list, button, variables) }),
    setBlockMenuFor: (menuFor) => list.set({ menuFor }),
    // A function gets the newest value, so a caller can clear the focus only if it is still its
    // own.
    setFocused: (next) => list.set({ focused: typeof next === "function" ? next(list.state.focused) : next }),
    setGallery: (gallery) => list.set({ gallery }),
    setSlash: (slash) => openSlash(list, slash),
    // An empty id stands for no page, so callers can test the answer as they would a missing one.
    onCreatePage: (title, open) => list.props.onCreatePage?.(title, open) ?? "",
    onOpenPage: (pageId) => list.props.onOpenPage?.(pageId),
    onMoveBlockToPage: (blockId, pageId) => list.props.onMoveBlockToPage?.(blockId, pageId),
    changeBlock: (blockId, change, by) => list.changeLate(blockId, change, by),
  };
}
