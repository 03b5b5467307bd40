import type { BlockOf } from "../kinds/blockKind.ts";
import { isKnownKind } from "../kinds/blockKinds.ts";
import { pictureDescription } from "../media/pictureDescription.ts";
import type {
  AddonBlock,
  Block,
  BlockType,
  ButtonBlock,
  ColumnsBlock,
  DatabaseBlock,
  EmbedBlock,
  FileBlock,
  ImageBlock,
  PageLinkBlock,
} from "../records.ts";
import { linkHost, normalizeLink } from "../text/links.ts";
import { databaseTable, pageLinkText, textIcon } from "./databaseTable.ts";
import { cardLink, isShownPicture, paragraphHtml, scrollingTable } from "./htmlParts.ts";
import { escapeHtmlQuoted, linkHtml } from "./inlineHtml.ts";
import { markdownTable, tableToHtml } from "./tables.ts";
import type { WrittenKind } from "./writtenKind.ts";
import { writtenTexts } from "./writtenTexts.ts";

/** For kinds that only show something of the page around them, or of another one. */
const leftAway: WrittenKind = { markdown: () => [], html: () => "" };

const pageLink: WrittenKind<PageLinkBlock> = {
  markdown: (block, { pages }) => [pageLinkText(block, pages)],
  html: (block, { pages, addressOf }) => {
    const href = addressOf?.(block.pageId);
    if (href === null) return "";
    if (!href) return paragraphHtml(escapeHtmlQuoted(pageLinkText(block, pages)));
    const page = pages[block.pageId];
    return cardLink("page-card", href, textIcon(page?.icon) || "📄", page?.title || "Untitled");
  },
};

const image: WrittenKind<ImageBlock> = {
  markdown: (block) => {
    const { caption, dataUrl } = block;
    const alt = pictureDescription(block) || caption;
    return [/^https?:/i.test(dataUrl) ? `![${alt}](${dataUrl})` : "", caption].filter(Boolean);
  },
  html: (block) => {
    const { dataUrl, caption, width, alignment } = block;
    if (!isShownPicture(dataUrl)) return paragraphHtml(escapeHtmlQuoted(caption));
    const margins = { left: "0 auto", right: "auto 0", center: "auto" };
    const margin = margins[alignment] ?? "auto";
    const style = width < 100 ? ` style="width:${Number(width)}%;margin-inline:${margin}"` : "";
    const note = caption && `<figcaption>${escapeHtmlQuoted(caption)}</figcaption>`;
    return `<figure${style}><img src="${escapeHtmlQuoted(dataUrl)}" alt="${escapeHtmlQuoted(pictureDescription(block))}">${note}</figure>`;
  },
};

const embed: WrittenKind<EmbedBlock> = {
  markdown: ({ url, caption }) => {
    if (!url) return [];
    return [caption ? `[${caption}](${url})` : url];
  },
  html: ({ url, caption }, { addressOf }) => {
    if (!url) return "";
    const href = normalizeLink(url);
    if (addressOf)
      return href ? cardLink("link-card", href, "🔗", caption || linkHost(url), linkHost(url)) : "";
    const label = escapeHtmlQuoted(caption || url);
    return paragraphHtml(href ? linkHtml(href, label) : label);
  },
};

const file: WrittenKind<FileBlock> = {
  markdown: ({ name, transcript }) => [name && `📎 ${name}`, transcript ?? ""].filter(Boolean),
  html: ({ name, transcript }) =>
    paragraphHtml(name && `📎 ${escapeHtmlQuoted(name)}`) + paragraphHtml(escapeHtmlQuoted(transcript ?? "")),
};

const button: WrittenKind<ButtonBlock> = {
  markdown: () => [],
  html: ({ actions = [], label }, { addressOf }) => {
    const action = actions.find((candidate) => candidate.kind === "open");
    if (!action || !label.trim()) return "";
    const href = action.pageId ? addressOf?.(action.pageId) : normalizeLink(action.url);
    return href ? paragraphHtml(linkHtml(href, escapeHtmlQuoted(label), addressOf ? "site-button" : "")) : "";
  },
};

const columns: WrittenKind<ColumnsBlock> = {
  markdown: (block, { inner }) => block.columns.flatMap(({ blocks }) => inner(blocks)),
  html: (block, { addressOf, inner }) => {
    const contents = block.columns.map(({ blocks }) => inner(blocks));
    if (!addressOf) return contents.join("");
    const share = (width?: number) => (typeof width === "number" && width > 0 ? width : 1);
    const tracks = block.columns.map(({ width }) => `minmax(0,${share(width)}fr)`).join(" ");
    const boxes = contents.map((html) => `<div>${html}</div>`).join("");
    return `<div class="columns" style="--columns:${tracks}">${boxes}</div>`;
  },
};

const database: WrittenKind<DatabaseBlock> = {
  markdown: (block) => [...(block.title ? [block.title] : []), ...markdownTable(databaseTable(block), true)],
  html: (block, { addressOf, words }) => {
    const title = block.title && `<p><strong>${escapeHtmlQuoted(block.title)}</strong></p>`;
    const isPublished = addressOf !== undefined;
    const table = tableToHtml(databaseTable(block, isPublished), true, false, words);
    return title + scrollingTable(table, isPublished);
  },
};

const addon: WrittenKind<AddonBlock> = {
  markdown: (block) => (block.text ? block.text.split(/\r?\n/) : []),
  html({ preview, text = "" }, { addressOf }) {
    if (!preview || !isShownPicture(preview)) return paragraphHtml(escapeHtmlQuoted(text));
    // Sites with a dark ground turn its dark lines into light ones, as the interface does.
    const mark = addressOf ? ' class="drawing"' : "";
    return `<img${mark} src="${escapeHtmlQuoted(preview)}" alt="">`;
  },
};

/** Every kind of block as other programs and the readers of a site get it. */
const writtenKinds: { readonly [Type in BlockType]: WrittenKind<BlockOf<Type>> } = {
  ...writtenTexts,
  // Right below a text it would make that a heading.
  divider: { markdown: () => ["", "---"], html: () => "<hr>" },
  toc: leftAway,
  breadcrumb: leftAway,
  page: pageLink,
  image,
  embed,
  file,
  equation: {
    markdown: ({ expression }) => (expression ? ["$$", expression, "$$"] : []),
    html: ({ expression }) => expression && `<pre><code>${escapeHtmlQuoted(expression)}</code></pre>`,
  },
  table: {
    markdown: ({ rows, headerRow }) => markdownTable(rows, headerRow === true),
    html: ({ rows, headerRow, headerColumn }, { addressOf, words }) =>
      scrollingTable(tableToHtml(rows, headerRow === true, headerColumn === true, words), !!addressOf),
  },
  button,
  columns,
  database,
  view: leftAway,
  addon,
};

/** Kinds of later versions are written as texts, as they are shown. */
export const writtenKindOf = ({ type }: Pick<Block, "type">): WrittenKind =>
  (isKnownKind(type) ? writtenKinds[type] : writtenKinds.paragraph) as WrittenKind;
