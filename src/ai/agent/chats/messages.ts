import type { AgentMessage, MessagePart, ToolResult } from "../agentRecords.ts";
import { isToolResult } from "../models/replyParts.ts";

/** What a call is answered that a stopped run never came to. */
export const stoppedBefore = "Stopped before this step ran; nothing was changed by it.";

const textOf = (part: MessagePart) => (part.type === "text" ? part.text : "");

/** The words of a message, without its calls and results. */
export const messageText = ({ parts }: AgentMessage): string => parts.map(textOf).join("");

const longestTitle = 70;

/** A chat is called by its first request. */
export function chatTitle(messages: readonly AgentMessage[]): string {
  const first = messages.find(
    ({ role, parts }) => role === "user" && parts.some(({ type }) => type === "text"),
  );
  const title = first?.parts.map(textOf).join(" ").trim() ?? "";
  return (title.length > longestTitle ? `${title.slice(0, longestTitle)}…` : title) || "New chat";
}

/** Messages of the user that follow each other become one. */
function joinUserMessages(messages: readonly AgentMessage[]): AgentMessage[] {
  const joined: AgentMessage[] = [];
  for (const message of messages) {
    const last = joined.at(-1);
    if (last?.role === "user" && message.role === "user")
      joined[joined.length - 1] = { ...last, parts: [...last.parts, ...message.parts] };
    else joined.push(message);
  }
  return joined;
}

/** An answer for each call that has none in the next message. */
function missingResults(message: AgentMessage, next: AgentMessage | undefined): ToolResult[] {
  const answered = new Set(next?.role === "user" ? next.parts.filter(isToolResult).map(({ id }) => id) : []);
  return message.parts.flatMap((part) =>
    part.type === "tool_call" && !answered.has(part.id)
      ? [{ type: "tool_result", id: part.id, content: stoppedBefore, isError: true }]
      : [],
  );
}

/**
 * The conversation as models take it, also when a run was stopped in its middle: every call is answered in the very
 * next message, before anything that the person says there.
 */
export function normalizeMessages(messages: readonly AgentMessage[]): AgentMessage[] {
  const joined = joinUserMessages(messages);
  const repaired: AgentMessage[] = [];
  let missing: ToolResult[] = [];
  joined.forEach((message, index) => {
    if (message.role === "user") {
      const { parts } = message;
      const others = parts.filter((part) => !isToolResult(part));
      repaired.push({ role: "user", parts: [...parts.filter(isToolResult), ...missing, ...others] });
      missing = [];
      return;
    }
    repaired.push(message);
    const next = joined[index + 1];
    missing = missingResults(message, next);
    if (missing.length === 0 || next?.role === "user") return;
    repaired.push({ role: "user", parts: missing });
    missing = [];
  });
  return repaired;
}
