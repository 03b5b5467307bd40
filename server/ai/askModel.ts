import type { IncomingMessage } from "node:http";
import { z } from "zod";
import type { Id } from "../../src/api/contract/records.ts";
import { ApiError, systemCodeOf } from "../frame/apiError.ts";
import type { ServerContext } from "../frame/context.ts";
import { countTokens, mostTokens, tokensOf, whileTokensLast } from "./aiUsage.ts";
import { callUpstream, readUpstream } from "./callUpstream.ts";

/** What is read of a whole answer. */
const answerSchema = z.looseObject({
  choices: z
    .array(
      z.looseObject({
        message: z.looseObject({ content: z.string().nullish() }),
        finish_reason: z.string().nullish(),
      }),
    )
    .min(1),
  usage: z
    .looseObject({ prompt_tokens: z.number().optional(), completion_tokens: z.number().optional() })
    .nullish(),
});
export type Completion = z.output<typeof answerSchema>;

/** How long an answer may be. OpenAI's newer models refuse the old name, which is the only one that others know. */
export function replyLimit({ url }: { url: string }, tokens: number): Record<string, number> {
  const isOpenAi = new URL(url).hostname === "api.openai.com";
  return { [isOpenAi ? "max_completion_tokens" : "max_tokens"]: tokens };
}

const tooLong = /context.{0,20}length|too (long|large|many tokens)|maximum.{0,40}tokens/i;

export interface ModelCall {
  /** Whose tokens it takes. */
  userId: Id;
  body: Buffer[];
  signal: AbortSignal;
}

export const sizeOfCall = ({ body }: ModelCall): number => body.reduce((sum, piece) => sum + piece.length, 0);

/** The provider charges for what it was sent, also when the asker hangs up before its answer. */
function countWhenLeft(server: ServerContext, call: ModelCall): void {
  if (call.signal.aborted) countTokens(server, call.userId, tokensOf(null, sizeOfCall(call), 0));
}

/** Sends a request to the provider behind Ruvel AI; resolves when an answer begins that is none of its refusals. */
export async function callModel(server: ServerContext, call: ModelCall): Promise<IncomingMessage> {
  const { ai } = server.settings;
  if (!ai) throw new ApiError("ai_off");
  let answer: IncomingMessage;
  try {
    const { body, signal } = call;
    const headers = { "Content-Type": "application/json", "Content-Length": sizeOfCall(call) };
    answer = await callUpstream({
      url: `${ai.url}/chat/completions`,
      key: ai.key,
      headers,
      body,
      signal,
    });
  } catch (error) {
    countWhenLeft(server, call);
    if (!call.signal.aborted) server.log.write(`The AI provider is not reached: ${systemCodeOf(error)}`);
    throw new ApiError("ai_failed");
  }
  const { statusCode: status = 0 } = answer;
  if (status >= 200 && status < 300) return answer;
  // Its own words may hold the key or what people wrote: they go neither to the log nor to anybody.
  const words = await readUpstream(answer, 64 * 1024).catch(() => "");
  server.log.write(`The AI provider answered ${status}`);
  if (status === 413 || (status === 400 && tooLong.test(words))) throw new ApiError("too_large");
  if ([401, 402, 403, 404].includes(status)) throw new ApiError("ai_setup");
  if (status !== 429) throw new ApiError("ai_failed");
  const seconds = Number(answer.headers["retry-after"]);
  throw new ApiError("slow_down", seconds > 0 ? Math.ceil(seconds) : undefined);
}

/** Reads a whole answer and counts what it took; answers it as it came, too. */
export async function readCompletion(
  server: ServerContext,
  call: ModelCall,
  answer: IncomingMessage,
): Promise<{ text: string; completion: Completion }> {
  try {
    const text = await readUpstream(answer);
    const completion = answerSchema.parse(JSON.parse(text));
    const tokens = tokensOf(completion.usage ?? null, sizeOfCall(call), text.length / 4);
    countTokens(server, call.userId, tokens);
    return { text, completion };
  } catch {
    countWhenLeft(server, call);
    // A provider also fails with a success status and an error inside, or breaks off.
    throw new ApiError("ai_failed");
  }
}

export interface Question {
  userId: Id;
  model: string;
  system: string;
  messages: { role: "user" | "assistant"; content: string }[];
  maxTokens?: number;
  signal: AbortSignal;
}

/** Asks the model something on behalf of the server itself. One that was cut short is no answer. */
export async function askModel(server: ServerContext, question: Question): Promise<string> {
  const { userId, model, system, messages, maxTokens, signal } = question;
  const { ai } = server.settings;
  if (!ai) throw new ApiError("ai_off");
  const body = Buffer.from(
    JSON.stringify({
      model,
      messages: [{ role: "system", content: system }, ...messages],
      ...(maxTokens && replyLimit(ai, maxTokens)),
    }),
  );
  const call = { userId, body: [body], signal };
  const estimate = tokensOf(null, sizeOfCall(call), maxTokens ?? mostTokens);
  const { completion } = await whileTokensLast(server, userId, estimate, async () =>
    readCompletion(server, call, await callModel(server, call)),
  );
  const [choice] = completion.choices;
  if (choice?.finish_reason === "length") throw new ApiError("ai_failed");
  return choice?.message.content?.trim() ?? "";
}
