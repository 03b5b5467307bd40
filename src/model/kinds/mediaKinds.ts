import { cardLink, isShownPicture, paragraphHtml } from "../export/htmlParts.ts";
import { escapeHtmlQuoted, linkHtml } from "../export/inlineHtml.ts";
import { newId } from "../ids.ts";
import type { EmbedBlock, FileBlock, ImageBlock } from "../records.ts";
import { linkHost, normalizeLink } from "../text/links.ts";
import { type BlockKind, changeMedia, mapChildMedia, withFields, withoutText } from "./blockKind.ts";
import { number, text } from "./shapes.ts";

export const imageKind: BlockKind<ImageBlock> = {
  ...withoutText,
  make: () => ({
    id: newId("image"),
    type: "image",
    dataUrl: "",
    fileName: "",
    caption: "",
    alt: "",
    width: 100,
    alignment: "center",
  }),
  shape: () => ({ dataUrl: text, fileName: text, caption: text, alt: text, width: number, alignment: text }),
  mapMedia: (block, change) => withFields(block, { dataUrl: changeMedia(block.dataUrl, change) }),
  lines: ({ caption }) => [caption],
  searchParts: ({ caption, alt, fileName }) => [{ texts: [caption, alt, fileName] }],
  markdown: ({ alt, caption, dataUrl }) =>
    [/^https?:/i.test(dataUrl) ? `![${alt || caption}](${dataUrl})` : "", caption].filter(Boolean),
  html: ({ dataUrl, alt, caption, width, alignment }) => {
    if (!isShownPicture(dataUrl)) return paragraphHtml(escapeHtmlQuoted(caption));
    const margins = { left: "0 auto", right: "auto 0", center: "auto" };
    const margin = margins[alignment] ?? "auto";
    const style = width < 100 ? ` style="width:${Number(width)}%;margin-inline:${margin}"` : "";
    const note = caption && `<figcaption>${escapeHtmlQuoted(caption)}</figcaption>`;
    return `<figure${style}><img src="${escapeHtmlQuoted(dataUrl)}" alt="${escapeHtmlQuoted(alt)}">${note}</figure>`;
  },
};

export const embedKind: BlockKind<EmbedBlock> = {
  ...withoutText,
  make: () => ({ id: newId("embed"), type: "embed", url: "", caption: "" }),
  shape: () => ({ url: text, caption: text }),
  mapMedia: mapChildMedia,
  lines: ({ caption, url }) => [caption, url],
  searchParts: ({ caption, url }) => [{ texts: [caption, url] }],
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

export const fileKind: BlockKind<FileBlock> = {
  ...withoutText,
  make: () => ({ id: newId("file"), type: "file", fileId: "", name: "", size: 0, accept: "any" }),
  shape: () => ({ fileId: text, name: text, size: number, accept: text }),
  mapMedia: mapChildMedia,
  lines: ({ name, transcript }) => [name, transcript],
  searchParts: ({ name, transcript }) => [{ texts: [name, transcript] }],
  markdown: ({ name, transcript }) => [name && `📎 ${name}`, transcript ?? ""].filter(Boolean),
  html: ({ name, transcript }) =>
    paragraphHtml(name && `📎 ${escapeHtmlQuoted(name)}`) + paragraphHtml(escapeHtmlQuoted(transcript ?? "")),
};
