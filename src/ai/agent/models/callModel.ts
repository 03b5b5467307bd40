import type { AgentSettings } from "../agentRecords.ts";
import type { ModelReply, ModelRequest } from "../modelContract.ts";
import { callAnthropic } from "./anthropic.ts";
import { callChatCompletions } from "./chatCompletions.ts";
import { isProviderAddress } from "./providers.ts";
import { stopped } from "./stopped.ts";
import { canSearchWeb, webSearchAnswer } from "./webSearch.ts";

/** Every part counts as a line, also what is no text. */
const promptOf = ({ messages }: ModelRequest) =>
  messages.flatMap(({ parts }) => parts.map((part) => (part.type === "text" ? part.text : ""))).join("\n");

function send(settings: AgentSettings, request: ModelRequest, signal: AbortSignal): Promise<ModelReply> {
  if (settings.kind === "anthropic") return callAnthropic(settings, request, signal);
  if (settings.webSearch && request.tools.length === 0 && canSearchWeb(settings))
    return webSearchAnswer(settings, { system: request.system, prompt: promptOf(request) }, signal);
  return callChatCompletions(settings, request, signal);
}

/**
 * One reply of a language model. `settings` are those of `resolveAgentProvider`. Fails with a sentence for the person,
 * or as stopped once the signal has fired.
 */
export async function callModel(
  settings: AgentSettings,
  request: ModelRequest,
  signal: AbortSignal,
): Promise<ModelReply> {
  if (!settings.apiKey.trim()) throw new Error("Add your API key in the agent's settings first.");
  if (!settings.model.trim() || !settings.baseUrl.trim())
    throw new Error("Choose a provider and model in the agent's settings.");
  if (!isProviderAddress(settings.baseUrl))
    throw new Error("The address in the agent's settings must begin with https:// or http://.");
  // Something else was pasted, and browsers refuse to send it.
  if (/[^\x21-\x7e]/.test(settings.apiKey.trim()))
    throw new Error("This is no API key. Check it in the agent's settings.");
  try {
    return await send(settings, request, signal);
  } catch (error) {
    throw signal.aborted ? stopped() : error;
  }
}
