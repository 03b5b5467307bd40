/*
 * Asks a model in the form of chat completions and turns what comes back into the app's own reply.
 * The body differs by the company that the address belongs to, as not all accept the same fields.
 * A streamed answer is gathered by StreamedAnswer into the shape of a whole one, so
 * readChatCompletion reads both alike. The stream counts as finished once the last event or a
 * finish reason has come; otherwise taking the answer throws.
 */
import type { AgentMessage, AgentSettings, ModelUsage } from "../agentRecords.ts";
import type { ModelDraft, ModelReply, ModelRequest, ModelSource } from "../modelContract.ts";
import { askProvider } from "./askProvider.ts";
import { brokenAnswer, streamError } from "./providerErrors.ts";
import { companyAt, trimBaseUrl } from "./providers.ts";
import { readJson } from "./readJson.ts";
import { isToolCall, isToolResult, linesOf, parseArguments, uniqueSources } from "./replyParts.ts";
import { lastEvent, sseDataEvents } from "./sseDataEvents.ts";

/* The form of chat completions, which most providers understand, and the server's own AI. */

interface Annotation {
  url_citation?: { url?: string; title?: string };
}

interface CalledFunction {
  id?: string;
  function?: { name?: string; arguments?: string };
}

interface Usage {
  prompt_tokens?: number;
  completion_tokens?: number;
  /**
   * Unknown because only some providers send it; readUsage takes it only when it is a number.
   */
  cost?: unknown;
}

interface Answer {
  choices?: {
    message?: {
      content?: string | null;
      tool_calls?: CalledFunction[] | null;
      annotations?: Annotation[] | null;
    };
    finish_reason?: string | null;
  }[];
  citations?: unknown[];
  usage?: Usage | null;
}

interface StreamEvent {
  choices?: {
    delta?: {
      content?: string | null;
      /**
       * The index tells which call a piece belongs to, as one call may be spread over many events.
       */
      tool_calls?: (CalledFunction & { index?: number })[] | null;
      annotations?: Annotation[] | null;
    };
    finish_reason?: string | null;
  }[];
  citations?: unknown[];
  usage?: Usage | null;
  error?: { message?: string };
}

export const bearerHeaders = ({ apiKey }: Pick<AgentSettings, "apiKey">) => ({
  Authorization: `Bearer ${apiKey.trim()}`,
});

/**
 * One message can become several, as each result needs a message of its own. Results go first
 * because this form wants them right after the calls they answer. With neither results nor text,
 * nothing is sent.
 */
function userMessages(message: AgentMessage): object[] {
  const results = message.parts
    .filter(isToolResult)
    .map(({ id, content }) => ({ role: "tool", tool_call_id: id, content }));
  const text = linesOf(message);
  return text ? [...results, { role: "user", content: text }] : results;
}

function assistantMessage(message: AgentMessage): object {
  const calls = message.parts.filter(isToolCall).map(({ id, name, args }) => ({
    id,
    type: "function",
    function: { name, arguments: JSON.stringify(args) },
  }));
  const content = linesOf(message);
  // Without calls providers refuse a message that has no text at all.
  return calls.length > 0
    ? { role: "assistant", content: content || null, tool_calls: calls }
    : { role: "assistant", content };
}

/**
 * Fields that are not wanted are left out rather than sent empty. `extra` is spread last, so it
 * replaces fields of the same name.
 */
function chatCompletionsBody(settings: AgentSettings, request: ModelRequest): object {
  const { system, messages, tools, maxTokens, onDraft, effort, extra } = request;
  // Without a known company the body keeps to the older and plainer fields: max_tokens,
  // reasoning_effort, and no stream_options.
  const company = companyAt(settings.baseUrl);
  const isOpenRouter = company === "openrouter";
  return {
    model: settings.model.trim(),
    messages: [
      { role: "system", content: system },
      ...messages.flatMap((message) =>
        message.role === "user" ? userMessages(message) : assistantMessage(message),
      ),
    ],
    ...(tools.length > 0 && {
      tools: tools.map(({ name, description, parameters }) => ({
        type: "function",
        function: { name, description, parameters },
      })),
    }),
    // OpenAI's newer models refuse the old name, which is the only one that others know.
    ...(maxTokens && { [company === "openai" ? "max_completion_tokens" : "max_tokens"]: maxTokens }),
    ...(onDraft && { stream: true }),
    // Otherwise a streamed answer does not say what it used. Providers that nobody here knows may refuse the field.
    ...(onDraft && company && !isOpenRouter && { stream_options: { include_usage: true } }),
    ...(isOpenRouter && { usage: { include: true } }),
    ...(effort && (isOpenRouter ? { reasoning: { effort } } : { reasoning_effort: effort })),
    ...extra,
  };
}

/**
 * For calls that come without an id. The result has to name its call when it is sent back, so an
 * empty id would not do.
 */
const randomCallId = () => `call_${Math.random().toString(36).slice(2)}`;

/**
 * No usage gives undefined, not zeros. The cost is left out when the provider names none, so it
 * can't be mistaken for a price of 0.
 */
function readUsage(usage: Usage | null | undefined): ModelUsage | undefined {
  if (!usage) return undefined;
  const { prompt_tokens: input = 0, completion_tokens: output = 0, cost } = usage;
  return { input, output, ...(typeof cost === "number" && { cost }) };
}

/**
 * Sources come in two forms: bare addresses, which serve as their own title, and annotations,
 * which may bring one. Entries without an address are dropped.
 */
const citedSources = (citations: readonly unknown[], annotations: readonly Annotation[]): ModelSource[] => [
  ...citations.flatMap((url) => (typeof url === "string" ? [{ title: url, url }] : [])),
  ...annotations.flatMap(({ url_citation: cited }) =>
    cited?.url ? [{ title: cited.title || cited.url, url: cited.url }] : [],
  ),
];

/**
 * Reads the first choice only. Without choices the reply has no parts and is not truncated. Text
 * goes before the calls, since this form keeps them in separate fields and tells no order between
 * them.
 */
function readChatCompletion({ choices = [], citations, usage }: Answer): ModelReply {
  const [choice] = choices;
  const { content, tool_calls: calls, annotations } = choice?.message ?? {};
  return {
    parts: [
      ...(content ? [{ type: "text" as const, text: content }] : []),
      ...(calls ?? []).map((call) => ({
        type: "tool_call" as const,
        id: call.id || randomCallId(),
        // A name must go back with the answer.
        name: call.function?.name || "unnamed",
        args: parseArguments(call.function?.arguments ?? ""),
      })),
    ],
    sources: uniqueSources(citedSources(citations ?? [], annotations ?? [])),
    truncated: choice?.finish_reason === "length",
    usage: readUsage(usage),
  };
}

/** Puts a streamed answer together. Each event brings some of the text, or of the calls by their places. */
class StreamedAnswer {
  #text = "";
  /**
   * Filled by the provider's index, so there may be gaps until the getter filters them out.
   */
  readonly #calls: { id: string; function: { name: string; arguments: string } }[] = [];
  readonly #annotations: Annotation[] = [];
  #plan = 0;
  #finishReason: string | undefined;
  #citations: unknown[] | undefined;
  #usage: Usage | undefined;
  #isWhole = false;

  get answer(): Answer {
    // Either sign is enough: a stream may close after its finish reason without a last event, or
    // send the last event without a reason. With neither, the connection broke off.
    if (!this.#isWhole && !this.#finishReason) throw new Error(brokenAnswer);
    const message = {
      content: this.#text,
      tool_calls: this.#calls.filter(Boolean),
      annotations: this.#annotations,
    };
    return {
      choices: [{ message, finish_reason: this.#finishReason }],
      citations: this.#citations,
      usage: this.#usage,
    };
  }

  end(): void {
    this.#isWhole = true;
  }

  /** Answers how far the reply is when the event brought some of it. */
  take({ choices, citations, usage }: StreamEvent): ModelDraft | undefined {
    // Read before the check for a choice, because the event with the usage may come at the end
    // with an empty list of choices.
    this.#usage = usage ?? this.#usage;
    this.#citations = citations ?? this.#citations;
    const [choice] = choices ?? [];
    if (!choice) return undefined;
    // Later events often carry null here, which must not wipe out a reason that has already come.
    this.#finishReason = choice.finish_reason ?? this.#finishReason;
    const { content, tool_calls: calls, annotations } = choice.delta ?? {};
    this.#annotations.push(...(annotations ?? []));
    this.#text += content ?? "";
    for (const call of calls ?? []) this.#takeCall(call);
    // Events that bring only a role, a reason or sources give no draft, so onDraft is not called
    // for them.
    return content || calls?.length ? { text: this.#text, plan: this.#plan } : undefined;
  }

  /**
   * A piece without an index counts as a new call at the end. With an index, pieces grow together:
   * '{"id"' and ':1}' at index 0 become one call with '{"id":1}'.
   */
  #takeCall({ index = this.#calls.length, id, function: called }: CalledFunction & { index?: number }): void {
    this.#calls[index] ??= { id: "", function: { name: "", arguments: "" } };
    const call = this.#calls[index];
    const { name = "", arguments: text = "" } = called ?? {};
    // The first id that isn't empty stays, while name and arguments are added to.
    call.id ||= id ?? "";
    call.function.name += name;
    call.function.arguments += text;
    this.#plan += text.length;
  }
}

async function readStream(
  response: Response,
  settings: AgentSettings,
  onDraft: (draft: ModelDraft) => void,
): Promise<Answer> {
  const streamed = new StreamedAnswer();
  for await (const value of sseDataEvents(response)) {
    // Has to be checked first, since this value is a mark and not an event with fields.
    if (value === lastEvent) {
      streamed.end();
      break;
    }
    const event = value as StreamEvent;
    // A provider can fail after it began to answer with a good status, so the error arrives as an
    // event.
    if (event.error) throw streamError(event.error, settings);
    const draft = streamed.take(event);
    // Runs on past the finish reason, as the usage may still follow it.
    if (draft) onDraft(draft);
  }
  return streamed.answer;
}

/**
 * Errors of the request, the stream and the reading all reach the caller as a rejected promise;
 * half a reply is never returned as a whole one.
 */
export async function callChatCompletions(
  settings: AgentSettings,
  request: ModelRequest,
  signal: AbortSignal,
): Promise<ModelReply> {
  const address = `${trimBaseUrl(settings.baseUrl)}/chat/completions`;
  const body = chatCompletionsBody(settings, request);
  const response = await askProvider(settings, address, bearerHeaders(settings), body, signal);
  return readChatCompletion(
    request.onDraft
      ? await readStream(response, settings, request.onDraft)
      : ((await readJson(response, settings)) as Answer),
  );
}
