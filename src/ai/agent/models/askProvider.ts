import type { AgentSettings } from "../agentRecords.ts";
import { fetchWithRetry } from "./fetchWithRetry.ts";
import { throwAiProviderError } from "./providerErrors.ts";

/** Sends a request to the provider of these settings. Fails with what it answers in place of a reply. */
export async function askProvider(
  settings: AgentSettings,
  address: string,
  headers: Readonly<Record<string, string>>,
  body: object,
  signal: AbortSignal,
): Promise<Response> {
  const response = await fetchWithRetry(address, {
    method: "POST",
    headers: { ...headers, "Content-Type": "application/json" },
    body: JSON.stringify(body),
    signal,
  });
  return response.ok ? response : throwAiProviderError(response, settings);
}
