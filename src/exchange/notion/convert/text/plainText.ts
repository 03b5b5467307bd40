import { dropEscapes } from "./escapes.ts";
import { lineBreakTag } from "./inlineMarkup.ts";
import { KeptStretches } from "./keptStretches.ts";
import { type MarkdownLink, replaceLinks } from "./markdownLinks.ts";

const tags = /<\/?(?:mark|ul?|kbd|span|div|p|pre)(?:\s[^<>]*)?>/gi;

/** Pairs of markers on one line. An underscore or asterisk that was escaped or stands in a word is none. */
const markedTexts = [
  /(?<!\\)\*\*(.+?)\*\*/g,
  /(?<![\\_\p{L}\p{N}])__([^_\n]+)__(?![_\p{L}\p{N}])/gu,
  /(?<!\\)~~(.+?)~~/g,
  /(?<![\\*])\*(?![\s*])([^*\n]*[^*\s\\])\*(?!\*)/g,
  /(?<![\\_\p{L}\p{N}])_(?![\s_])([^_\n]*[^_\s\\])_(?![_\p{L}\p{N}])/gu,
];

function linkText({ label, target }: MarkdownLink): string {
  if (!/^(?:https?:\/\/|mailto:|tel:)/i.test(target)) return label;
  const address = target.replace(/^(?:mailto|tel):/i, "");
  return label === "" || label === address ? address : `${label} — ${address}`;
}

/** Inline text of a Notion page without any marks, for titles and descriptions of pictures. */
export function plainNotionText(text: string): string {
  const kept = new KeptStretches();
  let plain = kept.keepCode(text.replaceAll("\0", ""), false).replace(lineBreakTag, "\n").replace(tags, "");
  plain = replaceLinks(plain, linkText);
  for (const marked of markedTexts) plain = plain.replace(marked, "$1");
  return kept.restore(dropEscapes(plain)).trim();
}
