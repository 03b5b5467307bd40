import { localize } from "../../i18n/localize.ts";
import { type InlineNode, markTag, parseInlineMarks } from "../text/inlineMarks.ts";
import { normalizeLink, splitLinks } from "../text/links.ts";
import { lastingLabel, type ParsedMentionChip, splitMentionChips } from "../text/mentionChips.ts";
import type { PageAddress } from "./writtenKind.ts";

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

/** What readers of a site see of a mention: never its code, which names people and pages by their ids. */
function mention(chip: ParsedMentionChip, addressOf: PageAddress, isLinked: boolean): string {
  const address = chip.kind === "page" || chip.kind === "row" ? addressOf(chip.id) : undefined;
  const label = escapeHtmlQuoted(address === null ? localize("Locked") : lastingLabel(chip));
  return address && !isLinked ? linkHtml(address, label) : label;
}

const rawText = (nodes: readonly InlineNode[]): string =>
  nodes.map((node) => (node.kind === "text" ? node.text : rawText(node.children))).join("");

/** The text of a block with its marks and links as elements; on a site mentions are words, too. */
export function inlineTextToHtml(text: string, addressOf?: PageAddress): string {
  /** A link holds no other: browsers would end it there. */
  const write = (node: InlineNode, isLinked: boolean): string => {
    if (node.kind === "text") {
      const words = isLinked ? escapeHtmlQuoted : plain;
      if (!addressOf) return words(node.text);
      return splitMentionChips(node.text)
        .map((run) => (run.chip ? mention(run.chip, addressOf, isLinked) : words(run.text)))
        .join("");
    }
    if (node.kind === "link") {
      const href = normalizeLink(node.href);
      const label = node.children.map((child) => write(child, isLinked || href !== null)).join("");
      return href && !isLinked ? linkHtml(href, label) : label;
    }
    const tag = markTag(node.mark);
    // Nothing in code is a link.
    const isCode = node.mark === "code";
    const content = isCode
      ? escapeHtmlQuoted(rawText(node.children))
      : node.children.map((child) => write(child, isLinked)).join("");
    return `<${tag}>${content}</${tag}>`;
  };
  return parseInlineMarks(text)
    .map((node) => write(node, false))
    .join("")
    .replaceAll("\n", "<br>");
}
