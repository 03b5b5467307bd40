import type { Workspace } from "../../model/records.ts";
import { buildWorkspace } from "./build/buildWorkspace.ts";
import { deleteRows } from "./build/deleteRows.ts";
import { extendDatabase } from "./build/extendDatabase.ts";
import { updateRows } from "./build/updateRows.ts";
import { buildWorkspaceTool, extendDatabaseTool } from "./definitions/buildingTools.ts";
import {
  addDashboardTool,
  editDashboardTool,
  editPageTool,
  editViewsTool,
} from "./definitions/editingTools.ts";
import {
  appendToPageTool,
  createPageTool,
  fetchTool,
  listDatabasesTool,
  searchTool,
  undoLastChangeTool,
} from "./definitions/pageTools.ts";
import { deleteRowsTool, updateRowsTool } from "./definitions/rowTools.ts";
import { addDashboard } from "./edit/addDashboard.ts";
import { editDashboard } from "./edit/editDashboard.ts";
import { editPage } from "./edit/editPage.ts";
import { editViews } from "./edit/editViews.ts";
import type {
  ToolArguments,
  ToolContext,
  ToolDefinition,
  ToolOutcome,
  ToolText,
  WritingTool,
} from "./tool.ts";

interface AgentTool {
  /** What models are told of it. */
  text: ToolText;
  /** What it does to a workspace; null when somebody else does its work: apps call it under the same name. */
  work: WritingTool | null;
}

/**
 * The tools of the agent, in the order in which models see them. A new one begins here: the compiler then names each
 * table that lacks it.
 */
const tools = {
  search: { text: searchTool, work: null },
  fetch: { text: fetchTool, work: null },
  list_databases: { text: listDatabasesTool, work: null },
  build_workspace: { text: buildWorkspaceTool, work: buildWorkspace },
  extend_database: { text: extendDatabaseTool, work: extendDatabase },
  add_dashboard: { text: addDashboardTool, work: addDashboard },
  delete_rows: { text: deleteRowsTool, work: deleteRows },
  update_rows: { text: updateRowsTool, work: updateRows },
  edit_page: { text: editPageTool, work: editPage },
  edit_dashboard: { text: editDashboardTool, work: editDashboard },
  edit_views: { text: editViewsTool, work: editViews },
  undo_last_change: { text: undoLastChangeTool, work: null },
  create_page: { text: createPageTool, work: null },
  append_to_page: { text: appendToPageTool, work: null },
} satisfies Record<string, AgentTool>;

export type ToolName = keyof typeof tools;

/** Those whose work is done here. */
export type WorkspaceToolName = {
  [Name in ToolName]: (typeof tools)[Name]["work"] extends null ? never : Name;
}[ToolName];

export const isToolName = (name: string): name is ToolName => Object.hasOwn(tools, name);

export const agentTools: readonly ToolDefinition[] = Object.entries(tools).map(([name, { text }]) => ({
  name,
  ...text,
}));

export const nothingChanges = "Nothing changes: all of it is so already";

/** A call that asked for what is there already did nothing, whatever its tool says of it. */
const withoutDeeds = (outcome: ToolOutcome): ToolOutcome => ({
  ...outcome,
  summary: [nothingChanges, ...outcome.summary.filter((line) => /^Not /.test(line))],
});

/**
 * Runs one of the tools that build and change databases, dashboards and pages; null for any other name. A call that
 * cannot be carried out throws a `BuildError`.
 */
export function runWorkspaceTool(
  name: string,
  args: ToolArguments,
  workspace: Workspace,
  context: ToolContext,
): ToolOutcome | null {
  const tool: AgentTool | undefined = isToolName(name) ? tools[name] : undefined;
  const outcome = tool?.work?.(workspace, args, context) ?? null;
  return outcome?.workspace === workspace ? withoutDeeds(outcome) : outcome;
}
