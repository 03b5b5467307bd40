import type { KeyboardEvent } from "react";
import type { MarkId } from "../../../model/text/inlineMarks.ts";
import { isImeKey, keyLetter } from "../../../ui/shortcuts/keyCombos.ts";
import { matchesShortcut } from "../../../ui/shortcuts/shortcutOverrides.ts";
import { forgetPlacedSelection, isInEdgeLine } from "../caret.ts";
import { isAtTextEnd, isAtTextStart } from "../inline/hiddenSpans.ts";
import { subpageOf } from "./subpageOf.ts";
import { openAtCaret, type PressTargets } from "./surfacePress.ts";
import type { TextSurface } from "./TextSurface.ts";

const markShortcuts: readonly MarkId[] = ["bold", "italic", "underline", "strike", "highlight", "code"];
/**
 * With these letters browsers format by themselves, which the stored text knows nothing of. The keys of
 * undo pass: the workspace answers them, and a browser's own undo is refused as an edit.
 */
const browserCommands = ["b", "i", "u"];

function slashKey({ props }: TextSurface, event: KeyboardEvent): (() => void) | undefined {
  if (!props.slashOpen) return undefined;
  if (event.key === "ArrowDown") return () => props.onSlashMove(1);
  if (event.key === "ArrowUp") return () => props.onSlashMove(-1);
  if (event.key === "Enter" || event.key === "Tab") return () => props.onSlashCommit();
  return event.key === "Escape" ? () => props.onSlashClose() : undefined;
}

function textShortcut(
  surface: TextSurface,
  event: KeyboardEvent,
  targets: PressTargets,
): (() => void) | undefined {
  const { nativeEvent } = event;
  // No shortcut is a character alone; this is asked at every letter.
  if (event.key.length === 1 && !event.ctrlKey && !event.metaKey && !event.altKey) return undefined;
  const mark = markShortcuts.find((id) => matchesShortcut(nativeEvent, id));
  if (mark) return () => surface.typing.toggleMark(mark);
  if (matchesShortcut(nativeEvent, "clearFormat")) return () => surface.typing.clearMarks();
  if (matchesShortcut(nativeEvent, "openMention")) return () => openAtCaret(surface, targets);
  const { block, onChange } = surface.props;
  if (block.type === "todo" && matchesShortcut(nativeEvent, "tickTodo")) {
    return () => onChange({ ...block, content: surface.text, checked: !block.checked });
  }
  return undefined;
}

/**
 * Steps out of the marks that end a text: nothing moves on the screen, but what is typed next is
 * plain. Elsewhere the next character leads out of them.
 */
function leaveMarks(surface: TextSurface, event: KeyboardEvent, start: number): boolean {
  const isRtl = getComputedStyle(surface.element).direction === "rtl";
  const isForward = event.key === (isRtl ? "ArrowLeft" : "ArrowRight");
  if (!isForward || event.shiftKey || start === surface.text.length) return false;
  surface.select(surface.text.length);
  return true;
}

/** Keys at the edges of the text lead to other blocks. */
function edgeKey(surface: TextSurface, event: KeyboardEvent): boolean {
  const { key, nativeEvent } = event;
  const { text, props } = surface;
  const { start, end } = surface.selection();
  if (start !== end) return false;
  switch (key) {
    case "Backspace":
      if (!isAtTextStart(text, start)) return false;
      props.onBackspaceAtStart();
      return true;
    case "Delete":
      if (!isAtTextEnd(text, start)) return false;
      props.onDeleteAtEnd();
      return true;
    case "ArrowUp":
    case "ArrowDown": {
      const isMove =
        event.shiftKey ||
        matchesShortcut(nativeEvent, "moveBlockUp") ||
        matchesShortcut(nativeEvent, "moveBlockDown");
      const step = key === "ArrowUp" ? -1 : 1;
      return !isMove && isInEdgeLine(surface.element, step) && props.onArrowOut(step);
    }
    default:
      return isAtTextEnd(text, start) && leaveMarks(surface, event, start);
  }
}

const movingKeys = /^(?:Arrow|Home$|End$|Page)/;
const edgeKeys = ["Backspace", "Delete", "ArrowUp", "ArrowDown", "ArrowLeft", "ArrowRight"];

/** The keys of a text; what is not taken here goes on to the block. */
export function handleSurfaceKey(surface: TextSurface, event: KeyboardEvent, targets: PressTargets): void {
  if (isImeKey(event.nativeEvent)) return;
  const { key } = event;
  if (surface.menuKeys?.(key)) {
    event.preventDefault();
    event.stopPropagation();
    return;
  }
  const makeSubpage = key === "Enter" && !event.shiftKey ? subpageOf(surface) : undefined;
  const action = makeSubpage ?? slashKey(surface, event) ?? textShortcut(surface, event, targets);
  if (action) {
    event.preventDefault();
    action();
    return;
  }
  const hasMod = event.ctrlKey || event.metaKey;
  if (hasMod && !event.altKey && !event.shiftKey && browserCommands.includes(keyLetter(event))) {
    event.preventDefault();
  } else if (key === "Enter" && !event.shiftKey) {
    event.preventDefault();
    surface.enter();
  } else if (edgeKeys.includes(key) && edgeKey(surface, event)) event.preventDefault();
  else if (movingKeys.test(key)) forgetPlacedSelection();
}
