import { markdownFile, markdownFileName } from "../../model/export/markdownFile.ts";
import type { PageMap } from "../../model/pageMap.ts";
import type { Page } from "../../model/records.ts";
import { downloadBlob } from "../../store/files/downloadBlob.ts";
import type { ShowToast } from "../../ui/Notice.tsx";

/** Hands a page, or a row shown as one, to the person as a Markdown file. */
export async function exportMarkdown(
  { title, blocks }: Page,
  pages: PageMap,
  showToast: ShowToast,
): Promise<void> {
  const { text, leftOut } = markdownFile(title, blocks, pages);
  await downloadBlob(new Blob([text], { type: "text/markdown;charset=utf-8" }), markdownFileName(title));
  if (leftOut === 1) showToast("Page exported, but 1 picture could not be included", "error");
  if (leftOut > 1) showToast(`Page exported, but ${leftOut} pictures could not be included`, "error");
}
