import type { AgentMessage, MessagePart, ToolCall, ToolResult } from "../agentRecords.ts";
import type { ModelSource } from "../modelContract.ts";

/** A call whose arguments are no JSON carries them under this name, and is answered with a word on it. */
export const unreadableArguments = "_unreadable";

/** What a model wrote as the arguments of a call. */
export function parseArguments(text: string): Record<string, unknown> {
  try {
    const value: unknown = JSON.parse(text.trim() || "{}");
    if (typeof value === "object" && value !== null && !Array.isArray(value))
      return value as Record<string, unknown>;
  } catch {
    // Said below.
  }
  return { [unreadableArguments]: text };
}

export const isToolCall = (part: MessagePart): part is ToolCall => part.type === "tool_call";
export const isToolResult = (part: MessagePart): part is ToolResult => part.type === "tool_result";

/** The words of a message, a line for each part. */
export const linesOf = ({ parts }: AgentMessage): string =>
  parts.flatMap((part) => (part.type === "text" ? [part.text] : [])).join("\n");

/** Each address once, where it came first, with the title that it had last. */
export function uniqueSources(sources: readonly ModelSource[]): ModelSource[] {
  return [...new Map(sources.map((source) => [source.url, source])).values()];
}
