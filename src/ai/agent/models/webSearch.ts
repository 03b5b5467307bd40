/*
 * Answers one question from the web in the way the provider supports, and brings what comes back
 * into a single ModelReply. The settings choose the way: first the kind, then the name of the
 * hosted provider, then the host of the address. For Responses and Gemini the request is built and
 * the answer read here, while the other ways hand an ordinary chat request with a search switch to
 * the shared callers. canSearchWeb follows the same choice, so callers can ask it before
 * webSearchAnswer would throw.
 */
import type { AgentSettings } from "../agentRecords.ts";
import type { ModelReply, ModelRequest, ModelSource } from "../modelContract.ts";
import { callAnthropic } from "./anthropic.ts";
import { askProvider } from "./askProvider.ts";
import { bearerHeaders, callChatCompletions } from "./chatCompletions.ts";
import { companyAt, hostedProvider, trimBaseUrl, type WebSearchRoute, webSearchRoutes } from "./providers.ts";
import { readJson } from "./readJson.ts";
import { uniqueSources } from "./replyParts.ts";

interface SearchQuestion {
  system: string;
  prompt: string;
}

interface Cited {
  url?: string;
  title?: string;
}

/** The form of Responses. */
interface ResponsesAnswer {
  /**
   * All fields are optional because the parsed JSON is merely cast to this form: readJson makes
   * sure of an object, not of what is in it.
   */
  output?: { content?: { type?: string; text?: string; annotations?: Cited[] }[] }[];
  output_text?: string;
  citations?: unknown[];
  usage?: { input_tokens?: number; output_tokens?: number };
}

/** The form of `generateContent`. */
interface GeminiAnswer {
  candidates?: {
    content?: { parts?: { text?: string }[] };
    groundingMetadata?: { groundingChunks?: { web?: { uri?: string; title?: string } }[] };
  }[];
  usageMetadata?: { promptTokenCount?: number; candidatesTokenCount?: number };
}

/**
 * Goes out with the Anthropic request alone; the other routes pass no limit.
 */
const longestAnswer = 4000;

/** How the provider answers one question from the web; undefined when it can't, or does so by a tool of its own. */
const webSearchRoute = ({ provider, baseUrl }: AgentSettings): WebSearchRoute | undefined => {
  // The name decides before the address is looked at, so the hosted provider may live under any
  // host.
  if (provider === hostedProvider) return "ruvel";
  const company = companyAt(baseUrl);
  return company && webSearchRoutes[company];
};

/**
 * Anthropic has no entry among the routes, so its kind is asked for separately, just as
 * webSearchAnswer does.
 */
export const canSearchWeb = (settings: AgentSettings): boolean =>
  settings.kind === "anthropic" || webSearchRoute(settings) !== undefined;

/**
 * A list of one or none, so that flatMap drops citations without an address. An empty title gives
 * way to the address too.
 */
const sourceOf = ({ url, title }: Cited): ModelSource[] => (url ? [{ url, title: title || url }] : []);

const answered = (text: string, sources: readonly ModelSource[], input = 0, output = 0): ModelReply => ({
  parts: [{ type: "text", text }],
  sources: uniqueSources(sources),
  truncated: false,
  usage: { input, output },
});

function readResponsesAnswer({
  output = [],
  output_text,
  citations = [],
  usage,
}: ResponsesAnswer): ModelReply {
  // Items without content, such as the search call itself, vanish here, and so does content of
  // other types.
  const items = output.flatMap(({ content }) => content ?? []).filter(({ type }) => type === "output_text");
  // output_text counts only when no text item was found; otherwise the same words could appear
  // twice.
  const text = items.length > 0 ? items.map((item) => item.text ?? "").join("\n") : (output_text ?? "");
  const urls = citations.flatMap((url) => (typeof url === "string" ? [{ url }] : []));
  const cited = [...items.flatMap(({ annotations }) => annotations ?? []), ...urls].flatMap(sourceOf);
  return answered(text, cited, usage?.input_tokens, usage?.output_tokens);
}

function readGeminiAnswer({ candidates = [], usageMetadata: usage }: GeminiAnswer): ModelReply {
  const [candidate] = candidates;
  // The parts are pieces of one running text, so they are joined directly, unlike the items of
  // Responses, which get a line each.
  const text = (candidate?.content?.parts ?? []).map((part) => part.text ?? "").join("");
  const chunks = candidate?.groundingMetadata?.groundingChunks ?? [];
  const cited = chunks.flatMap(({ web }) => sourceOf({ url: web?.uri, title: web?.title }));
  return answered(text, cited, usage?.promptTokenCount, usage?.candidatesTokenCount);
}

async function askResponses(
  settings: AgentSettings,
  { system, prompt }: SearchQuestion,
  signal: AbortSignal,
) {
  const body = {
    model: settings.model.trim(),
    instructions: system,
    input: prompt,
    tools: [{ type: "web_search" }],
  };
  const address = `${trimBaseUrl(settings.baseUrl)}/responses`;
  const response = await askProvider(settings, address, bearerHeaders(settings), body, signal);
  return readResponsesAnswer((await readJson(response, settings)) as ResponsesAnswer);
}

async function askGemini(settings: AgentSettings, { system, prompt }: SearchQuestion, signal: AbortSignal) {
  // generateContent lies beside the compatible interface: ".../v1beta/openai" becomes
  // ".../v1beta". Slashes at the end have to go first, or the pattern would not match.
  const base = trimBaseUrl(settings.baseUrl).replace(/\/openai$/, "");
  const address = `${base}/models/${encodeURIComponent(settings.model.trim())}:generateContent`;
  const body = {
    systemInstruction: { parts: [{ text: system }] },
    contents: [{ role: "user", parts: [{ text: prompt }] }],
    tools: [{ google_search: {} }],
  };
  const headers = { "x-goog-api-key": settings.apiKey.trim() };
  const response = await askProvider(settings, address, headers, body, signal);
  return readGeminiAnswer((await readJson(response, settings)) as GeminiAnswer);
}

/** One answer from the web, as one text with its sources. */
export async function webSearchAnswer(
  settings: AgentSettings,
  question: SearchQuestion,
  signal: AbortSignal,
): Promise<ModelReply> {
  const request: ModelRequest = {
    system: question.system,
    messages: [{ role: "user", parts: [{ type: "text", text: question.prompt }] }],
    tools: [],
  };
  // Has to come before the switch, which would end in the error for Anthropic. The copy turns the
  // search on whatever the settings say.
  if (settings.kind === "anthropic")
    return callAnthropic({ ...settings, webSearch: true }, { ...request, maxTokens: longestAnswer }, signal);
  switch (webSearchRoute(settings)) {
    case "openai":
      return askResponses(settings, question, signal);
    case "gemini":
      return askGemini(settings, question, signal);
    case "openrouter":
      return callChatCompletions(settings, { ...request, extra: { plugins: [{ id: "web" }] } }, signal);
    case "ruvel":
      return callChatCompletions(settings, { ...request, extra: { web_search: true } }, signal);
    default:
      // Reached when there is no route, which is when canSearchWeb says false.
      throw new Error(
        "This provider can't search the web from Ruvel. Pick Claude, ChatGPT, Gemini, Grok or OpenRouter, or turn web search off.",
      );
  }
}
