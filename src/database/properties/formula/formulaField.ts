import { directionMark, withDirectionMarks } from "../../../formula/editing/directionMarks.ts";

const steps: Readonly<Record<string, number>> = { Backspace: -1, ArrowLeft: -1, Delete: 1, ArrowRight: 1 };

/** Writes at the caret, or over what is selected, as if it were typed: so undo takes it back. */
export function typeIntoField(text: string): void {
  document.execCommand("insertText", false, withDirectionMarks(text));
}

/** After something was typed: marks the end of an Arabic text. */
export function markTypedText(
  { value, selectionStart }: HTMLTextAreaElement,
  { inputType, isComposing }: InputEvent,
): void {
  if (isComposing || !inputType.startsWith("insert") || value.charAt(selectionStart) === directionMark)
    return;
  const before = value.slice(0, selectionStart);
  if (!before.endsWith(directionMark) && withDirectionMarks(before).endsWith(directionMark)) {
    document.execCommand("insertText", false, directionMark);
  }
}

/** Before a key moves the caret or deletes a letter: steps over a mark, which nobody sees. */
export function stepOverMark(field: HTMLTextAreaElement, key: string): void {
  const step = steps[key];
  const { selectionStart: caret, selectionEnd, value } = field;
  if (!step || caret !== selectionEnd) return;
  if (value.charAt(step < 0 ? caret - 1 : caret) === directionMark)
    field.setSelectionRange(caret + step, caret + step);
}
