import { marks } from "../../../seams/blockMarks.ts";
import { keyLetter } from "../../../ui/shortcuts/keyCombos.ts";
import type { BlockList } from "../../blockList.ts";
import { selectAllBlocks } from "./blockSpan.ts";

/** Whether keys go to a text that is being written, or to something that lies over the page. */
function hasOwnKeys(target: EventTarget | null): boolean {
  if (!(target instanceof HTMLElement)) return false;
  const isField = target.matches("input, textarea, select") || target.isContentEditable;
  const canWrite = !target.closest(".page-locked .block-editor") || target.matches("[data-navigates]");
  if (isField && canWrite) return true;
  return target.closest('[role="dialog"], [role="menu"]') !== null;
}

/**
 * "Select all" means the page also where no text has the focus, or where none can be written: browsers
 * would take the whole interface. Answers how to end that.
 */
export function watchSelectAll(list: BlockList): () => void {
  const onKeyDown = (event: KeyboardEvent) => {
    const hasMod = (event.ctrlKey || event.metaKey) && !event.altKey && !event.shiftKey;
    if (event.defaultPrevented || !hasMod || keyLetter(event) !== "a" || hasOwnKeys(event.target)) return;
    // Of two pages beside each other the one drawn last lies on top.
    const pages = document.querySelectorAll(marks.page);
    if (pages[pages.length - 1] !== list.element) return;
    event.preventDefault();
    selectAllBlocks(list);
  };
  window.addEventListener("keydown", onKeyDown);
  return () => window.removeEventListener("keydown", onKeyDown);
}
