import { Refusal } from "../../model/changeGate.ts";
import type { Workspace } from "../../model/records.ts";
import { findArgumentFault } from "../tools/findArgumentFault.ts";
import { McpToolError, type ToolArguments, type ToolContext } from "../tools/tool.ts";
import { addRowsByName } from "./addRowsByName.ts";
import { basicMcpTools } from "./basicMcpTools.ts";
import type { ToolAnswer } from "./mcpTool.ts";
import { readNotes } from "./readNotes.ts";
import { searchPages } from "./searchPages.ts";
import { refusals, textArgument } from "./toolCalls.ts";
import { appendMarkdown, createMarkdownPage } from "./writePages.ts";

/** The workspace that tools work in, and for whom. */
export interface ToolHost {
  /** The newest one, whole. */
  readonly workspace: Workspace;
  readonly readOnly: boolean;
  readonly context: ToolContext;
  /** Runs the change once, on the newest workspace; answers what it handed out, or why it was refused. */
  update<Result>(change: (workspace: Workspace) => readonly [Workspace, Result]): Result | Refusal;
  /** Where a page opens; in the desktop program, unless it says otherwise. */
  addressOf?(pageId: string): string;
}

type BasicTool = (host: ToolHost, args: ToolArguments) => ToolAnswer;

export const pageAddress = (host: Pick<ToolHost, "addressOf">, pageId: string): string =>
  host.addressOf?.(pageId) ?? `norvi://page/${pageId}`;

/** Changes the notes, and tells the app why that was refused. */
export function updateForApp<Result>(
  host: ToolHost,
  change: (workspace: Workspace) => readonly [Workspace, Result],
): Result {
  if (host.readOnly) throw new McpToolError(refusals.readOnly);
  const result = host.update(change);
  if (result instanceof Refusal) throw new McpToolError(result.message);
  return result;
}

const tools: Readonly<Record<string, BasicTool>> = {
  list_workspaces: ({ workspace, readOnly }) => ({
    workspaces: [{ id: "open", name: workspace.name, kind: "open in Ruvel", canWrite: !readOnly }],
  }),
  search: (host, args) => ({
    results: searchPages(host.workspace, textArgument(args, "query")).map(({ id, title, page }) => ({
      id,
      title: title || "Untitled",
      url: pageAddress(host, page.id),
    })),
  }),
  fetch: (host, args) => readNotes(host.workspace, textArgument(args, "id"), (id) => pageAddress(host, id)),
  create_page: (host, args) => {
    const { id, title } = updateForApp(host, (current) => createMarkdownPage(current, args, host.context));
    return { id, title, url: pageAddress(host, id) };
  },
  append_to_page: (host, args) => {
    const { id, blocks } = updateForApp(host, (current) => appendMarkdown(current, args, host.context));
    return { id, added: blocks.length };
  },
  add_rows: (host, args) => {
    const { rowIds, notLinked, ...rest } = updateForApp(host, (current) =>
      addRowsByName(current, textArgument(args, "databaseId"), args.rows, host.context),
    );
    return { ...rest, added: rowIds.length, rowIds, ...(notLinked.length > 0 && { notLinked }) };
  },
};

/** Whoever works in one workspace need not name it. */
const needed = basicMcpTools.map(({ name, inputSchema }) => ({
  name,
  parameters: { ...inputSchema, required: inputSchema.required?.filter((key) => key !== "workspaceId") },
}));

/** The six tools that every app outside can call, over one workspace. */
export function createBasicTools(host: ToolHost): (name: string, args: ToolArguments) => ToolAnswer {
  return (name, args) => {
    const definition = needed.find((tool) => tool.name === name);
    const run = definition && tools[name];
    if (!run) throw new McpToolError(`Unknown tool ${name}`);
    const fault = findArgumentFault(definition, args);
    if (fault) throw new McpToolError(fault);
    return run(host, args);
  };
}
