import { selectionIn, setSelectionOffsets } from "../../editor/text/caret.ts";
import { takeBlock } from "../../model/blocks/moveBlocks.ts";
import { isTextBlock } from "../../model/kinds/blockKinds.ts";
import { carryOffset } from "../../model/merge/carryOffset.ts";
import type { PageMap } from "../../model/pageMap.ts";
import { isPasswordLocked } from "../../model/pageRules.ts";
import type { Page, TextBlock, Workspace } from "../../model/records.ts";
import { visibleWorkspace } from "../../model/visibleWorkspace.ts";
import { marks } from "../../seams/blockMarks.ts";
import type { AnchorBox } from "../../ui/menu/placeMenu.ts";

/** An empty line that an answer may take the place of. */
export interface WriteTarget {
  pageId: string;
  /** The line as it was. */
  original: TextBlock;
}

/** What stood at the cursor when writing help was called. */
export interface WritingContext {
  /** The text surface. */
  element: HTMLElement;
  blockId: string;
  /** Empty where the page is none of the open workspace. */
  pageId: string;
  before: string;
  selected: string;
  after: string;
  anchor: AnchorBox;
  /** What is selected, as far as it can be lit up while the focus is elsewhere. */
  range?: Range;
  /** Absent where something is written already, and where nothing may be written. */
  target?: WriteTarget;
  /** The text stands behind the notes password: no model gets it. */
  isSecret: boolean;
}

const findHolder = (pages: PageMap, blockId: string, isLikely: Page | undefined): Page | undefined => {
  const holds = (page: Page | undefined) => page !== undefined && takeBlock(page.blocks, blockId) !== null;
  return holds(isLikely) ? isLikely : Object.values(pages).find(holds);
};

const textOf = (element: HTMLElement) =>
  element instanceof HTMLTextAreaElement ? element.value : (element.textContent ?? "");

function selectedRange(element: HTMLElement): Range | undefined {
  const selection = document.getSelection();
  const range = selection && selection.rangeCount > 0 ? selection.getRangeAt(0) : undefined;
  return range && !range.collapsed && element.contains(range.commonAncestorContainer)
    ? range.cloneRange()
    : undefined;
}

export function captureWritingContext(
  element: HTMLElement,
  workspace: Workspace,
  openPageId: string,
): WritingContext {
  const text = textOf(element);
  const { start, end } = selectionIn(element);
  const range = selectedRange(element);
  const blockId = element.closest<HTMLElement>(`.${marks.shell}`)?.dataset.blockId ?? "";
  const { pages } = workspace;
  const open = pages[openPageId];
  const page = findHolder(pages, blockId, open);
  const visible = page && visibleWorkspace(workspace, false).pages[page.id];
  const block = visible && takeBlock(visible.blocks, blockId)?.taken;
  const isEmptyLine = block && isTextBlock(block) && !block.content.trim() && !block.children?.length;
  return {
    element,
    blockId,
    pageId: page?.id ?? "",
    before: text.slice(0, start),
    selected: text.slice(start, end),
    after: text.slice(end),
    anchor: (range ?? element).getBoundingClientRect(),
    ...(range && { range }),
    // The template of a row stands on no page, and is as secret as the one where it is edited.
    isSecret: page ? !block : open !== undefined && isPasswordLocked(pages, open),
    ...(isEmptyLine && !page?.locked && page && { target: { pageId: page.id, original: block } }),
  };
}

/** Puts the caret or the selection back to where it was, also when others wrote in the text meanwhile. */
export function selectCapturedRange({ element, before, selected, after }: WritingContext): void {
  if (!element.isConnected) return;
  element.focus();
  const at = (offset: number) => carryOffset(before + selected + after, textOf(element), offset);
  // Found by its first letter: what was written right before it is not part of it.
  const start = selected ? at(before.length + 1) - 1 : at(before.length);
  const end = Math.max(start, at(before.length + selected.length));
  if (element instanceof HTMLTextAreaElement) element.setSelectionRange(start, end);
  else setSelectionOffsets(element, start, end);
}
