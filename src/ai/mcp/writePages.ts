import { changePageBlocks } from "../../model/operations/changePages.ts";
import { withPage } from "../../model/pageMap.ts";
import type { Block, Page, Workspace } from "../../model/records.ts";
import { newToolId } from "../markdown/newToolId.ts";
import { parseBlockMarkdown } from "../markdown/parseBlockMarkdown.ts";
import { McpToolError, type ToolArguments, type ToolContext } from "../tools/tool.ts";
import { splitLeadingEmoji } from "../tools/toolRecords.ts";
import { pageForApp, refusals, textArgument } from "./toolCalls.ts";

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

/** Adds Markdown to the end of a page; answers the page and the new blocks. */
export function appendMarkdown(
  workspace: Workspace,
  args: ToolArguments,
  { by: { now } }: Pick<ToolContext, "by">,
): [Workspace, { page: Page; blocks: Block[] }] {
  const page = pageForApp(workspace, textArgument(args, "id"));
  if (page.locked) throw new McpToolError(refusals.locked);
  const blocks = readMarkdown(args);
  if (blocks.length === 0) return [workspace, { page, blocks }];
  const [appended] = changePageBlocks(workspace, page.id, (list) => [...list, ...blocks], now);
  return [appended, { page, blocks }];
}
