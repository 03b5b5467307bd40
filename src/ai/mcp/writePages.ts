import { changeRow } from "../../database/engine/rows/rowEdits.ts";
import { stampRow } from "../../database/engine/rows/stampRow.ts";
import { changePageBlocks } from "../../model/operations/changePages.ts";
import { updateDatabase } from "../../model/operations/databases.ts";
import { findPage, withPage } from "../../model/pageMap.ts";
import type { Block, Page, Workspace } from "../../model/records.ts";
import { newToolId } from "../markdown/newToolId.ts";
import { parseBlockMarkdown } from "../markdown/parseBlockMarkdown.ts";
import { findRowPage } from "../tools/build/findRowPage.ts";
import { McpToolError, type ToolArguments, type ToolContext } from "../tools/tool.ts";
import { splitLeadingEmoji } from "../tools/toolRecords.ts";
import { pageForApp, readId, refusals, textArgument } from "./toolCalls.ts";

/*
 * These run once, on the newest workspace, and hand out what they made.
 */

const longestTitle = 500;
/** Each line becomes a block: more of them at once would keep everybody waiting who shares the server. */
const mostLines = 20_000;

function readMarkdown(args: ToolArguments): Block[] {
  const markdown = textArgument(args, "markdown");
  if (markdown.split("\n").length > mostLines) throw new McpToolError(`At most ${mostLines} lines per call.`);
  return parseBlockMarkdown(markdown);
}

/** Whole characters: half of one could not be sent anywhere. */
const firstCharacters = (text: string, count: number) =>
  Array.from(text.slice(0, 2 * count))
    .slice(0, count)
    .join("");

/** A page from Markdown, linked from the end of its parent when it has one. */
export function createMarkdownPage(
  workspace: Workspace,
  args: ToolArguments,
  { by: { now } }: Pick<ToolContext, "by">,
): [Workspace, Page] {
  const parentId = textArgument(args, "parentId");
  const parent = parentId ? pageForApp(workspace, parentId) : null;
  const blocks = readMarkdown(args);
  const empty: Block = { id: newToolId("block"), type: "paragraph", content: "" };
  const page: Page = {
    id: newToolId("page"),
    parentId: parent?.id ?? null,
    ...splitLeadingEmoji(firstCharacters(textArgument(args, "title"), longestTitle)),
    blocks: blocks.length > 0 ? blocks : [empty],
    createdAt: now,
    updatedAt: now,
  };
  const added = withPage(workspace, page);
  if (!parent) return [{ ...added, rootPageIds: [...added.rootPageIds, page.id] }, page];
  const link: Block = { id: newToolId("page-link"), type: "page", pageId: page.id };
  const [linked] = changePageBlocks(added, parent.id, (list) => [...list, link], now);
  return [linked, page];
}

/** Adds Markdown to the end of a page, or of that of a row; answers the id of either and the new blocks. */
export function appendMarkdown(
  workspace: Workspace,
  args: ToolArguments,
  { by }: Pick<ToolContext, "by">,
): [Workspace, { id: string; title: string; blocks: Block[] }] {
  const givenId = readId(textArgument(args, "id"));
  const found = findPage(workspace.pages, givenId) ? undefined : findRowPage(workspace, givenId);
  const page = found?.page ?? pageForApp(workspace, givenId);
  if (page.locked || found?.row.locked) throw new McpToolError(refusals.locked);
  const blocks = readMarkdown(args);
  const { id, title } = found ? { id: found.row.id, title: found.title } : page;
  const answer = { id, title, blocks };
  if (blocks.length === 0) return [workspace, answer];
  const append = (list: Block[] = []) => [...list, ...blocks];
  const [appended] = found
    ? updateDatabase(
        workspace,
        found.database.id,
        (database) =>
          changeRow(database, { rowId: id }, (row) => stampRow({ ...row, blocks: append(row.blocks) }, by)),
        by.now,
      )
    : changePageBlocks(workspace, id, append, by.now);
  return [appended, answer];
}
