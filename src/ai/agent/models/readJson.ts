import { isPlainObject } from "../../../model/merge/deepEqual.ts";
import type { AgentSettings } from "../agentRecords.ts";
import { readingFailure, streamError, unreadableAnswer } from "./providerErrors.ts";

/** The whole answer of a provider. Some tell of a failure under a status of success. */
export async function readJson(
  response: Response,
  caller: Pick<AgentSettings, "apiKey" | "provider">,
): Promise<unknown> {
  let text: string;
  try {
    text = await response.text();
  } catch (error) {
    throw readingFailure(error);
  }
  let answer: unknown;
  try {
    answer = JSON.parse(text);
  } catch (cause) {
    throw new Error(unreadableAnswer, { cause });
  }
  if (!isPlainObject(answer)) throw new Error(unreadableAnswer);
  const { error } = answer;
  if (isPlainObject(error)) throw streamError(error, caller);
  return answer;
}
