import { isUnsplashUrl } from "../../model/media/mediaRefs.ts";
import { findPage } from "../../model/pageMap.ts";
import type { Workspace } from "../../model/records.ts";
import {
  agentTools,
  isToolName,
  runWorkspaceTool,
  type ToolName,
  type WorkspaceToolName,
} from "../tools/agentTools.ts";
import { listDatabases } from "../tools/build/listDatabases.ts";
import { coverSlots } from "../tools/coverSlots.ts";
import { findArgumentFault } from "../tools/findArgumentFault.ts";
import { BuildError, McpToolError, type ToolArguments, type ToolContext } from "../tools/tool.ts";
import { updateForApp } from "./basicTools.ts";
import type { McpTool, ToolAnswer } from "./mcpTool.ts";
import type { ExtendedTools } from "./openWorkspaceServer.ts";
import { readId, refusals, textArgument } from "./toolCalls.ts";
import { withPageViews } from "./withPageViews.ts";

interface Offer {
  /** What a tool answers that only reads. */
  read?: (workspace: Workspace) => ToolAnswer;
  /** Whether it can take something away. */
  destructive: boolean;
}

/** The tools of the agent as apps get them; null for those that they have in a form of their own, or not at all. */
const offers: {
  readonly [Name in ToolName]: (Name extends WorkspaceToolName ? Offer : Required<Offer>) | null;
} = {
  search: null,
  fetch: null,
  undo_last_change: null,
  create_page: null,
  append_to_page: null,
  list_databases: { read: listDatabases, destructive: false },
  build_workspace: { destructive: false },
  extend_database: { destructive: true },
  add_dashboard: { destructive: false },
  delete_rows: { destructive: true },
  update_rows: { destructive: true },
  edit_page: { destructive: true },
  edit_dashboard: { destructive: true },
  edit_views: { destructive: true },
};

const offerOf = (name: string): Offer | null => (isToolName(name) ? offers[name] : null);

const extendedMcpToolSchemas: readonly McpTool[] = agentTools.flatMap(({ name, description, parameters }) => {
  const offer = offerOf(name);
  if (!offer) return [];
  const annotations = {
    readOnlyHint: offer.read !== undefined,
    destructiveHint: offer.destructive,
    openWorldHint: false,
  };
  return [{ name, description, inputSchema: parameters, annotations }];
});

interface BuiltAnswer {
  ok: true;
  pageId: string;
  /** What was made, in short lines. */
  made: string[];
  databaseIds?: Record<string, string>;
}

/** Nobody is asked before an app's call, so it must not make this computer fetch addresses. */
const isWebLink = (cover: unknown) =>
  typeof cover === "string" && /^https?:\/\//i.test(cover) && !isUnsplashUrl(cover);

/** Runs one of the agent's writing tools for an app, on the newest workspace. */
function callExtendedMcpTool(
  name: string,
  args: ToolArguments,
  workspace: Workspace,
  context: ToolContext,
): [Workspace, BuiltAnswer] {
  if (coverSlots(name, args).some(({ holder, key }) => isWebLink(holder[key])))
    throw new McpToolError(
      "Covers from links can't be set from AI apps yet. Leave _cover and cover out; the person can add covers in Ruvel.",
    );
  try {
    const outcome = runWorkspaceTool(name, args, workspace, context);
    if (!outcome) throw new McpToolError(`Unknown tool ${name}`);
    const { pageId, summary, databaseIds } = outcome;
    return [outcome.workspace, { ok: true, pageId, made: summary, ...(databaseIds && { databaseIds }) }];
  } catch (error) {
    if (error instanceof BuildError) throw new McpToolError(`Not built: ${error.message}`);
    throw error;
  }
}

/** What apps can do in the open window beyond the basic tools. */
export const extendedMcpTools: ExtendedTools = {
  tools: extendedMcpToolSchemas,
  call(name, args, host, basic): ToolAnswer {
    if (name === "fetch") {
      const notes = basic(name, args);
      const page = findPage(host.workspace.pages, readId(textArgument(args, "id")));
      return withPageViews(notes, host.workspace, page, host.context.people);
    }
    const tool = extendedMcpToolSchemas.find((schema) => schema.name === name);
    if (!tool) return basic(name, args);
    if (!tool.annotations.readOnlyHint && host.readOnly) throw new McpToolError(refusals.readOnly);
    const fault = findArgumentFault({ name, parameters: tool.inputSchema }, args);
    if (fault) throw new McpToolError(fault);
    const read = offerOf(name)?.read;
    if (read) return read(host.workspace);
    return updateForApp(host, (current) => callExtendedMcpTool(name, args, current, host.context));
  },
};
