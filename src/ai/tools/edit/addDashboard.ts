import { createBlock } from "../../../model/kinds/textKinds.ts";
import { isFullWidth } from "../../../model/pageRules.ts";
import type { Block } from "../../../model/records.ts";
import { planText } from "../build/planValues.ts";
import { summarizeBuild } from "../build/summarizeBuild.ts";
import { WorkspaceBuilder } from "../build/workspaceBuilder.ts";
import { BuildError, type WritingTool } from "../tool.ts";
import { sameName, walkBlocks } from "../toolRecords.ts";
import { type BlockMover, buildDashboard } from "../views/buildDashboard.ts";
import { editablePage, orEmptyLine, readableTitles } from "./editablePage.ts";
import { findBlockByLine } from "./findBlockByLine.ts";
import { putBlocks } from "./putBlocks.ts";
import { removeBlocks } from "./removeBlocks.ts";

/** Whether a block is another one or holds it. */
function holds(block: Block, id: string): boolean {
  let isFound = false;
  walkBlocks([block], (inner) => {
    isFound ||= inner.id === id;
  });
  return isFound;
}

/** Puts sections of live views on a page, and moves blocks that stand there into their columns. */
export const addDashboard: WritingTool = (workspace, args, context) => {
  const page = editablePage(workspace, planText(args, "pageId"));
  const builder = new WorkspaceBuilder(workspace, context);
  const place = planText(args, "after");
  const isAtStart = sameName(place, "start");
  const titles = readableTitles(workspace);
  const find = (line: string) => findBlockByLine(page.blocks, line, undefined, titles);
  const after = place && !isAtStart ? find(place) : undefined;

  const moved: Block[] = [];
  const move: BlockMover = (line) => {
    const block = find(line);
    if (after && holds(block, after.id))
      throw new BuildError(`"${line}" is where the dashboard goes, so it can't also move into a column.`);
    if (moved.some((other) => holds(other, block.id) || holds(block, other.id)))
      throw new BuildError(`"${line}" is named twice.`);
    moved.push(block);
    return block;
  };
  const dashboard = buildDashboard(builder, args, move);

  // What stands at its place may go with the columns around it, once the moved blocks have left them.
  const marker = createBlock();
  const marked = after
    ? putBlocks(page.blocks, after.id, [after, marker])
    : isAtStart
      ? [marker, ...page.blocks]
      : [...page.blocks, marker];
  const rest = removeBlocks(marked, new Set(moved.map(({ id }) => id)));
  const blocks = orEmptyLine(putBlocks(rest, marker.id, dashboard));

  const widens = args.fullWidth === true && !isFullWidth(page);
  builder.editPage(page.id, (current) => ({ ...current, blocks, ...(widens && { fullWidth: true }) }));
  return builder.finish(page.id, [
    ...summarizeBuild(builder, 0),
    ...(moved.length > 0
      ? [`${moved.length} ${moved.length === 1 ? "block" : "blocks"} moved into columns`]
      : []),
    ...(widens ? ["Page set to full width"] : []),
  ]);
};
