import { isPlainObject } from "../../../model/merge/deepEqual.ts";
import type { AgentSettings } from "../agentRecords.ts";
import { hostedProvider } from "./providers.ts";

export const unreachableProvider =
  "The AI provider could not be reached. Check your connection and its address.";
export const brokenAnswer = "The answer of the AI provider broke off. Try again.";
export const unreadableAnswer = "The AI provider sent an answer that can't be read.";

type Caller = Pick<AgentSettings, "apiKey" | "provider">;

/** What is shorter protects nothing, and stands in the middle of other words. */
const shortestKey = 8;

/** Providers repeat keys that they refuse, and what they say is shown, stored and reported. */
export function withoutKey(message: string, { apiKey }: Pick<Caller, "apiKey">): string {
  const key = apiKey.trim();
  return key.length >= shortestKey ? message.replaceAll(key, "…") : message;
}

/** Something in an answer whose form nobody promised. */
export const memberOf = (value: unknown, name: string): unknown =>
  isPlainObject(value) ? value[name] : undefined;

/** What a failed answer says, in the forms that providers of models and of speech give it. */
export function messageIn(body: unknown): string {
  const message =
    memberOf(memberOf(body, "error"), "message") ??
    memberOf(body, "err_msg") ??
    memberOf(body, "message") ??
    memberOf(memberOf(body, "detail"), "message") ??
    memberOf(body, "detail") ??
    (Array.isArray(body) ? memberOf(memberOf(body[0], "error"), "message") : undefined);
  return typeof message === "string" ? message : message == null ? "" : JSON.stringify(message);
}

const sentence = (text: string) => (/[.!?…]$/.test(text) ? text : `${text}.`);

/** Fails with what the provider answered in place of a reply. */
export async function throwAiProviderError(response: Response, caller: Caller): Promise<never> {
  const body: unknown = await response.json().catch(() => null);
  const message = withoutKey(messageIn(body).trim(), caller);
  const { status } = response;
  if (caller.provider === hostedProvider && message) throw new Error(message);
  const advice =
    (status === 401 || status === 403) && caller.provider !== hostedProvider
      ? " Check the API key in the agent's settings."
      : "";
  throw new Error(
    message
      ? `The AI provider answered ${status}: ${sentence(message)}${advice}`
      : `The AI provider answered ${status}.${advice}`,
  );
}

/** An error that came within a reply. */
export function streamError(error: unknown, caller: Caller): Error {
  const message = memberOf(error, "message") ?? error ?? "an error";
  const text = typeof message === "string" ? message : JSON.stringify(message);
  return new Error(`The AI provider answered: ${sentence(withoutKey(text, caller))}`);
}

/** Browsers say "network error" and the like when a connection breaks off. */
export function readingFailure(error: unknown): unknown {
  return error instanceof TypeError ? new Error(brokenAnswer, { cause: error }) : error;
}
