import type { PageMap } from "../../model/pageMap.ts";
import type { CursorAnchor } from "../../store/syncContract.ts";

/*
 * A cursor travels as the names of its place, never as pixels: a block and a text offset, or a row, a
 * property, a view or a part. Each device finds that place in its own layout. The marks on the elements
 * are the whole contract with the views that draw them.
 */

const blockFrame = ".block-shell[data-block-id]";
export const textSurface = '[data-editable="true"]';

export interface AnchorPoint {
  /** In pixels of the window. */
  x: number;
  y: number;
  /** The element that the point moves with. */
  reference: Element;
  /** The other person's text is longer than the one here: they type faster than it arrives. */
  isAhead?: boolean;
}

/** A selector for elements whose attribute has exactly this value, whatever its characters. */
export function attrSelector(name: string, value: string): string {
  return `[${name}="${CSS.escape(value)}"]`;
}

const markAbove = (element: Element, name: string) =>
  element.closest(`[${name}]`)?.getAttribute(name) ?? null;

/** The place of an element, or null where other devices could not find it. */
export function captureCursorAnchor(element: Element, offset = 0): CursorAnchor | null {
  const row = element.closest("tr[data-row-id], [data-live-row]");
  const anchor: CursorAnchor = {
    blockId: element.closest(blockFrame)?.getAttribute("data-block-id") ?? null,
    offset,
    rowId: row?.getAttribute("data-row-id") ?? row?.getAttribute("data-live-row") ?? null,
    colId: markAbove(element, "data-live-col"),
    viewId: markAbove(element, "data-live-view"),
    part: markAbove(element, "data-live"),
  };
  return anchor.blockId || anchor.rowId || anchor.part ? anchor : null;
}

/** The number of characters before a position; mentions count with the text they show. */
export function textOffsetTo(root: Node, node: Node, offset: number): number {
  const range = document.createRange();
  range.setStart(root, 0);
  range.setEnd(node, offset);
  return range.toString().length;
}

/** Whether an element lies in the visible part of its page. */
export function isElementInView(element: Element): boolean {
  const box = element.getBoundingClientRect();
  if (box.width === 0 && box.height === 0) return false;
  const area = element.closest(".row-peek-scroll, .page-area")?.getBoundingClientRect();
  return !area || (box.bottom > area.top + 40 && box.top < area.bottom);
}

/** The point, unless something else covers the element there. */
export function pointOnElement(element: Element, point: AnchorPoint): AnchorPoint | null {
  const top = document.elementFromPoint(point.x, point.y);
  return top && (element.contains(top) || top.contains(element)) ? point : null;
}

const isRightToLeft = (element: Element) => getComputedStyle(element).direction === "rtl";

export function elementAnchorPoint(element: Element): AnchorPoint | null {
  if (!isElementInView(element)) return null;
  const box = element.getBoundingClientRect();
  const inset = Math.min(16, box.width / 2);
  return pointOnElement(element, {
    x: isRightToLeft(element) ? box.right - inset : box.left + inset,
    y: box.top + Math.min(12, box.height / 2),
    reference: element,
  });
}

/** The point in front of a character of a text. */
export function textAnchorPoint(surface: Element, offset: number): AnchorPoint | null {
  const texts = document.createTreeWalker(surface, NodeFilter.SHOW_TEXT);
  let [node, rest] = [texts.nextNode() as Text | null, offset];
  while (node && rest > node.length) {
    const next = texts.nextNode() as Text | null;
    if (!next) break;
    rest -= node.length;
    node = next;
  }
  const box = node && isElementInView(surface) && boxAt(node, Math.min(rest, node.length));
  if (!node || !box) return elementAnchorPoint(surface);
  const isAhead = rest > node.length;
  return pointOnElement(surface, { x: box.left, y: box.top + 2, reference: surface, isAhead });
}

function boxAt(node: Text, offset: number): DOMRect | undefined {
  const range = document.createRange();
  range.setStart(node, offset);
  return range.getClientRects()[0];
}

/** The most exact element of a database or page that an anchor names. */
function findMarked(root: ParentNode, { rowId, colId, viewId, part }: CursorAnchor): Element | null {
  const find = (base: ParentNode, name: string, value: string | null, tag = "") =>
    value ? base.querySelector(tag + attrSelector(name, value)) : null;

  if (rowId) {
    const rows = root.querySelectorAll(
      `tr${attrSelector("data-row-id", rowId)}, ${attrSelector("data-live-row", rowId)}`,
    );
    // The opened row says more than its line in the table.
    const row = [...rows].find((one) => one.classList.contains("row-peek")) ?? rows[0];
    if (row) return find(row, "data-live-col", colId) ?? find(row, "data-live", part) ?? row;
  }
  return (
    find(root, "data-live-col", colId, "th") ??
    find(root, "data-live-view", viewId) ??
    find(root, "data-live", part)
  );
}

/** Where another person's cursor is on this screen; null while the place is not to be seen. */
export function anchorPoint(anchor: CursorAnchor): AnchorPoint | null {
  const block = anchor.blockId && document.querySelector(attrSelector("data-block-id", anchor.blockId));
  if (!block || !isElementInView(block)) {
    const marked = findMarked(document, anchor);
    return marked && elementAnchorPoint(marked);
  }
  const marked = findMarked(block, anchor);
  if (!marked) {
    const surface = block.querySelector(textSurface);
    return surface ? textAnchorPoint(surface, anchor.offset) : elementAnchorPoint(block);
  }
  const point = elementAnchorPoint(marked);
  if (point || !anchor.rowId) return point;
  // The row lies covered in its table, and may be open beside it.
  const elsewhere = findMarked(document, anchor);
  return elsewhere && elsewhere !== marked ? elementAnchorPoint(elsewhere) : null;
}

/** Where the page tree shows a page, or the nearest visible page above it. */
export function pageTreeAnchorPoint(
  pageId: string,
  pages: PageMap,
  index: number,
): (AnchorPoint & { itemPageId: string }) | null {
  const seen = new Set<string>();
  let id: string | null | undefined = pageId;
  while (id && !seen.has(id)) {
    seen.add(id);
    const item = document.querySelector(`.sidebar-scroll .page-tree-item${attrSelector("data-page-id", id)}`);
    if (item) return treeItemPoint(item, id, index);
    id = pages[id]?.parentId;
  }
  return null;
}

/** From one picture beside the page tree to the next. */
const faceStep = 20;

function treeItemPoint(item: Element, itemPageId: string, index: number) {
  const box = item.getBoundingClientRect();
  const area = item.closest(".sidebar-scroll")?.getBoundingClientRect();
  if (!area || box.height === 0 || box.bottom <= area.top || box.top >= area.bottom) return null;
  // Beside the button at the end of the row, which is larger where people touch it.
  const button = item.querySelector<HTMLElement>(".tree-actions")?.offsetWidth ?? 24;
  const inset = button + 16 + faceStep * index;
  const point = pointOnElement(item, {
    x: isRightToLeft(item) ? box.left + inset : box.right - inset,
    y: box.top + box.height / 2,
    reference: item,
  });
  return point && { ...point, itemPageId };
}
