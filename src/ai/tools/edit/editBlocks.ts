import type { Block } from "../../../model/records.ts";
import { markdownLineText } from "../../markdown/markdownLineText.ts";
import { isSameText } from "../../markdown/markdownReader.ts";
import { printLines } from "../../markdown/printBlockMarkdown.ts";
import { type PlanRecord, planText } from "../build/planValues.ts";
import { BuildError } from "../tool.ts";
import { quoteSnippet } from "../toolRecords.ts";
import { insertLines, replaceLines } from "./editLines.ts";
import { findLines, ownText } from "./findBlockByLine.ts";
import { putBlocks } from "./putBlocks.ts";

function editBlock(blocks: Block[], edit: PlanRecord): { blocks: Block[]; line: string } {
  const find = planText(edit, "find");
  const printed = printLines(blocks);
  if (!markdownLineText(find) && !printed.some(({ text }) => isSameText([text], [find])))
    throw new BuildError("Each edit needs the text of the block to find.");
  const occurrence = planText(edit, "occurrence");
  const place = findLines(printed, find, occurrence === "" ? undefined : Number(occurrence));
  const { block, from, to } = place;
  const words = printed.slice(from, to).map((line) => line.words ?? "");
  const label = quoteSnippet((ownText(block) && words.join("\n").trim()) || find);
  const markdown = typeof edit.markdown === "string" ? edit.markdown : "";
  const where = planText(edit, "place") || "replace";
  const put = (others: readonly Block[], line: string) => ({
    blocks: others[0] === block && others.length === 1 ? blocks : putBlocks(blocks, block.id, others),
    line,
  });
  if (where === "before" || where === "after")
    return put(insertLines(printed, place, find, where === "before", markdown), `Add ${where} ${label}`);
  return put(
    replaceLines(printed, place, find, markdown),
    `${markdown.trim() ? "Rewrite" : "Delete"} ${label}`,
  );
}

/** Applies the edits in order, each to what the ones before it left; answers a line for each. */
export function editBlocks(
  blocks: Block[],
  edits: readonly PlanRecord[],
): { blocks: Block[]; lines: string[] } {
  const lines: string[] = [];
  const edited = edits.reduce<Block[]>((current, edit) => {
    const { blocks: next, line } = editBlock(current, edit);
    lines.push(line);
    return next;
  }, blocks);
  return { blocks: edited, lines };
}
