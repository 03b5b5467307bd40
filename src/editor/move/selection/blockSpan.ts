import { isTextBlock } from "../../../model/kinds/blockKinds.ts";
import { findBlockElement } from "../../../seams/blockMarks.ts";
import type { BlockList } from "../../blockList.ts";
import { writeOnAt } from "../../list/operations/writeOn.ts";

/*
 * A selection that grows out of a text. Every block is edited by itself, so what reaches beyond one
 * selects whole blocks, from the one where it began (the anchor) to where it has got to (the head).
 */

interface Span {
  anchor: string;
  head: string;
  ids: readonly string[];
}

/** The spans that keys or a press in a text began. They count while the selection is still theirs. */
const spans = new WeakMap<BlockList, Span>();

export function spanOf(list: BlockList): Span | null {
  const span = spans.get(list);
  return span && span.ids === list.state.selectedIds && span.ids.length > 0 ? span : null;
}

/** Selects all blocks between two, both included. The keys are for the selection from now on. */
export function selectBetween(list: BlockList, anchor: string, head: string): void {
  const order = list.blocks.map((block) => block.id);
  const [from, to] = [order.indexOf(anchor), order.indexOf(head)];
  if (from === -1 || to === -1) return;
  const known = spanOf(list);
  if (known?.anchor === anchor && known.head === head) return;
  if (list.element) {
    document.getSelection()?.removeAllRanges();
    list.element.focus({ preventScroll: true });
  }
  const ids = order.slice(Math.min(from, to), Math.max(from, to) + 1);
  list.set({ selectedIds: ids, slash: null, menuFor: null });
  spans.set(list, { anchor, head, ids });
}

/** Moves the head of the selection by one block; false when none is there. */
export function extendSelection(list: BlockList, step: -1 | 1, from?: string): boolean {
  const { selectedIds } = list.state;
  const { anchor, head } =
    spanOf(list) ??
    (step === 1
      ? { anchor: from ?? selectedIds[0], head: from ?? selectedIds.at(-1) }
      : { anchor: from ?? selectedIds.at(-1), head: from ?? selectedIds[0] });
  const next = list.blocks[list.blocks.findIndex((block) => block.id === head) + step];
  if (!anchor || !next) return false;
  selectBetween(list, anchor, next.id);
  if (list.element) findBlockElement(list.element, next.id)?.scrollIntoView({ block: "nearest" });
  return true;
}

export function selectAllBlocks(list: BlockList): void {
  const [first, last] = [list.blocks[0], list.blocks.at(-1)];
  if (first && last) selectBetween(list, first.id, last.id);
}

/** Ends the selection with the caret at its start or its end, or in the nearest text when it has none. */
export function leaveSelection(list: BlockList, side: "start" | "end" | "head"): void {
  const { blocks } = list;
  const { selectedIds } = list.state;
  const head = side === "head" ? spanOf(list)?.head : undefined;
  const selected = blocks.filter((block) => selectedIds.includes(block.id));
  const texts = selected.filter(isTextBlock);
  const first = blocks.findIndex((block) => block.id === selectedIds[0]);
  const above = blocks.slice(0, first).findLast(isTextBlock);
  const below = blocks.slice(first + selected.length).find(isTextBlock);
  writeOnAt(list.element, selectedIds.at(-1) ?? "");
  list.fx.clearSelection();
  const inside = texts.find((block) => block.id === head) ?? texts.at(side === "start" ? 0 : -1);
  if (inside) list.edit({ blocks, focus: { id: inside.id, at: side === "start" ? 0 : "end" } });
  else {
    const near = side === "start" ? (above ?? below) : (below ?? above);
    if (near) list.edit({ blocks, focus: { id: near.id, at: near === above ? "end" : 0 } });
  }
}
