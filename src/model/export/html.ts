import type { PageMap } from "../pageMap.ts";
import type { Block, Page } from "../records.ts";
import { directionSign } from "../text/textDirection.ts";
import { inlineTextToHtml } from "./inlineHtml.ts";
import { renderBlocksMarkdown } from "./markdown.ts";
import type { HtmlRendering, PageAddress } from "./writtenKind.ts";
import { writtenKindOf } from "./writtenKinds.ts";

/** Blocks as HTML: for other programs, or with the addresses of a site's pages for its own style sheet. */
export function renderBlocksHtml(blocks: readonly Block[], pages: PageMap, addressOf?: PageAddress): string {
  const rendering: HtmlRendering = {
    pages,
    addressOf,
    // On a site a line has the direction of its first letter.
    words: (text) => (addressOf ? directionSign(text) : "") + inlineTextToHtml(text, addressOf),
    inner: (list = []) => listToHtml(list, rendering),
  };
  return rendering.inner(blocks);
}

/** Neighbouring items share one list; to-dos stand among bullets. */
function listToHtml(blocks: readonly Block[], rendering: HtmlRendering): string {
  let html = "";
  let open = "";
  const turnTo = (tag: string) => {
    if (tag === open) return;
    html += (open && `</${open}>`) + (tag && `<${tag}>`);
    open = tag;
  };
  for (const block of blocks) {
    const kind = writtenKindOf(block);
    turnTo(kind.htmlList ?? "");
    html += kind.html(block, rendering);
  }
  turnTo("");
  return html;
}

export function pageToHtml(page: Pick<Page, "blocks">, pages: PageMap, addressOf: PageAddress): string {
  return renderBlocksHtml(page.blocks, pages, addressOf);
}

/** Copied blocks as other programs take them. */
export function exportBlocks(blocks: readonly Block[], pages: PageMap): { text: string; html: string } {
  return { text: renderBlocksMarkdown(blocks, pages).join("\n"), html: renderBlocksHtml(blocks, pages) };
}
