/*
 * Asks a provider for the ids of its models and keeps those that can hold a conversation. An
 * address that is no provider's, a refused request, a failed fetch and an unreadable answer all
 * end as an empty list, so a caller cannot tell them apart.
 */
import { isPlainObject } from "../../../model/merge/deepEqual.ts";
import type { AgentSettings } from "../agentRecords.ts";
import { anthropicHeaders } from "./anthropic.ts";
import { bearerHeaders } from "./chatCompletions.ts";
import { isProviderAddress, nonChatModelPattern, trimBaseUrl } from "./providers.ts";

function readModels(answer: unknown): string[] {
  const data = isPlainObject(answer) && Array.isArray(answer.data) ? answer.data : [];
  // "models/gemini-4" becomes "gemini-4". An entry that is no object, or has no id, becomes an
  // empty string, which the filter below drops.
  const ids = data.map((entry) =>
    isPlainObject(entry) ? String(entry.id ?? "").replace(/^models\//, "") : "",
  );
  return ids.filter((id) => id && !nonChatModelPattern.test(id));
}

/** The models that a provider offers; none when it doesn't say. */
export async function listProviderModels(
  settings: Pick<AgentSettings, "kind" | "baseUrl" | "apiKey">,
  signal: AbortSignal,
): Promise<string[]> {
  if (!isProviderAddress(settings.baseUrl)) return [];
  const isAnthropic = settings.kind === "anthropic";
  const headers = isAnthropic
    ? anthropicHeaders(settings)
    : settings.apiKey.trim()
      ? bearerHeaders(settings)
      : {};
  try {
    const address = `${trimBaseUrl(settings.baseUrl)}/models${isAnthropic ? "?limit=1000" : ""}`;
    const response = await fetch(address, { headers, signal });
    const ids = response.ok ? readModels(await response.json()) : [];
    return isAnthropic ? ids : ids.sort();
  } catch {
    // An abort lands here too: a cancelled call resolves to an empty list and does not reject.
    return [];
  }
}
