/*
 * Turns each command of the tools bar into an edit of the list, an event to the window or a change
 * of the list's state. The block and the selection are read first, since many commands disturb
 * them, and edits that move the block then put the selection back. After each command a short
 * timer checks whether the text still has the focus and lets go of it if not.
 */
import { createBlock } from "../../model/kinds/textKinds.ts";
import { sendEvent } from "../../platform/windowEvents.ts";
import { slots } from "../../seams/slots.ts";
import type { BlockList, FocusedEditable } from "../blockList.ts";
import { insertAfter, moveBlockBy } from "../list/listEdits.ts";
import { indentBlock } from "../list/nesting.ts";
import { outdentBlocks } from "../list/operations/outdentBlocks.ts";
import { selectionIn } from "../text/caret.ts";
import { focusBlock } from "../text/focusBlock.ts";
import { formatBlock } from "../text/toolbar/formatBlock.ts";
import type { FormatCommand } from "../text/toolbar/formattingActions.ts";
import { recordMeeting } from "./recordMeeting.ts";

export type BlockCommand =
  | FormatCommand
  | "ai"
  | "add"
  | "undo"
  | "comment"
  | "mention"
  | "delete"
  | "indent"
  | "outdent"
  | "up"
  | "down"
  | "dismiss"
  | "dictate"
  | "dictatePolished"
  | "meeting";

/** Until the workspace has stepped back and drawn itself. */
const undoDelayMs = 30;
/** Until the focus has settled after a command. */
const focusDelayMs = 60;

/** Types an "@" as a key would, so that the menu of mentions opens. */
function typeMention(element: HTMLElement, start: number): void {
  // At offset 0 there is no character before, so a plain "@" is typed. After "Hi" at 2 a space
  // goes first, giving "Hi @", and after "Hi " at 3 it does not.
  const before = element.textContent?.charAt(start - 1) ?? "";
  element.focus();
  document.execCommand("insertText", false, /\S/.test(before) ? " @" : "@");
}

/** Carries out a command of the tools bar on the block that is being written. */
export function runBlockCommand(list: BlockList, command: BlockCommand, target: FocusedEditable): void {
  const { id, element } = target;
  const block = list.find(id);
  if (!block) return;
  const { start, end } = selectionIn(element);
  // An edit that changes no block and only carries the focus. It reads `list.blocks` when called,
  // so it must follow the edit it belongs to.
  const selectAgain = () => void list.edit({ blocks: list.blocks, focus: { id, at: [start, end] } });

  switch (command) {
    case "ai":
      sendEvent("norvi:open-ai", { blockId: id, element });
      break;
    case "add": {
      const fresh = createBlock("paragraph", "/");
      // The new block already holds the "/", so the slash menu is set by hand with an empty query
      // at offset 0, and only if the edit went through.
      if (list.edit(insertAfter(list.blocks, id, fresh)))
        list.fx.setSlash({ blockId: fresh.id, query: "", index: 0, at: 0 });
      break;
    }
    case "undo":
      sendEvent("norvi:undo");
      // The event gives nothing to wait for, so a timer puts the caret back, at the offsets from
      // before the undo. It goes by the block's id, not by the old element.
      setTimeout(() => focusBlock(id, [start, end]), undoDelayMs);
      break;
    case "comment":
      sendEvent("norvi:open-comments");
      break;
    case "mention":
      typeMention(element, start);
      break;
    case "delete":
      list.fx.removeBlock(id);
      break;
    case "indent":
      if (list.edit(indentBlock(list.blocks, id))) selectAgain();
      break;
    case "outdent":
      outdentBlocks(list, [block.id], start);
      break;
    case "up":
    case "down":
      if (list.edit(moveBlockBy(list.blocks, id, command === "up" ? -1 : 1))) selectAgain();
      break;
    case "dismiss":
      element.blur();
      break;
    case "dictate":
    case "dictatePolished": {
      const polished = command === "dictatePolished";
      if (slots.voice.value) list.set({ popover: { kind: "recorder", blockId: id, at: start, polished } });
      break;
    }
    case "meeting":
      recordMeeting(list, id, start);
      break;
    // What remains are the format commands, and the compiler has narrowed `command` to them here.
    default:
      formatBlock(list, command, { blockId: id, start, end });
  }
  setTimeout(() => {
    // Takes the focus as it is by then, not as it was at the press. After "dismiss" the text is no
    // longer the active element, so this becomes null and the bar disappears.
    list.fx.setFocused((focused) => (focused?.element === document.activeElement ? focused : null));
  }, focusDelayMs);
}
