import { marks } from "../../../seams/blockMarks.ts";
import { writeBehind } from "../../list/operations/writeOn.ts";
import { focusBlockNow } from "../../text/focusBlock.ts";

/** Leads an arrow key on from the first or last row of a table: to the text above it, or to where writing goes on. */
export function leaveTable(cell: HTMLElement, way: "up" | "down"): void {
  if (way === "down") {
    const shell = cell.closest(`.${marks.shell}`);
    if (shell) writeBehind(shell);
    return;
  }
  const texts = cell.closest(marks.page)?.querySelectorAll<HTMLElement>(marks.editable) ?? [];
  const above = [...texts].findLast(
    (text) =>
      text.compareDocumentPosition(cell) === Node.DOCUMENT_POSITION_FOLLOWING && text.checkVisibility(),
  );
  const id = above?.closest<HTMLElement>(`.${marks.shell}`)?.dataset.blockId;
  if (id) focusBlockNow(id, "end");
}
