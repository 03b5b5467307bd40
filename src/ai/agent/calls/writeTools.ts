import type { Workspace } from "../../../model/records.ts";
import { appendMarkdown, createMarkdownPage } from "../../mcp/writePages.ts";
import {
  isToolName,
  nothingChanges,
  runWorkspaceTool,
  type ToolName,
  type WorkspaceToolName,
} from "../../tools/agentTools.ts";
import type { ToolContext, ToolOutcome, WritingTool } from "../../tools/tool.ts";
import type { ToolCall } from "../agentRecords.ts";

export interface ToolChange {
  /** What the card that asks is called; what the call makes has a title. */
  card: (title: string) => string;
  /** It changes how a workspace is built, which is not for the cheaper model. */
  isStructural: boolean;
  /** What it does, where `runWorkspaceTool` doesn't. */
  work?: WritingTool;
}

const createPage: WritingTool = (workspace, args, context) => {
  const [changed, { id, title }] = createMarkdownPage(workspace, args, context);
  return { workspace: changed, pageId: id, summary: [`1 page: ${title}`] };
};

const appendToPage: WritingTool = (workspace, args, context) => {
  const [changed, { id }] = appendMarkdown(workspace, args, context);
  const line = changed === workspace ? nothingChanges : "Text added to the page";
  return { workspace: changed, pageId: id, summary: [line] };
};

/** The tools that change the workspace, for which the person is asked first; null for all others. */
const changes = {
  search: null,
  fetch: null,
  list_databases: null,
  build_workspace: { card: (title) => `Build “${title}”`, isStructural: true },
  extend_database: { card: () => "Add to a database", isStructural: false },
  add_dashboard: { card: () => "Add a dashboard", isStructural: true },
  delete_rows: { card: () => "Delete rows", isStructural: false },
  update_rows: { card: () => "Change rows", isStructural: false },
  edit_page: { card: () => "Edit a page", isStructural: false },
  edit_dashboard: { card: () => "Change a dashboard", isStructural: true },
  edit_views: { card: () => "Change a database's views", isStructural: true },
  // It asks in its own words.
  undo_last_change: null,
  create_page: { card: (title) => `Create “${title}”`, isStructural: false, work: createPage },
  append_to_page: { card: () => "Add to a page", isStructural: false, work: appendToPage },
} satisfies {
  readonly [Name in ToolName]: Name extends WorkspaceToolName
    ? ToolChange
    : (ToolChange & { work: WritingTool }) | null;
};

/** The tools that change nothing by themselves. */
export type OtherToolName = {
  [Name in ToolName]: (typeof changes)[Name] extends null ? Name : never;
}[ToolName];

/** What a tool changes and how the person is asked; null for tools that change nothing by themselves. */
export const changeOf = (tool: string): ToolChange | null => (isToolName(tool) ? changes[tool] : null);

/** Works a change out, without making it. */
export function workOut(
  { name, args }: Pick<ToolCall, "name" | "args">,
  workspace: Workspace,
  context: ToolContext,
): ToolOutcome {
  const work = changeOf(name)?.work;
  const outcome = work ? work(workspace, args, context) : runWorkspaceTool(name, args, workspace, context);
  if (!outcome) throw new Error(`Unknown tool ${name}`);
  return outcome;
}
