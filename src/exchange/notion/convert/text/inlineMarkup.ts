import { parseDateValue } from "../../../../model/dateValues.ts";
import type { InlineText } from "../../../../model/records.ts";
import { escapeLinkTarget } from "../../../../model/text/inlineMarks.ts";
import { dateMentionToken, pageMentionToken, rowMentionToken } from "../../../../model/text/mentionChips.ts";
import { parseImportDateRange } from "../cells/importDates.ts";
import { dropEscapes, escapeNote, noteEscapes, settleEscapes } from "./escapes.ts";
import { KeptStretches } from "./keptStretches.ts";
import { type MarkdownLink, replaceLinks } from "./markdownLinks.ts";

/** Gives the mention that a link becomes, or null when it leads to no page or row of the import. */
export type LinkChip = (label: string, address: string) => string | null;

const markedElements: readonly (readonly [names: string, marker: string])[] = [
  ["strong|b", "**"],
  ["em|i", "_"],
  ["u", "++"],
  ["s|del|strike", "~~"],
  ["mark", "=="],
];
export const lineBreakTag = /<br\s?\/?>/gi;
/** Tags without a meaning here; pictures within a text are icons. */
const plainTags = /<\/?(?:span|div|p|kbd|sup|sub|font)(?:\s[^<>]*)?>|<img\s[^<>]*>/gi;

const entities = new Map([
  ["amp", "&"],
  ["lt", "<"],
  ["gt", ">"],
  ["quot", '"'],
  ["#39", "'"],
  ["nbsp", " "],
]);
const decodeEntities = (text: string) =>
  text.replace(/&(amp|lt|gt|quot|#39|nbsp);/g, (_, name) => entities.get(name) ?? "");

/** Replaces each element with what its content becomes. An element within one of its own kind stays. */
function replaceElements(text: string, names: string, change: (content: string) => string): string {
  const attributes = names === "mark" ? String.raw`(?:\s[^<>]*)?` : "";
  let result = "";
  let end = 0;
  let contentStart = -1;
  let openedAt = 0;
  for (const { 0: tag, index } of text.matchAll(
    new RegExp(`<(?:${names})${attributes}>|</(?:${names})>`, "gi"),
  )) {
    if (tag.startsWith("</")) {
      if (contentStart === -1) continue;
      result += text.slice(end, openedAt) + change(text.slice(contentStart, index));
      end = index + tag.length;
      contentStart = -1;
    } else if (contentStart === -1) {
      openedAt = index;
      contentStart = index + tag.length;
    }
  }
  return result + text.slice(end);
}

/** Markers around a text, with the blanks at its ends outside, where they do not undo the mark. */
function mark(content: string, marker: string): string {
  const text = content.trim();
  if (text === "") return content;
  const start = content.indexOf(text);
  return content.slice(0, start) + marker + text + marker + content.slice(start + text.length);
}

/** A formula between single dollar signs: prices have no signs of mathematics between them. */
const inlineFormula = /(?<![\\$\w])(\$\$?)(?![\s$])([^$\n]*[^$\s\\])\1(?![$\w])/g;

function keepFormulas(text: string, kept: KeptStretches): string {
  return text.replace(inlineFormula, (written, fence, formula) =>
    fence === "$$" || /[\\^_{}=]/.test(formula) ? kept.keep(`$$${formula}$$`) : written,
  );
}

function convertLink(link: MarkdownLink, written: string, kept: KeptStretches, linkChip?: LinkChip): string {
  const { label, target } = link;
  const chip = linkChip?.(kept.restore(label), target);
  if (chip) return kept.keep(chip);
  if (!/^(?:https?|mailto|tel):/i.test(target)) return label || written;

  const address = dropEscapes(target);
  const bareAddress = address.replace(/^(?:mailto|tel):/i, "");
  const plainLabel = dropEscapes(kept.restore(label).replace(/\*\*|__/g, "")).trim();
  if (["", address, bareAddress].includes(plainLabel)) return kept.keep(bareAddress);
  // A label with breaks or brackets cannot stand in a link.
  if (/[\n[\]]/.test(label)) return `${label} — ${kept.keep(bareAddress)}`;
  // Nor can the mention of a date.
  return `[${label.replaceAll("@", kept.keep("@"))}](${kept.keep(escapeLinkTarget(address))})`;
}

const time = String.raw`(?: (?:at )?\d{1,2}:\d{2}(?: ?[AaPp][Mm])?)?`;
const day = String.raw`(?:[A-Z][a-z]{2,8}\.? \d{1,2}, \d{4}|\d{4}[/-]\d{1,2}[/-]\d{1,2}(?!\d))`;
const dateMention = new RegExp(`@(${day}${time}(?: → ${day}${time})?)`, "g");

function convertDateMentions(text: string, kept: KeptStretches): string {
  return text.replace(dateMention, (written, date) => {
    const value = parseDateValue(parseImportDateRange(date));
    return value ? kept.keep(dateMentionToken(value)) : written;
  });
}

/**
 * Inline text of a Notion page, with its Markdown, HTML tags and date mentions, as Ruvel writes it. Links to
 * other files become mentions where `linkChip` gives one.
 */
export function cleanNotionMarkup(text: string, linkChip?: LinkChip): InlineText {
  const kept = new KeptStretches();
  let clean = kept.keepCode(text.replaceAll("\0", "").replaceAll(escapeNote, "")).replace(lineBreakTag, "\n");
  clean = keepFormulas(clean, kept);
  clean = replaceElements(clean, "code", (code) => kept.keep(`\`${decodeEntities(code)}\``));
  for (const [names, marker] of markedElements)
    clean = replaceElements(clean, names, (content) => mark(content, marker));
  clean = decodeEntities(clean.replace(plainTags, ""));
  clean = replaceLinks(clean, (link, written) => convertLink(link, written, kept, linkChip));
  clean = clean.replace(/(?<![\p{L}\p{N}_])__([^_\n]+)__(?![\p{L}\p{N}_])/gu, "**$1**");
  clean = convertDateMentions(clean, kept);
  clean = clean.replace(/(?<!\\)(\*\*|~~)(.+?)\1/g, (written, marker, content) =>
    content.trim() === "" ? written : mark(content, marker),
  );
  clean = noteEscapes(clean).replace(/(?<![ \t])[ \t]+$/gm, "");
  return settleEscapes(kept.restore(clean).trim());
}

/** A mention of an imported page or row. */
export function importMentionChip(id: string, label: string, kind: "page" | "row" = "page"): string {
  // An underscore within a word belongs to a name.
  const name = label.replace(/[*~`]|(?<![\p{L}\p{N}])_+|_+(?![\p{L}\p{N}])/gu, "");
  return kind === "row" ? rowMentionToken(id, name) : pageMentionToken(id, name);
}
