import type { Page } from "../../model/records.ts";
import { lazyCode } from "../../ui/lazyPart.tsx";
import { useScreen } from "./screenContext.ts";

const markdown = lazyCode(() => import("../../exchange/markdown/exportMarkdown.ts"));

/** Writes the selected page, or a row shown as one, to a Markdown file. */
export function useMarkdownExport(): (page?: Page) => void {
  const { pages, selectedId, showToast } = useScreen();
  return (page = pages()[selectedId()]) => {
    if (!page) return;
    markdown
      .fetch()
      .then(({ exportMarkdown }) => exportMarkdown(page, pages(), showToast))
      .catch(() => showToast("The page could not be exported.", "error"));
  };
}
