import type { ToolDefinition } from "../tools/tool.ts";
import type { AgentMessage, Effort, ModelUsage, TextPart, ToolCall } from "./agentRecords.ts";

/** A reply that is still coming. */
export interface ModelDraft {
  text: string;
  /** How many characters of tool calls have come. */
  plan: number;
}

/** A page of the web that an answer cites. */
export interface ModelSource {
  title: string;
  url: string;
}

export interface ModelRequest {
  system: string;
  messages: readonly AgentMessage[];
  tools: readonly ToolDefinition[];
  maxTokens?: number;
  /** Told as the reply comes; without it the reply comes in one piece. */
  onDraft?(draft: ModelDraft): void;
  effort?: Effort | "";
  /** More fields for the body of a chat completions request. */
  extra?: Readonly<Record<string, unknown>>;
}

export interface ModelReply {
  /** In the order of the model. */
  parts: (TextPart | ToolCall)[];
  sources: ModelSource[];
  /** The reply stopped at its limit, and its last call may lack its end. */
  truncated: boolean;
  usage?: ModelUsage;
}
