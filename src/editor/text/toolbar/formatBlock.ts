import type { ColorName } from "../../../model/colors.ts";
import { isMarkedText } from "../../../model/kinds/blockKinds.ts";
import type { TextBlock } from "../../../model/records.ts";
import type { MarkId } from "../../../model/text/inlineMarks.ts";
import { flattenInlineMarks } from "../../../model/text/markedChars.ts";
import {
  clearColorFamily,
  clearInlineMarks,
  type MarkedSelection,
  toggleInlineMark,
} from "../../../model/text/markedText.ts";
import type { BlockList } from "../../blockList.ts";
import { rememberSelection } from "../caretMemory.ts";
import { keepCaret } from "../inline/editText.ts";
import { focusedSurface } from "../surface/TextSurface.ts";
import type { FormatCommand } from "./formattingActions.ts";

/** Selected text of a block, as offsets in what is stored. */
interface TextRange {
  blockId: string;
  start: number;
  end: number;
}

function marked(list: BlockList, blockId: string): TextBlock | null {
  const block = list.find(blockId);
  return block && isMarkedText(block) ? block : null;
}

/** The text that a command is about to change; undo will select the same in it again. */
function textToChange(list: BlockList, { blockId, start, end }: TextRange): string | undefined {
  const block = marked(list, blockId);
  if (block) rememberSelection(block, start, end);
  return block?.content;
}

/** Gives a block its new text and selects there what was selected. */
export function writeText(list: BlockList, blockId: string, result: MarkedSelection | null): boolean {
  const block = marked(list, blockId);
  if (!block || !result) return false;
  const blocks = list.blocks.map((other) => (other === block ? { ...block, content: result.text } : other));
  return list.edit({ blocks, focus: { id: blockId, at: [result.start, result.end] } });
}

/** Carries out a command of the toolbars on a text; false when it changed nothing. */
export function formatBlock(list: BlockList, command: FormatCommand, range: TextRange): boolean {
  const { blockId, start, end } = range;
  const text = textToChange(list, range);
  if (text === undefined) return false;
  if (command === "format:link") {
    list.set({ popover: { kind: "link", text, ...range } });
    return true;
  }
  const mark = command === "format:clear" ? null : (command.slice("format:".length) as MarkId);
  // At a caret it is the text itself that knows how typing goes on.
  const surface = start === end ? focusedSurface() : undefined;
  if (surface?.props.block.id === blockId) {
    if (mark) surface.typing.toggleMark(mark);
    else surface.typing.clearMarks();
    return true;
  }
  const result = mark ? toggleInlineMark(text, start, end, mark) : clearInlineMarks(text, start, end);
  return writeText(list, blockId, keepCaret(text, start, end, result));
}

/** Colours a text or its ground; no colour gives it the usual one again. */
export function colorText(
  list: BlockList,
  family: "text" | "bg",
  color: ColorName | undefined,
  range: TextRange,
) {
  const { blockId, start, end } = range;
  const text = textToChange(list, range);
  if (text === undefined) return false;
  const result = color
    ? toggleInlineMark(text, start, end, `${family}-${color}`)
    : clearColorFamily(text, start, end, family);
  return writeText(list, blockId, result);
}

/** The marks that all of a selection carries. */
export function marksOf(text: string, start: number, end: number): ReadonlySet<MarkId> {
  const { chars, plainAt } = flattenInlineMarks(text);
  const selected = chars
    .slice(plainAt[start], plainAt[end])
    .filter((char) => !char.part && char.ch.trim() !== "");
  const [first, ...rest] = selected;
  return new Set([...(first?.marks ?? [])].filter((mark) => rest.every((char) => char.marks.has(mark))));
}
