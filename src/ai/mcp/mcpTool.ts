import type { ToolDefinition } from "../tools/tool.ts";

/** A tool as apps outside are told of it. */
export interface McpTool {
  name: string;
  description: string;
  inputSchema: ToolDefinition["parameters"];
  outputSchema?: ToolDefinition["parameters"];
  annotations: {
    title?: string;
    readOnlyHint: boolean;
    destructiveHint: boolean;
    openWorldHint: boolean;
  };
}

/** What a tool answers; the protocol knows no other form. */
export type ToolAnswer = object;
