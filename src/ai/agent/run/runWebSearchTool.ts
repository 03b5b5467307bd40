/*
 * Answers a web search call by putting its query to a searching model and joining the words and a
 * list of sources into one tool result, while usage and sources also go to the callbacks.
 */
import type { AgentRunCallbacks } from "../agentHost.ts";
import type { AgentSettings, ToolCall, ToolResult } from "../agentRecords.ts";
import { linesOf } from "../models/replyParts.ts";
import { stopped } from "../models/stopped.ts";
import { webSearchAnswer } from "../models/webSearch.ts";

const system = "Answer with specific, current facts and figures. Be concise.";

/** Answers a call of the tool. Fails only when the run was stopped. */
export async function runWebSearchTool(
  settings: AgentSettings,
  call: ToolCall,
  callbacks: Pick<AgentRunCallbacks, "onSources" | "onUsage">,
  signal: AbortSignal,
): Promise<ToolResult> {
  const result = { type: "tool_result", id: call.id } as const;
  try {
    const prompt = typeof call.args.query === "string" ? call.args.query : "";
    // The arguments come from the model and may be anything, so a blank query is answered before a
    // request is paid for.
    if (!prompt.trim()) return { ...result, content: "Give query as a string.", isError: true };
    const { parts, sources, usage } = await webSearchAnswer(settings, { system, prompt }, signal);
    if (usage) callbacks.onUsage(usage);
    callbacks.onSources(sources);
    const list = sources.map(({ title, url }) => `- ${title}: ${url}`);
    const text = linesOf({ role: "assistant", parts });
    return { ...result, content: list.length > 0 ? [text, "", "Sources:", ...list].join("\n") : text };
  } catch (error) {
    // A stop has to end the run, so it is thrown; other failures become a result that the model
    // can react to.
    if (signal.aborted) throw stopped();
    return { ...result, content: error instanceof Error ? error.message : String(error), isError: true };
  }
}
