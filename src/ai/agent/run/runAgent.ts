import { agentTools } from "../../tools/agentTools.ts";
import { webSearchTool } from "../../tools/definitions/webSearchTool.ts";
import type { AgentRunCallbacks, AgentToolHost, OpenPage, PickedPage } from "../agentHost.ts";
import type { AgentMessage, AgentSettings, ToolCall, ToolResult } from "../agentRecords.ts";
import { longestResult } from "../calls/readingTools.ts";
import { cancelledByPerson, runAgentTool } from "../calls/runAgentTool.ts";
import { cutText } from "../chats/cutText.ts";
import { normalizeMessages } from "../chats/messages.ts";
import type { ModelDraft, ModelReply } from "../modelContract.ts";
import { callModel } from "../models/callModel.ts";
import { isToolCall } from "../models/replyParts.ts";
import { stopped } from "../models/stopped.ts";
import { canSearchWeb } from "../models/webSearch.ts";
import { AgentPausedError } from "./agentPausedError.ts";
import { agentSystemPrompt } from "./agentSystemPrompt.ts";
import { chooseRunModel, isStructuralCall } from "./chooseRunModel.ts";
import { runWebSearchTool } from "./runWebSearchTool.ts";

interface AgentRun {
  /** Those of `resolveAgentProvider`. */
  settings: AgentSettings;
  /** The chat so far, with what the person just asked. */
  messages: readonly AgentMessage[];
  host: AgentToolHost;
  callbacks: AgentRunCallbacks;
  /** Stops the run wherever it stands. */
  signal: AbortSignal;
  /** Where the person wants it to work, and what they looked at when they asked. Pages may get another title since. */
  places?(): { picked?: PickedPage; open?: OpenPage };
  /** Added to what the model is told. */
  extraPrompt?: string;
}

const mostSteps = 12;
const mostFailures = 3;

/** What a call is answered that came without its end. */
export const truncatedCall =
  "Not run: your reply hit the length limit before this call was complete, so nothing was made. Send smaller calls: build the structure first, then add rows and dashboards with extend_database and add_dashboard.";

const searches = (settings: AgentSettings) =>
  settings.webSearch && settings.kind !== "anthropic" && canSearchWeb(settings);

/** One reply of the model, with what it costs told. */
async function askModel(
  { host, callbacks, signal, places, extraPrompt }: AgentRun,
  settings: AgentSettings,
  messages: readonly AgentMessage[],
  onDraft: (draft: ModelDraft) => void,
): Promise<ModelReply> {
  const began = performance.now();
  const { picked, open } = places?.() ?? {};
  const reply = await callModel(
    settings,
    {
      system: agentSystemPrompt(host.workspace(), picked, extraPrompt, open),
      messages: normalizeMessages(messages),
      tools: searches(settings) ? [...agentTools, webSearchTool] : agentTools,
      onDraft,
      effort: settings.effort,
    },
    signal,
  );
  if (import.meta.env?.MODE === "development")
    console.debug(`[agent] ${settings.model}: ${Math.round(performance.now() - began)} ms`, reply.usage);
  if (reply.usage) callbacks.onUsage(reply.usage);
  return reply;
}

/** Runs the calls of a reply in their order; web searches all begin at once. What was stopped answers what it did. */
async function runCalls(
  { host, callbacks, signal }: AgentRun,
  settings: AgentSettings,
  calls: readonly ToolCall[],
): Promise<ToolResult[]> {
  const results: ToolResult[] = [];
  const begun = new Map(
    calls
      .filter(({ name }) => name === webSearchTool.name && searches(settings))
      .map((call) => [call, runWebSearchTool(settings, call, callbacks, signal)]),
  );
  // One that nobody waits for any more may still fail.
  for (const search of begun.values()) search.catch(() => {});
  for (const call of calls) {
    if (signal.aborted) break;
    try {
      const result = await (begun.get(call) ?? runAgentTool(call, host, callbacks, signal));
      results.push({ ...result, content: cutText(result.content, longestResult) });
    } catch (error) {
      if (!signal.aborted) throw error;
    }
  }
  return results;
}

const hasOnlyFailed = (results: readonly ToolResult[]) =>
  results.every(({ isError }) => isError) &&
  !results.some(({ content }) => content.startsWith(cancelledByPerson));

/**
 * Lets the agent work until it answers without calling a tool. Fails with the provider's error, with an
 * `AgentPausedError` when it would go on for too long, or as stopped once the signal has fired; the callbacks have
 * told everything until then.
 */
export async function runAgent(run: AgentRun): Promise<AgentMessage[]> {
  const { settings, callbacks, signal } = run;
  let messages = [...run.messages];
  let current = chooseRunModel(settings, messages);
  let failures = 0;
  const tell = (message: AgentMessage) => {
    messages = [...messages, message];
    callbacks.onMessages(messages);
  };
  for (let step = 1; step <= mostSteps; step++) {
    if (signal.aborted) throw stopped();
    let draft: ModelDraft = { text: "", plan: 0 };
    const takeDraft = (next: ModelDraft) => {
      draft = next;
      callbacks.onDraft(next);
    };
    const reply = await askModel(run, current, messages, takeDraft).catch((error) => {
      // What the person has read stays. A step that was about to call a tool is done anew by the next run.
      if (signal.aborted && draft.text.trim() && draft.plan === 0)
        tell({ role: "assistant", parts: [{ type: "text", text: draft.text }] });
      throw error;
    });
    const { parts, sources, truncated } = reply;
    const calls = parts.filter(isToolCall);
    if (current.model !== settings.model && calls.some(isStructuralCall)) {
      current = settings;
      continue;
    }
    if (sources.length > 0) callbacks.onSources(sources);
    tell({ role: "assistant", parts: parts.length > 0 ? parts : [{ type: "text", text: "" }] });
    if (calls.length === 0) return messages;
    const results = truncated
      ? calls.map(({ id }) => ({ type: "tool_result", id, content: truncatedCall, isError: true }) as const)
      : await runCalls(run, current, calls);
    if (signal.aborted) {
      const [, answered] = normalizeMessages([...messages.slice(-1), { role: "user", parts: results }]);
      if (answered) tell(answered);
      throw stopped();
    }
    tell({ role: "user", parts: results });
    failures = hasOnlyFailed(results) ? failures + 1 : 0;
    if (failures === mostFailures)
      throw new AgentPausedError(
        "The last few tries didn't work, so I stopped rather than keep paying for the same mistake. Tell me what to change, or press Continue.",
      );
  }
  throw new AgentPausedError(
    `I stopped after ${mostSteps} steps so a run can't quietly run up your bill. Press Continue to keep going.`,
  );
}
