import type { MarkId } from "../../../model/text/inlineMarks.ts";

/** What a person wants when the browser announces an edit. */
export type BrowserEdit =
  /** `isAtTarget`: not at the selection, but where the browser says. */
  | { kind: "type"; text: string; isAtTarget: boolean }
  | { kind: "mark"; mark: MarkId }
  | { kind: "enter" | "undo" | "none" };

const marksOfCommands: Record<string, MarkId> = {
  formatBold: "bold",
  formatItalic: "italic",
  formatUnderline: "underline",
  formatStrikeThrough: "strike",
};

/** Edits that land elsewhere than at the selection: corrections of a word, letters that change places, and dropped text. */
const editsAtTarget = ["insertReplacementText", "insertTranspose", "insertFromDrop", "deleteByDrag"];

/**
 * Reads an announced edit. Null leaves it to the browser: typing and deleting in a text that is one
 * text node, where it knows spelling, corrections and keyboards best.
 */
export function readBrowserEdit(event: InputEvent, isPlain: boolean): BrowserEdit | null {
  const { inputType, data } = event;
  if (inputType === "insertParagraph") return { kind: "enter" };
  if (inputType === "insertLineBreak") return { kind: "type", text: "\n", isAtTarget: false };
  const mark = marksOfCommands[inputType];
  if (mark) return { kind: "mark", mark };
  // Undo from a menu of the browser; the keys are taken before.
  if (inputType === "historyUndo") return { kind: "undo" };

  const isDeleting = inputType.startsWith("delete");
  const isTyping = inputType === "insertText" || inputType === "insertReplacementText";
  if (isPlain && (isDeleting || (isTyping && !data?.includes("\n")))) return null;
  if (!isDeleting && !inputType.startsWith("insert")) return { kind: "none" };
  const text = isDeleting ? "" : (data ?? event.dataTransfer?.getData("text/plain") ?? "");
  if (!isDeleting && text === "") return { kind: "none" };
  return { kind: "type", text: text.replace(/\r\n?/g, "\n"), isAtTarget: editsAtTarget.includes(inputType) };
}
