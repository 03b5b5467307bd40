/** Something said in a conversation with the agent. */
export interface TextPart {
  type: "text";
  text: string;
}

/** A tool that the model wants to use. */
export interface ToolCall {
  type: "tool_call";
  /** As the model gave it. */
  id: string;
  name: string;
  args: Record<string, unknown>;
}

/** What a tool answered. */
export interface ToolResult {
  type: "tool_result";
  /** The id of the call. */
  id: string;
  content: string;
  isError?: boolean;
}

export type MessagePart = TextPart | ToolCall | ToolResult;

/**
 * A message of a conversation. Calls stand in messages of the assistant and results in those of the user, each in the
 * message right after its call. A chat saved in the middle of a run may lack some: `normalizeMessages` repairs that.
 */
export interface AgentMessage {
  role: "user" | "assistant";
  parts: MessagePart[];
}

/** What one reply of a model used, as far as the provider tells. */
export interface ModelUsage {
  input?: number;
  output?: number;
  cacheRead?: number;
  cacheWrite?: number;
  webSearches?: number;
  /** Dollars; absent when the price is not known. */
  cost?: number;
}

/** What a chat has used so far. */
export interface AgentSpend {
  tokens: number;
  /** Dollars. */
  cost: number;
  /** Some reply came without a price. */
  unpriced: boolean;
}

/** A conversation as devices and the server keep it. */
export interface AgentChat {
  id: string;
  title: string;
  /** The name of its workspace when it was saved. */
  workspace: string;
  /** Older chats lack it: they go by the name. */
  workspaceId?: string;
  /** Milliseconds. */
  updated: number;
  messages: AgentMessage[];
  spent: AgentSpend;
}

export type Effort = "low" | "medium" | "high";

/** How a person's agent runs on this device. */
export interface AgentSettings {
  /** The hosted "Ruvel AI", or the person's own key for a provider. */
  source: "ruvel" | "own";
  /** The label of the chosen preset. */
  provider: string;
  /** The form of the requests. */
  kind: "anthropic" | "openai";
  /** Without the path of an operation. */
  baseUrl: string;
  model: string;
  /** The key that was entered for `baseUrl`: it goes there alone. */
  apiKey: string;
  webSearch: boolean;
  /** For writing help; empty lets `fastModelOf` choose. */
  fastModel: string;
  /** For changes after a chat's first; empty means the main model. */
  editModel: string;
  /** For changes after a chat's first; empty leaves it to the provider. */
  effort: Effort | "";
}
