import { type InlineNode, markTag, parseInlineMarks } from "../text/inlineMarks.ts";
import { normalizeLink, splitLinks } from "../text/links.ts";

/** A text that is safe between tags and in double-quoted attributes. */
export function escapeHtmlQuoted(text: string): string {
  return text
    .replaceAll("&", "&amp;")
    .replaceAll("<", "&lt;")
    .replaceAll(">", "&gt;")
    .replaceAll('"', "&quot;");
}

/** A link; the label is HTML already. */
export const linkHtml = (href: string, label: string, className = "") =>
  `<a${className && ` class="${className}"`} href="${escapeHtmlQuoted(href)}">${label}</a>`;

const plain = (text: string) =>
  splitLinks(text)
    .map((run) => (run.href ? linkHtml(run.href, escapeHtmlQuoted(run.text)) : escapeHtmlQuoted(run.text)))
    .join("");

const rawText = (nodes: readonly InlineNode[]): string =>
  nodes.map((node) => (node.kind === "text" ? node.text : rawText(node.children))).join("");

function nodeToHtml(node: InlineNode): string {
  if (node.kind === "text") return plain(node.text);
  if (node.kind === "link") {
    const href = normalizeLink(node.href);
    const label = node.children.map(nodeToHtml).join("");
    return href ? linkHtml(href, label) : label;
  }
  const tag = markTag(node.mark);
  // Nothing in code is a link.
  const isCode = node.mark === "code";
  const content = isCode ? escapeHtmlQuoted(rawText(node.children)) : node.children.map(nodeToHtml).join("");
  return `<${tag}>${content}</${tag}>`;
}

/** The text of a block with its marks and links as elements. */
export function inlineTextToHtml(text: string): string {
  return parseInlineMarks(text).map(nodeToHtml).join("").replaceAll("\n", "<br>");
}
