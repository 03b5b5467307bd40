import { exportBlocks } from "../../../model/export/html.ts";
import type { PageMap } from "../../../model/pageMap.ts";
import type { Block } from "../../../model/records.ts";
import { blocksClipboardType } from "../../contract.ts";

/**
 * Puts blocks on the clipboard: as text and HTML for other programs, and as records, so that they come
 * back whole. False when the browser let nothing be copied.
 */
export async function copyBlocks(blocks: readonly Block[], pages: PageMap = {}): Promise<boolean> {
  const { text, html } = exportBlocks(blocks, pages);
  let isCopied = false;
  const fill = (event: ClipboardEvent) => {
    if (!event.clipboardData) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    event.clipboardData.setData("text/plain", text);
    event.clipboardData.setData("text/html", html);
    event.clipboardData.setData(blocksClipboardType, JSON.stringify(blocks));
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
  if (isCopied) return true;
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    return false;
  }
}
