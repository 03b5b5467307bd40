/**
 * Puts a text on the clipboard; false when the browser lets nothing be copied. Pages that came over plain
 * http have no clipboard service, only the older command.
 */
export async function copyText(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    return copyAtOnce({ "text/plain": text });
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
