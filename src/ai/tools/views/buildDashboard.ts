import { newId } from "../../../model/ids.ts";
import { createBlock } from "../../../model/kinds/textKinds.ts";
import type { Block, ColumnsBlock, LayoutColumn } from "../../../model/records.ts";
import { parseBlockMarkdown } from "../../markdown/parseBlockMarkdown.ts";
import { type PlanRecord, planList, planRecord, planText, planTexts } from "../build/planValues.ts";
import type { WorkspaceBuilder } from "../build/workspaceBuilder.ts";
import { BuildError } from "../tool.ts";
import { buildModule } from "./buildModule.ts";
import { buildView } from "./buildView.ts";
import { isPlanned } from "./planChoice.ts";

/** Gives the block that a line of the printed page names, to stand in a column from now on. */
export type BlockMover = (line: string) => Block;

const refuseMove: BlockMover = (line) => {
  throw new BuildError(`Moving "${line}" into a column only works with add_dashboard on the page it is on.`);
};

export const buildTile = (builder: WorkspaceBuilder, plan: PlanRecord): Block =>
  isPlanned(plan, "module") ? buildModule(builder, plan, planRecord(plan.module)) : buildView(builder, plan);

const buildTiles = (builder: WorkspaceBuilder, plans: unknown) =>
  planList(plans).map((plan) => buildTile(builder, planRecord(plan)));

const column = (blocks: Block[], width = 0): LayoutColumn => ({
  id: newId("column"),
  blocks,
  ...(width > 0 && { width }),
});
const sideBySide = (columns: LayoutColumn[]): ColumnsBlock => ({
  id: newId("columns"),
  type: "columns",
  columns,
});

const mostInRow = 3;
const isNarrow = (tile: Block | undefined) => tile?.type !== "view" || tile.layout.view === "chart";

/** Charts and modules stand three to a row, everything else alone. */
function packRows(tiles: readonly Block[]): Block[] {
  const rows: Block[][] = [];
  for (const tile of tiles) {
    const row = rows.at(-1);
    if (row && row.length < mostInRow && isNarrow(tile) && isNarrow(row[0])) row.push(tile);
    else rows.push([tile]);
  }
  return rows.flatMap((row) => (row.length > 1 ? [sideBySide(row.map((tile) => column([tile])))] : row));
}

const parseText = (plan: PlanRecord) => (typeof plan.text === "string" ? parseBlockMarkdown(plan.text) : []);

function buildColumns(builder: WorkspaceBuilder, plans: unknown, move: BlockMover): Block[] {
  const columns = planList(plans)
    .map(planRecord)
    .map((plan) => {
      const moved = planTexts(plan.blocks).map((line) => move(line));
      const blocks = [...parseText(plan), ...moved, ...buildTiles(builder, plan.views)];
      return column(blocks, Number(planText(plan, "width")));
    })
    .filter(({ blocks }) => blocks.length > 0);
  return columns.length > 1 ? [sideBySide(columns)] : (columns[0]?.blocks ?? []);
}

/**
 * The blocks of a planned dashboard, for the caller to put on its page. What `move` gives is still where it was, too,
 * until the caller takes it away there.
 */
export function buildDashboard(
  builder: WorkspaceBuilder,
  plan: PlanRecord,
  move: BlockMover = refuseMove,
): Block[] {
  return planList(plan.sections)
    .map(planRecord)
    .flatMap((section) => {
      const heading = planText(section, "heading");
      return [
        ...(heading ? [createBlock("heading2", heading)] : []),
        ...parseText(section),
        ...packRows(buildTiles(builder, section.views)),
        ...buildColumns(builder, section.columns, move),
      ];
    });
}
