import type { Block } from "../../../model/records.ts";
import { markdownLineText } from "../../markdown/markdownLineText.ts";
import { parseBlockMarkdown } from "../../markdown/parseBlockMarkdown.ts";
import { printBlockMarkdown } from "../../markdown/printBlockMarkdown.ts";
import { type PlanRecord, planText } from "../build/planValues.ts";
import { BuildError } from "../tool.ts";
import { quoteSnippet, walkBlocks } from "../toolRecords.ts";
import { findBlockByLine, ownText } from "./findBlockByLine.ts";
import { putBlocks } from "./putBlocks.ts";

const firstLine = (block: Block): string => printBlockMarkdown([block], new Map())[0] ?? block.type;

/** Whether Markdown can stand for a block: it holds text, or is a button that Markdown can write. */
const isText = (block: Block): boolean =>
  ownText(block) !== undefined || (block.type === "button" && firstLine(block).startsWith("<button href="));

function refuseUnlessText(block: Block, name: string): void {
  if (isText(block)) return;
  throw new BuildError(
    `${quoteSnippet(name)} isn't text, so edit_page only puts Markdown before or after it. Use edit_dashboard for views and update_rows or edit_views for databases.`,
  );
}

/** What takes the place of a block. One of the same kind is that block with another text, and keeps what is in it. */
function replacement(found: Block, parsed: Block[]): Block[] {
  const [first, ...others] = parsed;
  const next = first && others.length === 0 ? ({ ...first, id: found.id } as Block) : undefined;
  if (next && next.type === found.type && found.children?.length && !next.children?.length)
    return [{ ...next, children: found.children }];
  // Text may go with the block around it; nothing else that the reader was promised to keep.
  walkBlocks(found.children ?? [], (inner) => refuseUnlessText(inner, firstLine(inner)));
  return next ? [next] : parsed;
}

function editBlock(blocks: Block[], edit: PlanRecord): { blocks: Block[]; line: string } {
  const line = planText(edit, "find");
  if (!markdownLineText(line)) throw new BuildError("Each edit needs the text of the block to find.");
  const occurrence = planText(edit, "occurrence");
  const found = findBlockByLine(blocks, line, occurrence === "" ? undefined : Number(occurrence));
  const place = planText(edit, "place") || "replace";
  const parsed = typeof edit.markdown === "string" ? parseBlockMarkdown(edit.markdown) : [];
  const label = quoteSnippet(ownText(found) || line);
  if (place === "before" || place === "after") {
    if (parsed.length === 0) throw new BuildError("Give the Markdown to insert.");
    const others = place === "before" ? [...parsed, found] : [found, ...parsed];
    return { blocks: putBlocks(blocks, found.id, others), line: `Add ${place} ${label}` };
  }
  refuseUnlessText(found, line);
  const others = replacement(found, parsed);
  return {
    blocks: putBlocks(blocks, found.id, others),
    line: `${others.length > 0 ? "Rewrite" : "Delete"} ${label}`,
  };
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
