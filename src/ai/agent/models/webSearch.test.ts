/*
 * Runs callModel with web search on and a replaced fetch, and checks both directions: the address
 * and body that go out, and the text, sources and usage that come back. The three canned answers
 * say the same thing in three provider forms, so one expectation serves every row of the table.
 */
import { afterEach, expect, test, vi } from "vitest";
import type { AgentSettings } from "../agentRecords.ts";
import { callModel } from "./callModel.ts";
import { agentProviderPresets } from "./providers.ts";

afterEach(() => vi.restoreAllMocks());

/**
 * The first output item has no content, as a search step has none, and the reader has to pass over
 * it.
 */
const responses = {
  output: [
    { type: "web_search_call" },
    { content: [{ type: "output_text", text: "42", annotations: [{ url: "https://a.test", title: "A" }] }] },
  ],
  usage: { input_tokens: 5, output_tokens: 1 },
};
/**
 * The text comes in two parts that have to be joined without anything between them: "4" and "2"
 * give "42".
 */
const gemini = {
  candidates: [
    {
      content: { parts: [{ text: "4" }, { text: "2" }] },
      groundingMetadata: { groundingChunks: [{ web: { uri: "https://a.test", title: "A" } }] },
    },
  ],
  usageMetadata: { promptTokenCount: 5, candidatesTokenCount: 1 },
};
const annotations = [{ url_citation: { url: "https://a.test", title: "A" } }];
const completion = {
  choices: [{ message: { content: "42", annotations }, finish_reason: "stop" }],
  usage: { prompt_tokens: 5, completion_tokens: 1 },
};

/** Asks a provider a question that it may answer from the web. */
async function search(name: string, answer: object, more: Partial<AgentSettings> = {}) {
  // Index 7 is the last preset, the one for other compatible providers. A preset added before it
  // moves it, and this number has to follow.
  const preset = agentProviderPresets.find((one) => one.name.startsWith(name)) ?? agentProviderPresets[7];
  const send = vi.spyOn(globalThis, "fetch").mockResolvedValue(Response.json(answer));
  const { kind, baseUrl, model } = preset;
  const settings = { provider: preset.name, kind, baseUrl, model, apiKey: "k", webSearch: true, ...more };
  const reply = await callModel(
    settings as AgentSettings,
    {
      system: "Be brief",
      messages: [{ role: "user", parts: [{ type: "text", text: "What is it?" }] }],
      tools: [],
    },
    new AbortController().signal,
  );
  // If nothing was sent, init is undefined and JSON.parse fails on the word "undefined", so a
  // search that never reaches fetch cannot pass.
  const [address, init] = send.mock.calls[0] ?? [];
  return { reply, address, body: JSON.parse(String(init?.body)) };
}

test.each([
  [
    "ChatGPT",
    responses,
    "https://api.openai.com/v1/responses",
    { tools: [{ type: "web_search" }], input: "What is it?" },
  ],
  ["Grok", responses, "https://api.x.ai/v1/responses", { instructions: "Be brief" }],
  [
    "Gemini",
    gemini,
    "https://generativelanguage.googleapis.com/v1beta/models/gemini-4-hydrogen:generateContent",
    { tools: [{ google_search: {} }] },
  ],
  ["OpenRouter", completion, "https://openrouter.ai/api/v1/chat/completions", { plugins: [{ id: "web" }] }],
])("%s answers from the web in its own form", async (name, answer, address, body) => {
  const asked = await search(name, answer);
  expect(asked.reply).toMatchObject({
    parts: [{ type: "text", text: "42" }],
    sources: [{ url: "https://a.test", title: "A" }],
    usage: { input: 5, output: 1 },
  });
  expect(asked.address).toBe(address);
  // toMatchObject lets further fields through, so each row names only what sets its provider
  // apart.
  expect(asked.body).toMatchObject(body);
});

test("the server's own AI searches when it is told to, and others answer without the web", async () => {
  // These fields are spread last in search, so they replace the provider name and address of the
  // preset.
  const hosted = { provider: "Ruvel AI", baseUrl: "https://notes.test/api/teams/t/agent" };
  expect((await search("Other", completion, { ...hosted, model: "ruvel-edit" })).body.web_search).toBe(true);
  // Takes the first spy away, so that the second search looks at its own first call.
  vi.restoreAllMocks();
  const other = await search("DeepSeek", completion);
  expect(other.address).toBe("https://api.deepseek.com/v1/chat/completions");
  expect(other.body).not.toHaveProperty("plugins");
});
