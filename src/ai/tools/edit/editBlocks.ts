import { isMarkedText } from "../../../model/kinds/blockKinds.ts";
import { isSameList } from "../../../model/merge/mergeLists.ts";
import type { Block } from "../../../model/records.ts";
import type { PageTitles } from "../../markdown/kinds/markdownKind.ts";
import { markdownLineText } from "../../markdown/markdownLineText.ts";
import { isSameText } from "../../markdown/markdownReader.ts";
import { isTableSeparator } from "../../markdown/markdownTable.ts";
import { printLines } from "../../markdown/printBlockMarkdown.ts";
import { type PlanRecord, planText } from "../build/planValues.ts";
import { BuildError } from "../tool.ts";
import { quoteSnippet } from "../toolRecords.ts";
import { insertLines, replaceLines } from "./editLines.ts";
import { findLines, ownText, type Place } from "./findBlockByLine.ts";
import { putBlocks } from "./putBlocks.ts";
import { removeBlocks } from "./removeBlocks.ts";
import { isLineByLine, linesOf } from "./sentLines.ts";

/** The page with Markdown in the place of some lines. As many as before are changed one by one, each where it stands. */
function replaceAt(
  blocks: Block[],
  titles: PageTitles,
  place: Place,
  find: string,
  markdown: string,
): Block[] {
  const { others, from, to } = place;
  const printed = printLines(blocks, titles);
  const old = printed.slice(from, to);
  // A block that holds lines which changed before is another by now.
  const block = old[0]?.block ?? place.block;
  const hasBlanks = old.some(({ text }) => !text.trim());
  const sent = linesOf(markdown).filter((line) => hasBlanks || line.trim());
  // Several lines of one text, code or table are changed together.
  const areParts = old.every(
    (line) => line.block === block && (line.part !== undefined || !isMarkedText(block)),
  );
  if (old.length > 1 && !areParts && isLineByLine(old, sent)) {
    const names = find.split(/\r\n?|\n/);
    // From the last to the first: what stands above keeps its place.
    return old.reduceRight((current, { text }, at) => {
      const line = sent[at] ?? "";
      const here = { block, others: [], from: from + at, to: from + at + 1 };
      const isSame = line.trim() === text.trim() || (isTableSeparator(line) && isTableSeparator(text));
      return isSame ? current : replaceAt(current, titles, here, names[at] ?? "", line);
    }, blocks);
  }
  const next = replaceLines(printed, { ...place, block }, find, markdown);
  if (isSameList(next, [block, ...others])) return blocks;
  return putBlocks(removeBlocks(blocks, new Set(others.map(({ id }) => id))), block.id, next);
}

function editBlock(blocks: Block[], edit: PlanRecord, titles: PageTitles): { blocks: Block[]; line: string } {
  const find = planText(edit, "find");
  const printed = printLines(blocks, titles);
  if (!markdownLineText(find) && !printed.some(({ text }) => isSameText([text], [find])))
    throw new BuildError("Each edit needs the text of the block to find.");
  const occurrence = planText(edit, "occurrence");
  const place = findLines(printed, find, occurrence === "" ? undefined : Number(occurrence));
  const { block, others, from, to } = place;
  const words = printed.slice(from, to).map((line) => line.words ?? "");
  const label = quoteSnippet((ownText(block) && words.join("\n").trim()) || find);
  const markdown = typeof edit.markdown === "string" ? edit.markdown : "";
  const where = planText(edit, "place") || "replace";
  if (where === "before" || where === "after") {
    const isBefore = where === "before";
    const target = isBefore ? block : (others.at(-1) ?? block);
    const next = insertLines(printed, { ...place, block: target }, find, isBefore, markdown);
    return { blocks: putBlocks(blocks, target.id, next), line: `Add ${where} ${label}` };
  }
  const next = replaceAt(blocks, titles, place, find, markdown);
  const deed = markdown.trim() ? "Rewrite" : "Delete";
  return { blocks: next, line: next === blocks ? `${label} stays as it is` : `${deed} ${label}` };
}

/** Applies the edits in order, each to what the ones before it left; answers a line for each. */
export function editBlocks(
  blocks: Block[],
  edits: readonly PlanRecord[],
  titles: PageTitles = new Map(),
): { blocks: Block[]; lines: string[] } {
  const lines: string[] = [];
  const edited = edits.reduce<Block[]>((current, edit) => {
    const { blocks: next, line } = editBlock(current, edit, titles);
    lines.push(line);
    return next;
  }, blocks);
  return { blocks: edited, lines };
}
