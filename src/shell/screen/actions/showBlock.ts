import { innerLists } from "../../../model/blocks/blockWalk.ts";
import type { Block } from "../../../model/records.ts";
import { findBlockElement } from "../../../seams/blockMarks.ts";
import { markSearchTarget, scrollTo } from "../../../ui/searchTarget.ts";

/** The page view draws first, then the place is looked up. The page of a row takes longer when it is the first. */
const scrollDelay = 90;
const mostTries = 30;
const highlightTime = 2200;

/** The toggles in which a block stands, the outermost first; null where there is no such block. */
function togglesAbove(blocks: readonly Block[], id: string): string[] | null {
  for (const block of blocks) {
    if (block.id === id) return [];
    for (const list of innerLists(block)) {
      const above = togglesAbove(list, id);
      if (above) return block.type === "toggle" ? [block.id, ...above] : above;
    }
  }
  return null;
}

/** Opens what hides a block as somebody would who looks for it: who may only read the page opens it for themselves. */
function openTogglesAbove(blocks: readonly Block[], id: string): void {
  for (const toggle of togglesAbove(blocks, id) ?? []) {
    const button = findBlockElement(document, toggle)?.querySelector<HTMLElement>(".toggle-chevron");
    if (button?.ariaExpanded === "false") button.click();
  }
}

/** Scrolls to blocks of the page that was just opened, the latest alone. */
export function blockShower(blocksOnScreen: () => readonly Block[]): (blockId?: string) => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const look = (blockId: string, tries: number) => {
    const element = findBlockElement(document, blockId);
    if (element) {
      scrollTo(element, "center");
      markSearchTarget(element, highlightTime);
    } else if (tries > 1) {
      openTogglesAbove(blocksOnScreen(), blockId);
      timer = setTimeout(look, scrollDelay, blockId, tries - 1);
    }
  };
  return (blockId) => {
    clearTimeout(timer);
    if (blockId) timer = setTimeout(look, scrollDelay, blockId, mostTries);
  };
}
