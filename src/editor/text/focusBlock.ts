import { findBlockElement, marks } from "../../seams/blockMarks.ts";
import type { CaretWish } from "../blockList.ts";
import { setCaretOffset, setSelectionOffsets } from "./caret.ts";

function placeCaret(editable: HTMLElement, at: CaretWish): void {
  editable.focus();
  const [start, end] = typeof at === "object" ? at : [at, at];
  if (editable instanceof HTMLTextAreaElement) {
    const inText = (place: number | "end") =>
      place === "end" ? editable.value.length : Math.min(place, editable.value.length);
    editable.setSelectionRange(inText(start), inText(end));
  } else if (start === "end" || end === "end") setCaretOffset(editable, "end");
  else setSelectionOffsets(editable, start, end);
}

interface FocusWish {
  id: string;
  at: CaretWish;
  /** Whether the change that asked for it is on the screen. Until then the block may be its old self. */
  isDrawn(): boolean;
}

let wished: FocusWish | null = null;
let timer: ReturnType<typeof setTimeout> | undefined;
/** So often a wish waits for its change; after that the change has been refused. */
const longestWait = 20;

/**
 * Moves the caret into a block as soon as the change that asks for it is drawn. A later wish replaces
 * an earlier one; a block that does not appear is let go.
 */
export function focusBlock(id: string, at: CaretWish = "end", isDrawn?: () => boolean): void {
  const wish: FocusWish = { id, at, isDrawn: isDrawn ?? (() => true) };
  wished = wish;
  if (isDrawn?.()) settleFocus();
  clearTimeout(timer);
  const look = (turns: number) => {
    if (wished !== wish) return;
    if (!wish.isDrawn() && turns > 0) {
      timer = setTimeout(look, 0, turns - 1);
      return;
    }
    fulfil(wish);
    wished = null;
  };
  timer = setTimeout(look, 0, longestWait);
}

function fulfil({ id, at }: FocusWish): boolean {
  const editable = findBlockElement(document, id)?.querySelector<HTMLElement>(marks.editable);
  if (editable) placeCaret(editable, at);
  return editable !== undefined && editable !== null;
}

/** Moves the caret into a block that is on the screen already. */
export function focusBlockNow(id: string, at: CaretWish = "end"): void {
  focusBlock(id, at, () => true);
}

/** Fulfils the wish now when its block is there; called when a page has been drawn. */
export function settleFocus(): void {
  const wish = wished;
  if (!wish?.isDrawn()) return;
  // Taking the focus may itself ask for another.
  wished = null;
  if (!fulfil(wish)) wished ??= wish;
}
