import { isPlainObject } from "../../model/merge/deepEqual.ts";
import { McpToolError, type ToolArguments } from "../tools/tool.ts";
import type { McpTool, ToolAnswer } from "./mcpTool.ts";

/** The versions of the protocol that are spoken here, newest first. */
const mcpProtocolVersions = ["2025-11-25", "2025-06-18", "2025-03-26", "2024-11-05"] as const;

/** What an app reaches. */
export interface McpServer {
  /** Tells models what the tools are for. */
  instructions: string;
  tools: readonly McpTool[];
  call(name: string, args: ToolArguments): ToolAnswer | Promise<ToolAnswer>;
  /** Where the interface lies, without a closing "/"; empty when it has no address. */
  webAddress: string;
  /**
   * Told of each answer as soon as it is made, since a list of calls can ask for more than memory holds. False when
   * there is no room for it.
   */
  hold?(text: string): boolean | Promise<boolean>;
  /** Notes a fault of ours; the app hears nothing of it. */
  report(toolName: string, error: unknown): void;
}

type MessageId = string | number | null;

export interface McpAnswer {
  jsonrpc: "2.0";
  id: MessageId;
  result?: object;
  error?: { code: number; message: string };
}

const failure = (id: MessageId, code: number, message: string): McpAnswer => ({
  jsonrpc: "2.0",
  id,
  error: { code, message },
});
export const parseError = failure(null, -32700, "Parse error");
export const invalidRequest = (id: MessageId = null): McpAnswer => failure(id, -32600, "Invalid request");

const idOf = (message: Record<string, unknown>): MessageId =>
  typeof message.id === "string" || typeof message.id === "number" ? message.id : null;

function initialize({ instructions, webAddress }: McpServer, params: Record<string, unknown>) {
  const [newest] = mcpProtocolVersions;
  const icon = (file: string, mimeType: string, size: string) => ({
    src: `${webAddress}/${file}`,
    mimeType,
    sizes: [size],
  });
  return {
    protocolVersion: mcpProtocolVersions.find((version) => version === params.protocolVersion) ?? newest,
    capabilities: { tools: {} },
    serverInfo: {
      name: "ruvel",
      title: "Ruvel",
      version: "1.0.0",
      ...(webAddress && {
        icons: [
          icon("icon.svg", "image/svg+xml", "any"),
          icon("apple-touch-icon.png", "image/png", "180x180"),
        ],
      }),
    },
    instructions,
  };
}

export const refusedCall = (text: string) => ({ content: [{ type: "text", text }], isError: true });

/** A tool that fails is an answer, too: the model behind the app reads why, and may try something else. */
async function callTool(server: McpServer, params: Record<string, unknown>): Promise<object> {
  const name = typeof params.name === "string" ? params.name : "";
  try {
    const answer = await server.call(name, (params.arguments ?? {}) as ToolArguments);
    return { content: [{ type: "text", text: JSON.stringify(answer) }], structuredContent: answer };
  } catch (error) {
    if (error instanceof McpToolError) return refusedCall(error.message);
    server.report(name, error);
    return refusedCall("Something went wrong in Ruvel.");
  }
}

/** Answers one message; null for a notification. */
export async function handleMcpMessage(message: unknown, server: McpServer): Promise<McpAnswer | null> {
  if (!isPlainObject(message)) return invalidRequest();
  const id = idOf(message);
  const { method } = message;
  if (message.jsonrpc !== "2.0" || typeof method !== "string") return invalidRequest(id);
  if (!("id" in message)) return null;
  const params = isPlainObject(message.params) ? message.params : {};
  const answer = (result: object): McpAnswer => ({ jsonrpc: "2.0", id, result });
  switch (method) {
    case "initialize":
      return answer(initialize(server, params));
    case "ping":
      return answer({});
    case "tools/list":
      return answer({ tools: server.tools });
    case "tools/call":
      return answer(await callTool(server, params));
    default:
      return failure(id, -32601, `Method not found: ${method}`);
  }
}
