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
import type { ToolArguments, ToolContext, ToolDefinition, ToolOutcome, WritingTool } from "./tool.ts";

/** The tools of the agent, in the order in which models see them. */
export const agentTools: readonly ToolDefinition[] = [
  searchTool,
  fetchTool,
  listDatabasesTool,
  buildWorkspaceTool,
  extendDatabaseTool,
  addDashboardTool,
  deleteRowsTool,
  updateRowsTool,
  editPageTool,
  editDashboardTool,
  editViewsTool,
  undoLastChangeTool,
  createPageTool,
  appendToPageTool,
];

const workspaceTools = new Map<string, WritingTool>([
  ["build_workspace", buildWorkspace],
  ["extend_database", extendDatabase],
  ["add_dashboard", addDashboard],
  ["delete_rows", deleteRows],
  ["update_rows", updateRows],
  ["edit_page", editPage],
  ["edit_dashboard", editDashboard],
  ["edit_views", editViews],
]);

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
  return workspaceTools.get(name)?.(workspace, args, context) ?? null;
}
