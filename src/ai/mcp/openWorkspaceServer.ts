import type { ToolArguments } from "../tools/tool.ts";
import { basicMcpTools } from "./basicMcpTools.ts";
import { createBasicTools, type ToolHost } from "./basicTools.ts";
import type { McpServer } from "./handleMcpMessage.ts";
import type { McpTool, ToolAnswer } from "./mcpTool.ts";

type ToolCaller = (name: string, args: ToolArguments) => ToolAnswer;

/** Further tools, which may also stand in front of the basic ones. */
export interface ExtendedTools {
  tools: readonly McpTool[];
  call(name: string, args: ToolArguments, host: ToolHost, basic: ToolCaller): ToolAnswer;
}

/** Calls the tools of one workspace. Each call finds it as it is then. */
export function mcpToolCaller(host: ToolHost, extended?: ExtendedTools): ToolCaller {
  const basic = createBasicTools(host);
  return extended ? (name, args) => extended.call(name, args, host, basic) : basic;
}

const basicInstructions = (name: string) =>
  `Ruvel notes in "${name}", the workspace open in Ruvel on this computer. Use search, then fetch to read pages; create_page and append_to_page write Markdown; add_rows adds database rows.`;
const extendedInstructions =
  " list_databases shows every database with its id; build_workspace, extend_database, update_rows, delete_rows, edit_page, add_dashboard, edit_dashboard and edit_views build and change databases, pages and dashboards.";

/** What an app on this computer reaches: the workspace that is open. */
export function openWorkspaceServer(
  host: ToolHost,
  extended: ExtendedTools | undefined,
  rest: Pick<McpServer, "webAddress" | "report">,
): McpServer {
  return {
    ...rest,
    instructions: basicInstructions(host.workspace.name) + (extended ? extendedInstructions : ""),
    tools: [...basicMcpTools, ...(extended?.tools ?? [])],
    call: mcpToolCaller(host, extended),
  };
}
