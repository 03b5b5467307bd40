import { marks } from "../../../seams/blockMarks.ts";
import { isCovered } from "../../../ui/focus.ts";
import type { BlockList } from "../../blockList.ts";
import { isPointOnText } from "../../text/caret.ts";
import { ownShellOf } from "../placedShells.ts";

const controls = `button, a, input, textarea, select, label, summary, audio, video, iframe, .voice-note-words, ${marks.addonHost}`;

/**
 * What a press does to a list's selection: "keep" it (so that it can be dragged), "clear" it, or clear
 * it and let a box be drawn from there ("draw").
 */
export function pressEffect(list: BlockList, event: PointerEvent): "keep" | "clear" | "draw" {
  const { target } = event;
  const editor = list.element;
  if (!(target instanceof Element) || !editor) return "keep";
  const isInEditor = editor.contains(target);
  // Around the outermost editor, the margins of the page are empty space too.
  if (!isInEditor) return target.contains(editor) ? "draw" : "keep";
  if (target.closest(".block-controls")) return "keep";
  const surface = target.closest(marks.editable);
  const isSelected = list.state.selectedIds.includes(ownShellOf(editor, target)?.dataset.blockId ?? "");
  // Browsers drag no block by its text: a press there begins anew.
  if (isSelected && !surface) return "keep";
  if (target.closest(`.${marks.editor}`) !== editor || target.closest(controls)) return "clear";
  return surface && isPointOnText(surface, event.clientX, event.clientY) ? "clear" : "draw";
}

export const isOnText = ({ target }: PointerEvent): boolean =>
  target instanceof Element && target.closest(marks.editable) !== null;

export const hasSelectedText = (): boolean => document.getSelection()?.isCollapsed === false;

/** Keys go to the selection only when nothing else has the focus: no field, no text, no menu. */
export function isForSelection(list: BlockList, target: EventTarget | null): boolean {
  if (target === document.body) return !list.element || !isCovered(list.element);
  if (!(target instanceof HTMLElement) || !list.element?.contains(target)) return false;
  const isField = target.isContentEditable || target.matches("input, textarea, select");
  return !isField && !target.closest(marks.addonHost);
}
