import { createBlock } from "../../../model/kinds/textKinds.ts";
import { findBlockElement } from "../../../seams/blockMarks.ts";
import { isImeKey, keyLetter } from "../../../ui/shortcuts/keyCombos.ts";
import { matchesShortcut } from "../../../ui/shortcuts/shortcutOverrides.ts";
import type { BlockList } from "../../blockList.ts";
import { indentBlock } from "../../list/nesting.ts";
import { outdentBlocks } from "../../list/operations/outdentBlocks.ts";
import { pasteBlocks, readClipping } from "../../list/operations/pasteBlocks.ts";
import { writeOnAt } from "../../list/operations/writeOn.ts";
import { noteCut } from "../../paste/cutBlocks.ts";
import { extendSelection, leaveSelection, selectAllBlocks } from "./blockSpan.ts";
import { copyBlocks } from "./copyBlocks.ts";
import { deleteBlocks, duplicateBlocks, moveTogether, replaceBlocks } from "./selectionEdits.ts";
import { hasSelectedText, isForSelection } from "./selectionPress.ts";

export function deleteSelected(list: BlockList): void {
  const { selectedIds } = list.state;
  writeOnAt(list.element, selectedIds.at(-1) ?? "");
  document.getSelection()?.removeAllRanges();
  list.set({ selectedIds: [], slash: null, menuFor: null });
  list.edit(deleteBlocks(list.blocks, selectedIds));
}

function duplicateSelected(list: BlockList): void {
  const result = duplicateBlocks(list.blocks, list.state.selectedIds);
  if (result && list.edit({ blocks: result.blocks })) list.set({ selectedIds: result.copyIds });
}

function moveSelected(list: BlockList, step: -1 | 1): void {
  const { selectedIds } = list.state;
  const first = selectedIds.at(step === -1 ? 0 : -1);
  if (!list.edit(moveTogether(list.blocks, selectedIds, step)) || !first) return;
  // Once they are drawn at their new place.
  setTimeout(
    () => list.element && findBlockElement(list.element, first)?.scrollIntoView({ block: "nearest" }),
  );
}

/** What is typed takes the place of the selected blocks, as it does with selected text. */
function typeOverSelected(list: BlockList, typed: string): void {
  const fresh = createBlock("paragraph", typed);
  const { selectedIds } = list.state;
  list.set({ selectedIds: [] });
  if (list.edit(replaceBlocks(list.blocks, selectedIds, fresh))) list.fx.handleSlashInput(fresh.id, typed);
}

/** Nests the selected blocks in the one above them, or takes them out again, in their order. */
function nestSelected(list: BlockList, isOutward: boolean): void {
  const { selectedIds } = list.state;
  if (isOutward) {
    outdentBlocks(list, selectedIds, 0);
    return;
  }
  const blocks = selectedIds.reduce((now, id) => indentBlock(now, id)?.blocks ?? now, list.blocks);
  const last = selectedIds.at(-1);
  if (blocks !== list.blocks && last) list.edit({ blocks, focus: { id: last, at: "end" } });
}

/** Puts the clipboard in the place of the selected blocks; false when the paste is not for them. */
export function pasteOverSelected(list: BlockList, event: ClipboardEvent): boolean {
  if (!event.clipboardData || !isForSelection(list, event.target)) return false;
  const fresh = createBlock();
  const replaced = replaceBlocks(list.blocks, list.state.selectedIds, fresh);
  return (
    !!replaced && pasteBlocks(list, replaced.blocks, fresh.id, ["", ""], readClipping(event.clipboardData))
  );
}

/** Copies the selection; a cut takes it away only once it is on the clipboard. False when it failed. */
export async function copySelected(list: BlockList, isCut = false): Promise<boolean> {
  const { selectedIds } = list.state;
  const selected = list.blocks.filter((block) => selectedIds.includes(block.id));
  const isCopied = await copyBlocks(selected, list.props.pages);
  if (isCopied && isCut) {
    noteCut(selected);
    deleteSelected(list);
  }
  return isCopied;
}

/** Keys that lead out of the selection, or with Shift make it longer or shorter. */
const steps: Record<string, -1 | 1> = {
  ArrowUp: -1,
  ArrowLeft: -1,
  ArrowDown: 1,
  ArrowRight: 1,
  Enter: 1,
};

interface SelectionTools {
  copy(isCut: boolean): void;
  openMenu(): void;
}

/** What a key does to selected blocks; undefined when it means nothing to them. */
export function selectionKeyAction(
  list: BlockList,
  event: KeyboardEvent,
  { copy, openMenu }: SelectionTools,
): (() => void) | undefined {
  if (list.state.selectedIds.length === 0 || isImeKey(event) || !isForSelection(list, event.target)) return;
  if (event.key === "Backspace" || event.key === "Delete") return () => deleteSelected(list);
  if (matchesShortcut(event, "duplicate")) return () => duplicateSelected(list);
  if (matchesShortcut(event, "moveBlockUp")) return () => moveSelected(list, -1);
  if (matchesShortcut(event, "moveBlockDown")) return () => moveSelected(list, 1);
  if (matchesShortcut(event, "blockMenu")) return openMenu;
  const hasMod = event.ctrlKey || event.metaKey || event.altKey;
  if (!hasMod && event.key in steps) {
    const step = steps[event.key] as -1 | 1;
    if (event.shiftKey) return () => void extendSelection(list, step);
    return () => leaveSelection(list, step === -1 ? "start" : "end");
  }
  if (!hasMod && event.key === "Tab") return () => nestSelected(list, event.shiftKey);
  if (!hasMod && event.key.length === 1) return () => typeOverSelected(list, event.key);
  const isPlainMod = (event.ctrlKey || event.metaKey) && !event.altKey && !event.shiftKey;
  const letter = keyLetter(event);
  if (isPlainMod && letter === "a") return () => selectAllBlocks(list);
  if (!isPlainMod || hasSelectedText()) return;
  return letter === "c" || letter === "x" ? () => copy(letter === "x") : undefined;
}
