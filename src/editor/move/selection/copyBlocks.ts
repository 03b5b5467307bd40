import type { PageMap } from "../../../model/pageMap.ts";
import type { Block } from "../../../model/records.ts";
import { copyAtOnce, copyText } from "../../../platform/clipboard.ts";
import { blocksClipboardType } from "../../../seams/blockMarks.ts";
import { lazyCode } from "../../../ui/lazyPart.tsx";

const writing = lazyCode(() => import("../../../model/export/html.ts"), { isUrgent: true, texts: "none" });

/** To be called before somebody can copy: browsers let nothing be copied long after the key. */
export const prepareCopying = () => void writing.fetch().catch(() => {});

/**
 * Puts blocks on the clipboard: as text and HTML for other programs, and as records, so that they come
 * back whole. False when the browser let nothing be copied.
 */
export async function copyBlocks(blocks: readonly Block[], pages: PageMap = {}): Promise<boolean> {
  const { exportBlocks } = writing.part ?? (await writing.fetch());
  const { text, html } = exportBlocks(blocks, pages);
  const forms = { "text/plain": text, "text/html": html, [blocksClipboardType]: JSON.stringify(blocks) };
  return copyAtOnce(forms) || copyText(text);
}
