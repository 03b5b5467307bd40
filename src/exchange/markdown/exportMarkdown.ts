import { markdownFileName, pageMarkdown } from "../../model/export/markdown.ts";
import type { PageMap } from "../../model/pageMap.ts";
import type { Page } from "../../model/records.ts";
import { downloadBlob } from "../../store/files/downloadBlob.ts";

/** Hands a page, or a row shown as one, to the person as a Markdown file. */
export function exportMarkdown({ title, blocks }: Page, pages: PageMap): Promise<void> {
  const text = pageMarkdown(title, blocks, pages);
  return downloadBlob(new Blob([text], { type: "text/markdown;charset=utf-8" }), markdownFileName(title));
}
