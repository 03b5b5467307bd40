import { isSameList } from "../../../model/merge/mergeLists.ts";
import type { Block } from "../../../model/records.ts";
import type { PageTitles } from "../../markdown/kinds/markdownKind.ts";
import { markdownLineText } from "../../markdown/markdownLineText.ts";
import { isSameText } from "../../markdown/markdownReader.ts";
import { printLines } from "../../markdown/printBlockMarkdown.ts";
import { type PlanRecord, planText } from "../build/planValues.ts";
import { BuildError } from "../tool.ts";
import { quoteSnippet } from "../toolRecords.ts";
import { insertLines, replaceLines } from "./editLines.ts";
import { findLines, ownText } from "./findBlockByLine.ts";
import { putBlocks } from "./putBlocks.ts";
import { removeBlocks } from "./removeBlocks.ts";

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
  const next = replaceLines(printed, place, find, markdown);
  if (isSameList(next, [block, ...others])) return { blocks, line: `${label} stays as it is` };
  const rest = removeBlocks(blocks, new Set(others.map(({ id }) => id)));
  return {
    blocks: putBlocks(rest, block.id, next),
    line: `${markdown.trim() ? "Rewrite" : "Delete"} ${label}`,
  };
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
