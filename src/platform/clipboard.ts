/**
 * Puts a text on the clipboard; false when the browser lets nothing be copied. Pages that came over plain
 * http have no clipboard service, only the older command. A text that is still being made, as a link that the server
 * gives, is handed over as a promise: some browsers refuse what comes later than the press. When it fails, so does this.
 */
export async function copyText(text: string | Promise<string>): Promise<boolean> {
  try {
    if (typeof text === "string") await navigator.clipboard.writeText(text);
    else {
      const blob = text.then((made) => new Blob([made], { type: "text/plain" }));
      await navigator.clipboard.write([new ClipboardItem({ "text/plain": blob })]);
    }
    return true;
  } catch {
    return copyAtOnce({ "text/plain": await text });
  }
}

/** Puts one thing on the clipboard in several forms, by their types, within this call. */
export function copyAtOnce(forms: Record<string, string>): boolean {
  let isCopied = false;
  const fill = (event: ClipboardEvent) => {
    if (!event.clipboardData) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    for (const [type, content] of Object.entries(forms)) event.clipboardData.setData(type, content);
    isCopied = true;
  };
  // Without selected text the command is off, unless somebody says that there is something to copy.
  const allow = (event: Event) => event.preventDefault();
  document.addEventListener("beforecopy", allow, true);
  document.addEventListener("copy", fill, true);
  try {
    document.execCommand("copy");
  } finally {
    document.removeEventListener("beforecopy", allow, true);
    document.removeEventListener("copy", fill, true);
  }
  return isCopied;
}
