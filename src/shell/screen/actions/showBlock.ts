import { scrollContainerOf } from "../../../editor/move/edgeScroll.ts";
import { openTogglesAbove } from "../../../editor/shell/openToggles.ts";
import type { Block } from "../../../model/records.ts";
import { findBlockElement } from "../../../seams/blockMarks.ts";
import { markSearchTarget, scrollTo } from "../../../ui/searchTarget.ts";

/** The page view draws first, then the place is looked up. The page of a row takes longer when it is the first. */
const scrollDelay = 90;
const mostTries = 30;
const highlightTime = 2200;

/** Scrolls to blocks of the page that was just opened, the latest alone. */
export function blockShower(blocksOnScreen: () => readonly Block[]): (blockId?: string) => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const look = (blockId: string, tries: number) => {
    const element = findBlockElement(document, blockId);
    if (element) {
      // What is taller than the screen begins at its top: a table with its name.
      const isTall = element.offsetHeight > scrollContainerOf(element).clientHeight;
      scrollTo(element, isTall ? "start" : "center");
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
