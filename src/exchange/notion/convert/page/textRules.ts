/*
 * Reads headings, lists, quotes and paragraphs, the blocks made of written text. Lists go by
 * indentation and so look at the untrimmed lines, while the other rules work on trimmed text.
 * Lines nested below a list item are moved to the margin and read by all page rules again. The
 * paragraph rule accepts whatever reaches it, which is why it has to stand last.
 */
import type { ListItemBlock, ParagraphBlock, TodoBlock } from "../../../../model/records.ts";
import { wholeLineLink } from "../text/markdownLinks.ts";
import { dedentLines, indentWidth, isBlank } from "./lines.ts";
import type { BlockRule, PageLines } from "./pageReader.ts";
import { isTableLine } from "./tableRule.ts";
import { isTagLine } from "./verbatimRules.ts";

export const headingRule: BlockRule = (text, at, _within, page) => {
  const [, signs, title] = /^(#{1,6})\s+(.+)$/.exec(text) ?? [];
  if (!signs || !title) return null;
  // One sign gives index 0 and heading1, two give heading2; three to six fall outside the list and
  // become heading3.
  const type = (["heading1", "heading2"] as const)[signs.length - 1] ?? "heading3";
  return { blocks: page.textBlocks<ParagraphBlock>(title, { type }), next: at + 1 };
};

/** Where the lines below a list item end that are indented deeper than the item itself. */
function childrenEnd(at: number, { lines, mayNest }: PageLines): number {
  let end = at + 1;
  // At the nesting limit an item takes just its own line, and the deeper ones are read as its
  // neighbours.
  if (!mayNest) return end;
  const indent = indentWidth(lines[at] ?? "");
  for (let next = end; next < lines.length; next++) {
    const line = lines[next] ?? "";
    if (isBlank(line)) continue;
    if (indentWidth(line) <= indent) break;
    end = next + 1;
  }
  return end;
}

/** An empty item has only the blank behind its sign: it must not be read from the trimmed text. */
const listItem = /^\s*(?:(?<bullet>[-*+])|\d+[.)])\s(?:\s*\[(?<box>[ xX])\](?=\s|$))?(?<text>.*)$/;

export const listRule: BlockRule = (_text, at, within, page) => {
  const item = listItem.exec(within.lines[at] ?? "")?.groups;
  if (!item) return null;
  const next = childrenEnd(at, within);
  const children = within.inner(dedentLines(within.lines.slice(at + 1, next)));
  // Spreading `false` adds nothing, so an item without children has no `children` key.
  const nested = children.length > 0 && { children };
  const { bullet, box, text = "" } = item;
  // The blank in `[ ]` is a truthy string, so an open box still makes a to-do; `x` and `X` both
  // count as checked.
  const blocks =
    bullet && box
      ? page.textBlocks<TodoBlock>(text, { type: "todo", checked: box !== " ", ...nested })
      : page.textBlocks<ListItemBlock>(text, { type: bullet ? "bulleted" : "numbered", ...nested });
  return { blocks, next };
};

export const quoteRule: BlockRule = (_text, at, { lines }, page) => {
  const quoted: string[] = [];
  let next = at;
  for (; next < lines.length; next++) {
    const [, words] = /^>\s?(.*)$/.exec((lines[next] ?? "").trim()) ?? [];
    // A bare `>` gives an empty string, not undefined, and the quote goes on: "> said", ">", ">
    // twice" become "said\n\ntwice".
    if (words === undefined) break;
    quoted.push(words);
  }
  if (quoted.length === 0) return null;
  return { blocks: page.textBlocks<ParagraphBlock>(quoted.join("\n"), { type: "quote" }), next };
};

/**
 * A kind of block whose start is known neither here nor in `endsParagraph` would be swallowed by a
 * paragraph directly above it.
 */
const otherBlockStart =
  /^(?:#{1,6}\s|[-*+]\s|\d+[.)]\s|>|```|\$\$|<\/?(?:aside|details)(?![\w-])|!\[|https?:\/\/\S+$|-{3,}$)/i;

const endsParagraph = (text: string) =>
  text === "" ||
  otherBlockStart.test(text) ||
  isTableLine(text) ||
  isTagLine(text) ||
  wholeLineLink(text) !== null;

export const paragraphRule: BlockRule = (text, at, { lines }, page) => {
  // The first line is taken untested, so the rule always moves on by at least one line and the
  // loop in `readBlocks` cannot stall.
  const words = [text];
  for (let next = at + 1; next < lines.length; next++) {
    const line = (lines[next] ?? "").trim();
    if (endsParagraph(line)) break;
    words.push(line);
  }
  return {
    blocks: page.textBlocks<ParagraphBlock>(words.join("\n"), { type: "paragraph" }),
    next: at + words.length,
  };
};
