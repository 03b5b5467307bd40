import { isImeKey, keyLetter } from "../../../ui/shortcuts/keyCombos.ts";
import { matchesShortcut } from "../../../ui/shortcuts/shortcutOverrides.ts";
import { marks } from "../../contract.ts";
import type { BlockList } from "../../contractLayers.ts";
import { copyBlocks } from "./copyBlocks.ts";
import { deleteBlocks, duplicateBlocks } from "./selectionEdits.ts";

export const hasSelectedText = (): boolean => document.getSelection()?.isCollapsed === false;

export function deleteSelected(list: BlockList): void {
  const { selectedIds } = list.state;
  document.getSelection()?.removeAllRanges();
  list.set({ selectedIds: [], slash: null, menuFor: null });
  list.edit(deleteBlocks(list.blocks, selectedIds));
}

function duplicateSelected(list: BlockList): void {
  const result = duplicateBlocks(list.blocks, list.state.selectedIds);
  if (result && list.edit({ blocks: result.blocks })) list.set({ selectedIds: result.copyIds });
}

/** Copies the selection; a cut takes it away only once it is on the clipboard. False when it failed. */
export async function copySelected(list: BlockList, isCut = false): Promise<boolean> {
  const { selectedIds } = list.state;
  const selected = list.blocks.filter((block) => selectedIds.includes(block.id));
  const isCopied = await copyBlocks(selected, list.props.pages);
  if (isCopied && isCut) deleteSelected(list);
  return isCopied;
}

/** Keys go to the selection only when nothing else has the focus: no field, no text, no menu. */
function isForSelection(list: BlockList, target: EventTarget | null): boolean {
  if (target === document.body) return true;
  if (!(target instanceof HTMLElement) || !list.element?.contains(target)) return false;
  const isField = target.isContentEditable || target.matches("input, textarea, select");
  return !isField && !target.closest(marks.addonHost);
}

/** What a key does to selected blocks; undefined when it means nothing to them. */
export function selectionKeyAction(
  list: BlockList,
  event: KeyboardEvent,
  copy: (isCut: boolean) => void,
): (() => void) | undefined {
  if (list.state.selectedIds.length === 0 || isImeKey(event) || !isForSelection(list, event.target)) return;
  if (event.key === "Backspace" || event.key === "Delete") return () => deleteSelected(list);
  if (matchesShortcut(event, "duplicate")) return () => duplicateSelected(list);
  const isPlainMod = (event.ctrlKey || event.metaKey) && !event.altKey && !event.shiftKey;
  if (!isPlainMod || hasSelectedText()) return;
  const letter = keyLetter(event);
  return letter === "c" || letter === "x" ? () => copy(letter === "x") : undefined;
}
