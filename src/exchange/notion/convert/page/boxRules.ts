/*
 * Turns `<aside>` and `<details>` boxes into callouts and toggles. Both rules count on
 * `separateBoxes` having put the tags on lines of their own, and on `boxEnds` to find the closing
 * line. What is inside goes through `inner`, which applies all page rules one level deeper. When a
 * box never closes or nesting is too deep, they return null and a later rule takes the line.
 */
import { localize } from "../../../../i18n/localize.ts";
import type { Block, CalloutBlock, TextBlock, ToggleBlock } from "../../../../model/records.ts";
import { dedentLines, isBlank } from "./lines.ts";
import type { BlockRule } from "./pageReader.ts";

const graphemes = new Intl.Segmenter(undefined, { granularity: "grapheme" });

/** The emoji that a text begins with; empty when it begins with anything else. */
export function leadingEmoji(text: string): string {
  // Segmenting by grapheme keeps an emoji of several code points whole, such as ⚠️ with its
  // variation selector. No more than the first 40 code units are looked at.
  const [first] = graphemes.segment(text.slice(0, 40));
  return first && /\p{Extended_Pictographic}|\p{Regional_Indicator}/u.test(first.segment)
    ? first.segment
    : "";
}

/**
 * Code blocks have `content` as well, but count as no text here, so that a callout leaves them
 * whole behind it.
 */
const holdsText = (block: Block): block is Exclude<TextBlock, { type: "code" }> =>
  "content" in block && block.type !== "code";

/** The texts of blocks, nested ones too, and the blocks that are none. */
function takeApart(blocks: readonly Block[]): { texts: string[]; others: Block[] } {
  const texts: string[] = [];
  const others: Block[] = [];
  const walk = (block: Block) => {
    // Such a block goes out as it is, and the walk does not enter it. A text block gives its own
    // words before those of its children, which keeps the reading order.
    if (!holdsText(block)) return others.push(block);
    if (block.content) texts.push(block.content);
    return block.children?.forEach(walk);
  };
  blocks.forEach(walk);
  return { texts, others };
}

/** A callout holds one text: lists in it become lines, and what is no text follows behind it. */
export const calloutRule: BlockRule = (text, at, { lines, boxEnds, mayNest, inner }, { context }) => {
  const end = boxEnds.get(at);
  if (end === undefined || !mayNest || !/^<aside/i.test(text)) return null;
  const { texts, others } = takeApart(inner(dedentLines(lines.slice(at + 1, end))));
  const words = texts.join("\n");
  // From "⚠️ Careful\nlist" come the icon ⚠️ and the content "Careful\nlist". Without an emoji the
  // icon has length 0, so no words are cut and 💡 stands in.
  const icon = leadingEmoji(words);
  const callout: CalloutBlock = {
    id: context.newImportId("block"),
    type: "callout",
    content: words.slice(icon.length).trimStart(),
    calloutIcon: icon || "💡",
  };
  return { blocks: [callout, ...others], next: end + 1 };
};

const summaryLine = /^<summary>(.*)<\/summary>$/i;
const headingElement = /^<(h[1-3])>(.*)<\/\1>$/i;

export const toggleRule: BlockRule = (text, at, { lines, boxEnds, mayNest, inner }, page) => {
  const end = boxEnds.get(at);
  if (end === undefined || !mayNest || !/^<details/i.test(text)) return null;
  let start = at + 1;
  while (start < end && isBlank(lines[start])) start++;
  // Only the first line that is not blank can be the summary. If it is something else, `summary`
  // stays undefined and that line is kept among the children.
  const summary = start < end ? summaryLine.exec((lines[start] ?? "").trim())?.[1]?.trim() : undefined;
  const children = inner(dedentLines(lines.slice(summary === undefined ? start : start + 1, end)));
  // `<h2>Plan</h2>` becomes "Plan". An empty summary ends up as the localized "Details", just like
  // a missing one.
  const title = headingElement.exec(summary ?? "")?.[2] ?? summary;
  return {
    blocks: page.textBlocks<ToggleBlock>(title || localize("Details"), {
      type: "toggle",
      open: false,
      children,
    }),
    next: end + 1,
  };
};
