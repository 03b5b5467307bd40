import type { Block } from "../../../../model/records.ts";
import type { ImportContext } from "../importContext.ts";
import { calloutRule, toggleRule } from "./boxRules.ts";
import { boxEnds, isBlank, separateBoxes } from "./lines.ts";
import { addressRule, linkRule, pictureRule } from "./linkRules.ts";
import { type BlockRule, PageReader } from "./pageReader.ts";
import { tableRule } from "./tableRule.ts";
import { headingRule, listRule, paragraphRule, quoteRule } from "./textRules.ts";
import { codeRule, dividerRule, equationRule, tagRule } from "./verbatimRules.ts";

/** The first that applies to a line reads it; the last one applies to all. */
const rules: readonly BlockRule[] = [
  ...[codeRule, equationRule, calloutRule, toggleRule, tableRule, pictureRule, linkRule, addressRule],
  ...[dividerRule, headingRule, listRule, quoteRule, tagRule, paragraphRule],
];

/** Lists and boxes nested deeper than this exist only in texts that mean harm. */
const deepestNesting = 40;

/** Turns the Markdown of a Notion page into blocks. */
export function notionMarkdownToBlocks(
  lines: readonly string[],
  pagePath: string,
  context: ImportContext,
): Block[] {
  return readBlocks(separateBoxes(lines), new PageReader(pagePath, context), 0);
}

function readBlocks(lines: readonly string[], page: PageReader, depth: number): Block[] {
  const within = {
    lines,
    boxEnds: boxEnds(lines),
    mayNest: depth < deepestNesting,
    inner: (innerLines: readonly string[]) => readBlocks(innerLines, page, depth + 1),
  };
  const blocks: Block[] = [];
  let at = 0;
  while (at < lines.length) {
    if (isBlank(lines[at])) {
      at++;
      continue;
    }
    const text = (lines[at] ?? "").trim();
    for (const rule of rules) {
      const read = rule(text, at, within, page);
      if (!read) continue;
      blocks.push(...read.blocks);
      at = read.next;
      break;
    }
  }
  return blocks;
}
