/*
 * Asks a model in the form of Messages and turns what comes back into the app's own reply. The
 * body is built from settings and request, sent through askProvider, then read in one of two ways:
 * as one JSON answer, or as events that StreamedAnswer gathers into the same Answer shape. Both
 * ways end in readAnthropicAnswer, so parts, sources and usage are worked out in one place. A
 * stream has to bring message_stop before its answer can be taken.
 */
import type { AgentMessage, AgentSettings, MessagePart, ModelUsage } from "../agentRecords.ts";
import type { ModelDraft, ModelReply, ModelRequest, ModelSource } from "../modelContract.ts";
import { askProvider } from "./askProvider.ts";
import { brokenAnswer, streamError } from "./providerErrors.ts";
import { replyCost, trimBaseUrl } from "./providers.ts";
import { readJson } from "./readJson.ts";
import { parseArguments, uniqueSources } from "./replyParts.ts";
import { sseDataEvents } from "./sseDataEvents.ts";

/* The form of Anthropic's Messages. */

interface Citation {
  url?: string;
  title?: string;
}

interface ContentBlock {
  type: string;
  text?: string;
  citations?: Citation[] | null;
  id?: string;
  name?: string;
  input?: Record<string, unknown>;
  /**
   * An array holds the pages a search found; a search that failed gives an object instead.
   */
  content?: Citation[] | object;
}

interface Usage {
  input_tokens?: number;
  output_tokens?: number;
  cache_read_input_tokens?: number | null;
  cache_creation_input_tokens?: number | null;
  server_tool_use?: { web_search_requests?: number } | null;
}

interface Answer {
  content?: ContentBlock[];
  stop_reason?: string | null;
  usage?: Usage;
}

/**
 * Which fields are filled depends on the type, so all are optional and StreamedAnswer checks them
 * before use.
 */
interface StreamEvent {
  type?: string;
  index?: number;
  message?: { usage?: Usage };
  content_block?: ContentBlock;
  delta?: { type?: string; text?: string; partial_json?: string; citation?: Citation; stop_reason?: string };
  usage?: Usage;
  error?: { message?: string };
}

/**
 * Messages demands a limit in the body, so this one is sent when the request names none.
 */
const longestReply = 16_000;
/** What is sent again with every step of a run the provider reads from its memory up to here. */
const remembered = { cache_control: { type: "ephemeral" } };
const searchTool = { type: "web_search_20250305", name: "web_search", max_uses: 5 };

/**
 * The last header is what lets a page in the browser call the provider directly.
 */
export const anthropicHeaders = ({ apiKey }: Pick<AgentSettings, "apiKey">) => ({
  "x-api-key": apiKey.trim(),
  "anthropic-version": "2023-06-01",
  "anthropic-dangerous-direct-browser-access": "true",
});

/** A chat may have begun with another provider, whose ids hold other signs. */
const idOf = ({ id }: { id: string }) => id.replace(/[^\w-]/g, "_");

function contentBlock(part: MessagePart) {
  // An empty text goes out as one space, so that the block is not empty.
  if (part.type === "text") return { type: "text", text: part.text || " " };
  if (part.type === "tool_call")
    return { type: "tool_use", id: idOf(part), name: part.name, input: part.args };
  const { content, isError } = part;
  // The id passes through the same idOf as that of the call. "fetch:1" becomes "fetch_1" in both
  // places, and the result still finds its call.
  return { type: "tool_result", tool_use_id: idOf(part), content, ...(isError && { is_error: true }) };
}

/**
 * Marks the last block of the last message, so the marked stretch grows with each step of a run.
 * The block is copied for this, and a last message without parts simply gets no mark.
 */
function messagesOf(messages: readonly AgentMessage[]) {
  return messages.map(({ role, parts }, index) => {
    const content: object[] = parts.map(contentBlock);
    const last = content.at(-1);
    if (last && index === messages.length - 1) content[content.length - 1] = { ...last, ...remembered };
    return { role, content };
  });
}

/**
 * Optional fields are spread in only when they hold something: an effort of "" or undefined leaves
 * out output_config altogether. The mark on the system text covers the tools too, because the
 * provider reads tools before system and messages.
 */
function anthropicBody(settings: AgentSettings, request: ModelRequest): object {
  const { system, messages, tools, maxTokens = longestReply, onDraft, effort } = request;
  return {
    model: settings.model.trim(),
    max_tokens: maxTokens,
    ...(onDraft && { stream: true }),
    ...(effort && { output_config: { effort } }),
    system: [{ type: "text", text: system, ...remembered }],
    tools: [
      ...tools.map(({ name, description, parameters }) => ({ name, description, input_schema: parameters })),
      ...(settings.webSearch ? [searchTool] : []),
    ],
    messages: messagesOf(messages),
  };
}

/**
 * A citation without an address is dropped, and one without a title shows its address.
 */
const citedSources = (citations: readonly Citation[]): ModelSource[] =>
  citations.flatMap(({ url, title }) => (url ? [{ url, title: title || url }] : []));

/**
 * Undefined means that the provider told nothing, which differs from counts of 0. Single counts
 * that are missing or null become 0 before the cost is worked out.
 */
function readUsage(model: string, usage: Usage | undefined): ModelUsage | undefined {
  if (!usage) return undefined;
  const counts: ModelUsage = {
    input: usage.input_tokens ?? 0,
    output: usage.output_tokens ?? 0,
    cacheRead: usage.cache_read_input_tokens ?? 0,
    cacheWrite: usage.cache_creation_input_tokens ?? 0,
    webSearches: usage.server_tool_use?.web_search_requests ?? 0,
  };
  return { ...counts, cost: replyCost(model, counts) };
}

/**
 * Block types not named here are passed over and leave no part behind.
 */
function readAnthropicAnswer(model: string, { content = [], stop_reason, usage }: Answer): ModelReply {
  const parts: ModelReply["parts"] = [];
  const sources: ModelSource[] = [];
  for (const block of content) {
    const last = parts.at(-1);
    if (block.type === "text" && block.text) {
      // Text that a search or a citation has split is joined again: "A", a search result and "B"
      // give one part "AB", since the search adds no part. After a tool call a new text part
      // begins, which keeps the order of the model.
      if (last?.type === "text") parts[parts.length - 1] = { type: "text", text: last.text + block.text };
      else parts.push({ type: "text", text: block.text });
      sources.push(...citedSources(block.citations ?? []));
    } else if (block.type === "tool_use") {
      const { id = "", name = "", input = {} } = block;
      parts.push({ type: "tool_call", id, name, args: input });
    } else if (block.type === "web_search_tool_result" && Array.isArray(block.content)) {
      sources.push(...citedSources(block.content));
    }
  }
  return {
    parts,
    sources: uniqueSources(sources),
    truncated: stop_reason === "max_tokens",
    usage: readUsage(model, usage),
  };
}

/** Puts a streamed answer together. Blocks come one after another, each under its number. */
class StreamedAnswer {
  readonly #blocks: ContentBlock[] = [];
  /**
   * The JSON of each call's arguments as it comes, under the same number as its block. It can be
   * parsed only when the block has ended.
   */
  readonly #inputs: string[] = [];
  readonly #draft: ModelDraft = { text: "", plan: 0 };
  #usage: Usage = {};
  #stopReason: string | undefined;
  #isWhole = false;

  /**
   * Throws until message_stop has come, so a connection that ends early is not taken for a
   * finished reply.
   */
  get answer(): Answer {
    if (!this.#isWhole) throw new Error(brokenAnswer);
    // Numbers may be left out.
    return { content: this.#blocks.filter(Boolean), stop_reason: this.#stopReason, usage: this.#usage };
  }

  /** Answers how far the reply is when the event brought some of it. */
  take({ type, index = 0, message, content_block, delta, usage }: StreamEvent): ModelDraft | undefined {
    // Counts come in two events. Assigning lets a later count replace an earlier one of the same
    // name, while the others stay.
    if (type === "message_start") Object.assign(this.#usage, message?.usage);
    else if (type === "message_delta") {
      this.#stopReason = delta?.stop_reason ?? this.#stopReason;
      Object.assign(this.#usage, usage);
    } else if (type === "content_block_start" && content_block) {
      // Copied because text, citations and input are written into it later.
      this.#blocks[index] = { ...content_block };
      this.#inputs[index] = "";
    } else if (type === "content_block_stop") this.#endBlock(index);
    else if (type === "message_stop") this.#isWhole = true;
    else if (type === "content_block_delta" && delta) {
      this.#extend(index, delta);
      // A copy, so that drafts already handed out do not change with the next event.
      return { ...this.#draft };
    }
    return undefined;
  }

  #endBlock(index: number): void {
    const [block, input] = [this.#blocks[index], this.#inputs[index]];
    // Without any pieces the input stays as the start of the block gave it.
    if (block && input) block.input = parseArguments(input);
  }

  #extend(
    index: number,
    { text = "", partial_json = "", citation }: NonNullable<StreamEvent["delta"]>,
  ): void {
    const block = this.#blocks[index];
    // A delta for a block that never started is ignored. Otherwise the input would begin with the
    // word "undefined".
    if (!block) return;
    if (text) block.text = (block.text ?? "") + text;
    if (citation) block.citations = [...(block.citations ?? []), citation];
    this.#inputs[index] += partial_json;
    this.#draft.text += text;
    this.#draft.plan += partial_json.length;
  }
}

async function readStream(
  response: Response,
  settings: AgentSettings,
  onDraft: (draft: ModelDraft) => void,
): Promise<Answer> {
  const streamed = new StreamedAnswer();
  for await (const value of sseDataEvents(response)) {
    const event = value as StreamEvent;
    // An error can come after a good status and half a reply, so it is looked for in each event.
    if (event.type === "error") throw streamError(event.error, settings);
    const draft = streamed.take(event);
    if (draft) onDraft(draft);
  }
  return streamed.answer;
}

export async function callAnthropic(
  settings: AgentSettings,
  request: ModelRequest,
  signal: AbortSignal,
): Promise<ModelReply> {
  const address = `${trimBaseUrl(settings.baseUrl)}/messages`;
  const body = anthropicBody(settings, request);
  const response = await askProvider(settings, address, anthropicHeaders(settings), body, signal);
  // The presence of onDraft decides both the stream field in the body and the way of reading, so
  // the two agree.
  const answer = request.onDraft
    ? await readStream(response, settings, request.onDraft)
    : ((await readJson(response, settings)) as Answer);
  return readAnthropicAnswer(settings.model, answer);
}
