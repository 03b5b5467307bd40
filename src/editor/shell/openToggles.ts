import { innerLists } from "../../model/blocks/blockWalk.ts";
import type { Block } from "../../model/records.ts";
import { findBlockElement } from "../../seams/blockMarks.ts";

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
export function openTogglesAbove(blocks: readonly Block[], id: string): void {
  for (const toggle of togglesAbove(blocks, id) ?? []) {
    const button = findBlockElement(document, toggle)?.querySelector<HTMLElement>(".toggle-chevron");
    if (button?.ariaExpanded === "false") button.click();
  }
}

/** Each toggle is drawn once the one around it is open. */
const mostFrames = 60;

/** Hands over the frame of a block, opening the toggles that hide it. */
export function revealBlock(
  blocks: readonly Block[],
  id: string,
  show: (element: HTMLElement) => void,
  frames = mostFrames,
): void {
  const element = findBlockElement(document, id);
  if (element) show(element);
  else if (frames > 0) {
    openTogglesAbove(blocks, id);
    requestAnimationFrame(() => revealBlock(blocks, id, show, frames - 1));
  }
}
