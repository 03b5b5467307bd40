import { isByFinger } from "../../../ui/isByFinger.ts";

/** Lets people go on in the message box: the button or menu that they used is gone. */
export function focusComposer(): void {
  if (!isByFinger()) document.querySelector<HTMLElement>(".agent-panel textarea")?.focus();
}
