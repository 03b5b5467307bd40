/*
 * Decides what a key pressed in a block does to the whole block: dictation, nesting, selecting,
 * moving, duplicating, opening its menu or changing its kind. handleBlockKeys first drops keys
 * that aren't its business, then asks for an action, either from keyAction inside editable text or
 * from the controls of the block. Finding an action and running it are separate steps, so a key
 * without one keeps its usual effect in the browser.
 */
import type { KeyboardEvent } from "react";
import { isMarkedText, isTextBlock } from "../../../model/kinds/blockKinds.ts";
import type { Block } from "../../../model/records.ts";
import { marks } from "../../../seams/blockMarks.ts";
import { slots } from "../../../seams/slots.ts";
import { isImeKey } from "../../../ui/shortcuts/keyCombos.ts";
import { matchesShortcut } from "../../../ui/shortcuts/shortcutOverrides.ts";
import type { BlockList } from "../../blockList.ts";
import { editorKindOf, findKinds } from "../../kinds/editorKinds.ts";
import { extendSelection } from "../../move/selection/blockSpan.ts";
import { isInEdgeLine, selectionIn } from "../../text/caret.ts";
import { moveBlockBy } from "../listEdits.ts";
import { indentBlock } from "../nesting.ts";
import { controlKeyAction, hasControls } from "./controlKeys.ts";
import { outdentBlocks } from "./outdentBlocks.ts";

const turnIntoKinds = findKinds((kind) => kind.shortcut !== null);

type Dictation = "plain" | "polished";

/** The dictation that a key asks for: Space in an empty block, Ctrl+Space, or Ctrl and Meta together. */
function dictationKey(event: KeyboardEvent, block: Block): Dictation | null {
  // Without a voice slot, or in a block whose text takes no marks, Space and the other keys keep
  // their meaning.
  if (!slots.voice.value || !isMarkedText(block)) return null;
  const { key, ctrlKey, metaKey, altKey, shiftKey, repeat } = event;
  if (key === " " && !metaKey && !altKey && !shiftKey) {
    if (ctrlKey) return "plain";
    return block.content === "" && slots.voice.value.canDictate() ? "plain" : null;
  }
  // Either key of the pair may come first. Repeats are ignored, so holding both down asks once.
  const isPair = (key === "Meta" && ctrlKey) || (key === "Control" && metaKey);
  return isPair && !repeat ? "polished" : null;
}

/** What a key does to the block as a whole; undefined when it means nothing here. */
function keyAction(
  list: BlockList,
  event: KeyboardEvent,
  block: Block,
  editable: HTMLElement,
): (() => void) | undefined {
  const { id } = block;
  // Read before the action runs, because an edit may draw the text anew and lose the caret.
  const at = selectionIn(editable).start;
  const focusAgain = () => void list.edit({ blocks: list.blocks, focus: { id, at } });

  // Nobody dictates with the blank of "[] ", which the text takes.
  const isSpaceAfterBox = event.key === " " && list.state.typedBoxFor === id;
  if (isSpaceAfterBox && isTextBlock(block) && block.content === "") return undefined;
  const dictation = dictationKey(event, block);
  if (dictation) {
    return () => {
      // The key is still used up while a recorder is open, but it doesn't start a second one.
      if (list.state.popover?.kind === "recorder") return;
      list.set({
        popover: { kind: "recorder", blockId: id, at, polished: dictation === "polished" },
      });
    };
  }
  // Tab is taken even when the block can't be nested, or the browser would move the focus out of
  // the text. The caret is then put back where it was, unless outdentBlocks did the work.
  if (event.key === "Tab" && !event.ctrlKey && !event.metaKey && !event.altKey) {
    return () => {
      if (event.shiftKey && outdentBlocks(list, [block.id], at)) return;
      if (!event.shiftKey) list.edit(indentBlock(list.blocks, id));
      focusAgain();
    };
  }
  const native = event.nativeEvent;
  const isUpOrDown = event.key === "ArrowUp" || event.key === "ArrowDown";
  // Within a text of several lines Shift and an arrow select text as usual. Only from the first
  // line upwards, or the last line downwards, and with a neighbour on that side, does the
  // selection grow to whole blocks.
  if (isUpOrDown && event.shiftKey && !event.ctrlKey && !event.metaKey && !event.altKey) {
    const step = event.key === "ArrowUp" ? -1 : 1;
    const hasNeighbour = list.blocks[list.blocks.findIndex((other) => other.id === id) + step] !== undefined;
    if (!hasNeighbour || !isInEdgeLine(editable, step)) return undefined;
    return () => void extendSelection(list, step, id);
  }
  for (const [shortcut, step] of [["moveBlockUp", -1] as const, ["moveBlockDown", 1] as const]) {
    if (!matchesShortcut(native, shortcut)) continue;
    return () => {
      // At the end of the list there is nothing to swap with, and no edit to restore the caret
      // after.
      if (list.edit(moveBlockBy(list.blocks, id, step))) focusAgain();
    };
  }
  if (matchesShortcut(native, "duplicate")) return () => list.fx.duplicateBlock(id);
  if (matchesShortcut(native, "blockMenu")) return () => list.fx.setBlockMenuFor(id);
  const kind = turnIntoKinds.find((type) => matchesShortcut(native, editorKindOf({ type }).shortcut ?? ""));
  return kind && (() => list.fx.changeType(id, kind));
}

/** Keys that act on a block, after its text had its turn. */
export function handleBlockKeys(list: BlockList, event: KeyboardEvent, block: Block): void {
  // Plain letters in a text are left at once, which spares the lookups below while somebody types.
  // Space goes on, since it may ask for dictation.
  const { key, target, nativeEvent } = event;
  const isLetter = key.length === 1 && key !== " " && !event.ctrlKey && !event.metaKey && !event.altKey;
  const isText = isTextBlock(block);
  if ((isLetter && isText) || event.defaultPrevented || isImeKey(nativeEvent)) return;
  const shell = target instanceof HTMLElement && target.closest<HTMLElement>(`.${marks.shell}`);
  // A key pressed in a nested block also reaches the blocks around it; only the innermost one may
  // act.
  if (!shell || shell.dataset.blockId !== block.id) return;
  const editable = (target as HTMLElement).closest<HTMLElement>(marks.editable);

  // Keys come faster than drawings: what counts is the block as it is now.
  const newest = list.find(block.id) ?? block;
  // Outside editable text the key comes from a control of the block, if it has any.
  const onControl = () => (hasControls(newest) ? controlKeyAction(list, event, newest) : undefined);
  const action = editable ? keyAction(list, event, newest, editable) : onControl();
  if (!action) return;
  // Reached only with an action in hand, so that keys without a meaning here go on to others.
  event.preventDefault();
  event.stopPropagation();
  action();
}
