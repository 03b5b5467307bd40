import { changeRow } from "../../../database/engine/rows/rowEdits.ts";
import { stampRow } from "../../../database/engine/rows/stampRow.ts";
import { findPage } from "../../../model/pageMap.ts";
import type { Block, Page } from "../../../model/records.ts";
import { findRowPage } from "../build/findRowPage.ts";
import { type PlanRecord, planList, planRecord, planText } from "../build/planValues.ts";
import { WorkspaceBuilder } from "../build/workspaceBuilder.ts";
import { BuildError, type WritingTool } from "../tool.ts";
import { parseRowIconCover, type RowLook } from "../toolRecords.ts";
import { editablePage, lockedPage, noSuchPage, orEmptyLine, readableTitles } from "./editablePage.ts";
import { editBlocks } from "./editBlocks.ts";

interface PageLook extends RowLook {
  title: string;
}

function readLook(args: PlanRecord): PageLook {
  const { icon, cover } = args;
  const look = { ...(icon != null && { _icon: icon }), ...(cover != null && { _cover: cover }) };
  return { title: planText(args, "title"), ...parseRowIconCover(look) };
}

function summarizeLook({ title: was }: Page, { title, icon, cover }: PageLook): string[] {
  return [
    ...(title ? [`Rename “${was || "Untitled"}” to “${title}”`] : []),
    ...(icon === undefined ? [] : [icon ? `Icon ${icon}` : "Remove the icon"]),
    ...(cover === undefined ? [] : [cover ? "New cover" : "Remove the cover"]),
  ];
}

function withLook(page: Page, { title, icon, cover }: PageLook): Page {
  const named = { ...page, ...(title && { title }), ...(icon !== undefined && { icon }) };
  if (cover === undefined) return named;
  const { cover: _old, coverPosition: _place, ...rest } = named;
  return cover ? { ...rest, cover } : rest;
}

/** Rewrites text on a page, or on the page of a database row, and gives a page its title, icon and cover. */
export const editPage: WritingTool = (workspace, args, context) => {
  const id = planText(args, "id");
  const found = findPage(workspace.pages, id) ? undefined : findRowPage(workspace, id);
  const page = editablePage(workspace, found?.page.id ?? id);
  if (found?.row.passwordLocked) throw new BuildError(noSuchPage);
  if (found?.row.locked) throw new BuildError(lockedPage);

  const look = readLook(args);
  const lookLines = summarizeLook(page, look);
  if (found && lookLines.length > 0)
    throw new BuildError("That id is a database row: change its title, icon or cover with update_rows.");
  const edits = planList(args.edits).map(planRecord);
  if (edits.length === 0 && lookLines.length === 0)
    throw new BuildError("Give at least one edit, a title, an icon or a cover.");

  const { blocks: written, lines } = editBlocks(
    found ? (found.row.blocks ?? []) : page.blocks,
    edits,
    readableTitles(workspace),
  );
  const blocks: Block[] = orEmptyLine(written);
  const builder = new WorkspaceBuilder(workspace, context);
  if (found) {
    const { database, row } = found;
    builder.edits.update(database.id, (latest) =>
      changeRow(latest, { rowId: row.id }, (current) =>
        current.blocks === blocks ? current : stampRow({ ...current, blocks }, context.by),
      ),
    );
  } else builder.editPage(page.id, (current) => withLook({ ...current, blocks }, look));
  return builder.finish(found?.row.id ?? page.id, [...lookLines, ...lines]);
};
