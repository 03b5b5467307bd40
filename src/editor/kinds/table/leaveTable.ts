import { marks } from "../../../seams/blockMarks.ts";
import { writeOnAt } from "../../list/operations/writeOn.ts";
import { focusBlockNow } from "../../text/focusBlock.ts";

/** Leads an arrow key on from the first or last row of a table: to the text above it, or to where writing goes on. */
export function leaveTable(cell: HTMLElement, blockId: string, way: "up" | "down"): void {
  if (way === "down") {
    writeOnAt(document, blockId);
    cell.blur();
    return;
  }
  const texts = cell.closest(marks.dragRoot)?.querySelectorAll<HTMLElement>(marks.editable) ?? [];
  const above = [...texts].findLast(
    (text) =>
      text.compareDocumentPosition(cell) === Node.DOCUMENT_POSITION_FOLLOWING && text.checkVisibility(),
  );
  const id = above?.closest<HTMLElement>(`.${marks.shell}`)?.dataset.blockId;
  if (id) focusBlockNow(id, "end");
}
