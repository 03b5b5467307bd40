import type { PageMap } from "../pageMap.ts";
import type { Block, ButtonBlock, EmbedBlock, ImageBlock, Page, PageLinkBlock } from "../records.ts";
import { linkHost, normalizeLink } from "../text/links.ts";
import { databaseTable, pageLinkText, textIcon } from "./databaseTable.ts";
import { escapeHtmlQuoted, inlineTextToHtml, linkHtml } from "./inlineHtml.ts";
import { renderBlocksMarkdown } from "./markdown.ts";

/*
 * Blocks as HTML, for the clipboard and for published pages. Only addresses that passed `normalizeLink`,
 * pages of the site and pictures ever become attributes.
 */

/** The address of a page within a published site; nothing for a page that is not part of it. */
export type PageAddress = (pageId: string) => string | undefined;

interface Rendering {
  pages: PageMap;
  /** Set for published pages: their style sheet lays out what other programs could not. */
  addressOf?: PageAddress;
}

const paragraph = (html: string) => (html ? `<p>${html}</p>` : "");
const isShownPicture = (address: string) => /^(https?:|data:image\/)/i.test(address);

export function tableToHtml(
  rows: readonly (readonly string[])[],
  hasHead: boolean,
  hasHeadColumn = false,
): string {
  if (rows.length === 0) return "";
  const cell = (tag: "th" | "td", text: string) => `<${tag}>${inlineTextToHtml(text)}</${tag}>`;
  const [first = []] = rows;
  const head = hasHead ? `<thead><tr>${first.map((text) => cell("th", text)).join("")}</tr></thead>` : "";
  const body = (hasHead ? rows.slice(1) : rows)
    .map((row) => row.map((text, index) => cell(hasHeadColumn && index === 0 ? "th" : "td", text)).join(""))
    .map((cells) => `<tr>${cells}</tr>`)
    .join("");
  return `<table>${head}<tbody>${body}</tbody></table>`;
}

function cardLink(className: string, href: string, icon: string, text: string, second = ""): string {
  const sub = second && `<span class="card-sub">${escapeHtmlQuoted(second)}</span>`;
  const words = `<span class="card-text"><span>${escapeHtmlQuoted(text)}</span>${sub}</span>`;
  const content = `<span class="card-icon">${escapeHtmlQuoted(icon)}</span>${words}<span class="card-arrow">→</span>`;
  return linkHtml(href, content, className);
}

function imageToHtml({ dataUrl, alt, caption, width, alignment }: ImageBlock): string {
  if (!isShownPicture(dataUrl)) return paragraph(escapeHtmlQuoted(caption));
  const margins = { left: "0 auto", right: "auto 0", center: "auto" };
  const margin = margins[alignment] ?? "auto";
  const style = width < 100 ? ` style="width:${Number(width)}%;margin-inline:${margin}"` : "";
  const note = caption && `<figcaption>${escapeHtmlQuoted(caption)}</figcaption>`;
  return `<figure${style}><img src="${escapeHtmlQuoted(dataUrl)}" alt="${escapeHtmlQuoted(alt)}">${note}</figure>`;
}

function embedToHtml({ url, caption }: EmbedBlock, { addressOf }: Rendering): string {
  if (!url) return "";
  const href = normalizeLink(url);
  if (addressOf)
    return href ? cardLink("link-card", href, "🔗", caption || linkHost(url), linkHost(url)) : "";
  const text = escapeHtmlQuoted(caption || url);
  return paragraph(href ? linkHtml(href, text) : text);
}

function pageLinkToHtml(block: PageLinkBlock, { pages, addressOf }: Rendering): string {
  const href = addressOf?.(block.pageId);
  if (!href) return paragraph(escapeHtmlQuoted(pageLinkText(block, pages)));
  const page = pages[block.pageId];
  return cardLink("page-card", href, textIcon(page?.icon) || "📄", page?.title || "Untitled");
}

function buttonToHtml({ actions = [], label }: ButtonBlock, { addressOf }: Rendering): string {
  const action = actions.find((candidate) => candidate.kind === "open");
  if (!action || !label.trim()) return "";
  const href = action.pageId ? addressOf?.(action.pageId) : normalizeLink(action.url);
  return href ? paragraph(linkHtml(href, escapeHtmlQuoted(label), addressOf ? "site-button" : "")) : "";
}

function blockToHtml(block: Block, rendering: Rendering): string {
  const { addressOf } = rendering;
  const inner = (blocks: readonly Block[] = []) => listToHtml(blocks, rendering);
  const boxed = (table: string) => (addressOf && table ? `<div class="table-wrap">${table}</div>` : table);
  switch (block.type) {
    case "heading1":
    case "heading2":
    case "heading3": {
      const tag = `h${block.type.at(-1)}`;
      return `<${tag}>${inlineTextToHtml(block.content)}</${tag}>`;
    }
    case "quote":
      return `<blockquote><p>${inlineTextToHtml(block.content)}</p></blockquote>`;
    case "callout": {
      const icon = escapeHtmlQuoted(block.calloutIcon || "💡");
      const text = inlineTextToHtml(block.content);
      if (!addressOf) return `<blockquote><p>${icon} ${text}</p></blockquote>`;
      const words = `<div><p>${text}</p>${inner(block.children)}</div>`;
      return `<blockquote class="callout"><span class="callout-icon">${icon}</span>${words}</blockquote>`;
    }
    case "toggle":
      return `<details><summary>${inlineTextToHtml(block.content)}</summary>${inner(block.children)}</details>`;
    case "code":
      return `<pre><code>${escapeHtmlQuoted(block.content)}</code></pre>`;
    case "equation":
      return block.expression && `<pre><code>${escapeHtmlQuoted(block.expression)}</code></pre>`;
    case "divider":
      return "<hr>";
    case "table":
      return boxed(tableToHtml(block.rows, block.headerRow === true, block.headerColumn));
    case "image":
      return imageToHtml(block);
    case "embed":
      return embedToHtml(block, rendering);
    case "page":
      return pageLinkToHtml(block, rendering);
    case "columns": {
      const columns = block.columns.map((column) => inner(column.blocks));
      if (!addressOf) return columns.join("");
      const share = (width?: number) => (typeof width === "number" && width > 0 ? width : 1);
      const tracks = block.columns.map((column) => `minmax(0,${share(column.width)}fr)`).join(" ");
      const boxes = columns.map((html) => `<div>${html}</div>`).join("");
      return `<div class="columns" style="--columns:${tracks}">${boxes}</div>`;
    }
    case "database": {
      const title = block.title && `<p><strong>${escapeHtmlQuoted(block.title)}</strong></p>`;
      return title + boxed(tableToHtml(databaseTable(block), true));
    }
    case "file":
      return (
        paragraph(block.name && `📎 ${escapeHtmlQuoted(block.name)}`) +
        paragraph(escapeHtmlQuoted(block.transcript ?? ""))
      );
    case "addon":
      if (block.preview && isShownPicture(block.preview))
        return `<img src="${escapeHtmlQuoted(block.preview)}" alt="">`;
      return paragraph(escapeHtmlQuoted(block.text ?? ""));
    case "button":
      return buttonToHtml(block, rendering);
    case "toc":
    case "breadcrumb":
    case "view":
      return "";
    default:
      return `<p>${inlineTextToHtml(block.content) || "<br>"}</p>`;
  }
}

/** Neighbouring items share one list; to-dos stand among bullets. */
function listToHtml(blocks: readonly Block[], rendering: Rendering): string {
  let html = "";
  let open = "";
  const turnTo = (tag: string) => {
    if (tag === open) return;
    html += (open && `</${open}>`) + (tag && `<${tag}>`);
    open = tag;
  };
  for (const block of blocks) {
    if (block.type !== "bulleted" && block.type !== "numbered" && block.type !== "todo") {
      turnTo("");
      html += blockToHtml(block, rendering);
      continue;
    }
    turnTo(block.type === "numbered" ? "ol" : "ul");
    const isChecked = block.type === "todo" && block.checked;
    const box =
      block.type === "todo" ? `<input type="checkbox" disabled${isChecked ? " checked" : ""}> ` : "";
    html += `<li>${box}${inlineTextToHtml(block.content)}${listToHtml(block.children ?? [], rendering)}</li>`;
  }
  turnTo("");
  return html;
}

/** Blocks as HTML: for other programs, or with the addresses of a site's pages for its own style sheet. */
export function renderBlocksHtml(blocks: readonly Block[], pages: PageMap, addressOf?: PageAddress): string {
  return listToHtml(blocks, { pages, addressOf });
}

export function pageToHtml(page: Pick<Page, "blocks">, pages: PageMap, addressOf: PageAddress): string {
  return renderBlocksHtml(page.blocks, pages, addressOf);
}

/** Copied blocks as other programs take them. */
export function exportBlocks(blocks: readonly Block[], pages: PageMap): { text: string; html: string } {
  return { text: renderBlocksMarkdown(blocks, pages).join("\n"), html: renderBlocksHtml(blocks, pages) };
}
