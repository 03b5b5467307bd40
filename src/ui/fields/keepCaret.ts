import { carryOffset } from "../../model/merge/carryOffset.ts";

const isField = (element: Element | null | undefined): element is HTMLInputElement | HTMLTextAreaElement =>
  element != null && (element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement);

/**
 * Browsers put the caret behind a text that a field is given from outside. Called before news of others are
 * drawn, this leads it back to the words where the person writes.
 */
export function keepCaret(): void {
  const field = globalThis.document?.activeElement;
  if (!isField(field) || field.selectionStart === null) return;
  const { value, selectionStart: start, selectionEnd, selectionDirection } = field;
  const restore = () => {
    if (field.value === value || field !== document.activeElement) return;
    const at = (offset: number) => carryOffset(value, field.value, offset);
    field.setSelectionRange(at(start), at(selectionEnd ?? start), selectionDirection ?? undefined);
  };
  // What is told now is drawn in the next microtask, whoever asked for one first, and before the next key.
  queueMicrotask(() => queueMicrotask(restore));
}
