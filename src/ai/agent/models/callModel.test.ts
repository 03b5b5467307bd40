/*
 * Tests callModel and listProviderModels over real HTTP against a fake provider on this machine. A
 * test scripts the replies, asks through `ask`, and then checks the result or the request that the
 * fake recorded. Several tests run for both forms of API, which must give the same reply and the
 * same messages. The fake and its list of requests are shared by all tests, so they look at the
 * last request or compare with an earlier count.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { startFakeUpstream } from "../../../../server/fakeUpstream.ts";
import type { AgentMessage, AgentSettings } from "../agentRecords.ts";
import type { ModelDraft, ModelRequest } from "../modelContract.ts";
import { callModel } from "./callModel.ts";
import { listProviderModels } from "./listProviderModels.ts";
import { brokenAnswer, unreachableProvider, unreadableAnswer } from "./providerErrors.ts";

let upstream: Awaited<ReturnType<typeof startFakeUpstream>>;
beforeAll(async () => {
  upstream = await startFakeUpstream();
});
afterAll(() => upstream.close());
afterEach(() => vi.restoreAllMocks());
// Replies that one test scripted and did not use must not answer the next.
beforeEach(async () => {
  await fetch(`${upstream.url}/script`, { method: "DELETE" });
});

/**
 * Has to be awaited before asking, so that the replies are in place. Each argument answers one
 * request.
 */
const script = (...replies: object[]) =>
  fetch(`${upstream.url}/script`, { method: "POST", body: JSON.stringify(replies) });
/**
 * Without any request this parses an empty text and throws, which fails the test.
 */
const sentBody = () => JSON.parse(upstream.requests.at(-1)?.body ?? "");

/**
 * The spaces and the slash at the end are there on purpose: the tests below expect model and key
 * without them, and an address that still works.
 */
const settingsFor = (kind: AgentSettings["kind"], more: Partial<AgentSettings> = {}): AgentSettings => ({
  source: "own",
  provider: "Other (OpenAI-compatible)",
  kind,
  baseUrl: ` ${upstream.url}/v1/ `,
  model: "claude-sonnet-5-5 ",
  apiKey: " sk-secret ",
  webSearch: false,
  fastModel: "",
  editModel: "",
  effort: "",
  ...more,
});

/** It began with a provider whose ids others refuse. */
const messages: AgentMessage[] = [
  { role: "user", parts: [{ type: "text", text: "Look at my page" }] },
  { role: "assistant", parts: [{ type: "tool_call", id: "fetch:1", name: "fetch", args: { id: "p" } }] },
  {
    role: "user",
    parts: [
      { type: "tool_result", id: "fetch:1", content: "No page", isError: true },
      { type: "text", text: "And now?" },
    ],
  },
];
const fetchTool = {
  name: "fetch",
  description: "Reads a page",
  parameters: { type: "object" as const, properties: { id: { type: "string" } } },
};
/**
 * `more` comes last and can replace any field. The default signal never fires.
 */
const ask = (
  settings: AgentSettings,
  more: Partial<ModelRequest> = {},
  signal = new AbortController().signal,
) => callModel(settings, { system: "Be brief", messages, tools: [fetchTool], ...more }, signal);

/**
 * The second call has arguments that break off, to show what becomes of JSON that can't be parsed.
 * A pieceLength of 5 makes the first piece of text "Here ".
 */
const reply = {
  text: "Here you are",
  calls: [
    { name: "fetch", arguments: { id: "page_1" } },
    { name: "fetch", arguments: '{"id' },
  ],
  sources: [{ url: "https://a.test/", title: "A" }],
  usage: { input: 1_000_000, output: 100_000 },
  pieceLength: 5,
};
/**
 * The id may be any text that isn't empty. The broken call is left out here and checked on its
 * own.
 */
const parts = [
  { type: "text", text: "Here you are" },
  { type: "tool_call", id: expect.stringMatching(/./), name: "fetch", args: { id: "page_1" } },
];

// Two replies are scripted, one for the whole answer and one for the streamed one.
test.each(["openai", "anthropic"] as const)("a reply is the same whole and streamed (%s)", async (kind) => {
  await script(reply, reply);
  const drafts: ModelDraft[] = [];
  const whole = await ask(settingsFor(kind));
  const streamed = await ask(settingsFor(kind), { onDraft: (draft) => drafts.push(draft) });
  for (const { parts: given, sources, truncated, usage } of [whole, streamed]) {
    expect(given.slice(0, 2)).toEqual(parts);
    expect({ sources, truncated }).toEqual({ sources: reply.sources, truncated: false });
    // The price is known for one of them: 2 dollars for what was sent and 1 for the answer.
    expect(usage).toMatchObject({ ...reply.usage, ...(kind === "anthropic" && { cost: 3 }) });
  }
  // Arguments that can't be parsed are kept as they came, under `_unreadable`, and the reply does
  // not fail.
  expect(streamed.parts[2]).toMatchObject({ args: { _unreadable: '{"id' } });
  expect(drafts[0]).toEqual({ text: "Here ", plan: 0 });
  // The plan counts characters over all calls: 15 for the first and 4 for the broken one give 19.
  expect(drafts.at(-1)).toEqual({ text: "Here you are", plan: '{"id":"page_1"}{"id'.length });
});

// The result of the tool has to stand before the text of the same user message. The id "fetch:1"
// stays as it is in this form, and no field about streaming is sent, since there is no onDraft.
test("chat completions are asked in the form of chat completions", async () => {
  await ask(settingsFor("openai"), { effort: "low", maxTokens: 2000 });
  expect(upstream.requests.at(-1)?.headers.authorization).toBe("Bearer sk-secret");
  expect(sentBody()).toEqual({
    model: "claude-sonnet-5-5",
    messages: [
      { role: "system", content: "Be brief" },
      { role: "user", content: "Look at my page" },
      {
        role: "assistant",
        content: null,
        tool_calls: [
          { id: "fetch:1", type: "function", function: { name: "fetch", arguments: '{"id":"p"}' } },
        ],
      },
      { role: "tool", tool_call_id: "fetch:1", content: "No page" },
      { role: "user", content: "And now?" },
    ],
    tools: [{ type: "function", function: fetchTool }],
    max_tokens: 2000,
    reasoning_effort: "low",
  });
});

// Shows the colon of "fetch:1" replaced in call and result alike, the limit used when none is
// given, the search tool after the app's own, and the two marks: one on the system text, one on
// the very last block.
test("Messages are asked in the form of Messages, and remember what is sent again", async () => {
  await ask(settingsFor("anthropic", { webSearch: true }), { effort: "high" });
  const remembered = { cache_control: { type: "ephemeral" } };
  expect(upstream.requests.at(-1)?.headers["x-api-key"]).toBe("sk-secret");
  expect(sentBody()).toEqual({
    model: "claude-sonnet-5-5",
    max_tokens: 16_000,
    output_config: { effort: "high" },
    system: [{ type: "text", text: "Be brief", ...remembered }],
    tools: [
      { name: "fetch", description: "Reads a page", input_schema: fetchTool.parameters },
      { type: "web_search_20250305", name: "web_search", max_uses: 5 },
    ],
    messages: [
      { role: "user", content: [{ type: "text", text: "Look at my page" }] },
      {
        role: "assistant",
        content: [{ type: "tool_use", id: "fetch_1", name: "fetch", input: { id: "p" } }],
      },
      {
        role: "user",
        content: [
          { type: "tool_result", tool_use_id: "fetch_1", content: "No page", is_error: true },
          { type: "text", text: "And now?", ...remembered },
        ],
      },
    ],
  });
});

const advice = " Check the API key in the agent's settings.";
// In the 401 case the key in the provider's words is replaced by "…", and the full stop is not
// doubled. The last four cases begin with half a reply, so they fail in the middle of the stream.
test.each([
  [{ status: 400, text: "Bad model" }, "The AI provider answered 400: Bad model."],
  [{ status: 401, text: "Not sk-secret." }, `The AI provider answered 401: Not ….${advice}`],
  [{ text: "Half", fault: "error" }, "The AI provider answered: The model is overloaded."],
  [{ text: "Half", fault: "early end" }, brokenAnswer],
  [{ text: "Half", fault: "cut" }, brokenAnswer],
  [{ text: "Half", fault: "broken line" }, unreadableAnswer],
])("%j is told as %j", async (failure, message) => {
  // Both forms must tell a failure in the same words.
  for (const kind of ["openai", "anthropic"] as const) {
    await script(failure);
    await expect(ask(settingsFor(kind), { onDraft() {} })).rejects.toThrow(new Error(message));
  }
});

// Replacing a key of "e" wherever it occurs would spoil "The key", so the sentence has to come
// through unchanged.
test("a short key leaves the words of a message whole", async () => {
  await script({ status: 400, text: "The key is bad" });
  await expect(ask(settingsFor("openai", { apiKey: "e" }))).rejects.toThrow("400: The key is bad.");
});

// The number of requests must stay the same, which proves that the checks come before the sending.
// The second key fails for its "…", which lies outside the printable ASCII signs.
test("what is missing is said before anything is sent", async () => {
  const before = upstream.requests.length;
  const faults: [Partial<AgentSettings>, string][] = [
    [{ apiKey: " " }, "Add your API key"],
    [{ apiKey: "sk-…" }, "This is no API key"],
    [{ model: "" }, "Choose a provider and model"],
    [{ baseUrl: "ai.test/v1" }, "must begin with https://"],
  ];
  for (const [fault, message] of faults)
    await expect(ask(settingsFor("openai", fault))).rejects.toThrow(message);
  expect(upstream.requests).toHaveLength(before);
});

test("a busy provider is asked three times, as late as it wants but for 20 seconds", async () => {
  const waits: unknown[] = [];
  // Timers run at once, so the test takes no real time. Only waits of a second or more are noted,
  // which keeps out short timers.
  vi.spyOn(globalThis, "setTimeout").mockImplementation(((run: () => void, ms?: number) => {
    if (ms && ms >= 1000) waits.push(ms);
    queueMicrotask(run);
    return 0;
  }) as unknown as typeof setTimeout);
  const answers = [
    new Response("", { status: 429, headers: { "retry-after": "60" } }),
    new Response("", { status: 503 }),
    new Response('{"error":{"message":"Down"}}', { status: 503 }),
  ];
  const send = vi.spyOn(globalThis, "fetch");
  for (const answer of answers) send.mockResolvedValueOnce(answer);
  await expect(ask(settingsFor("openai"))).rejects.toThrow("The AI provider answered 503: Down.");
  // The wish for 60 seconds is cut to 20; without a wish the second wait is 4 seconds. The third
  // answer is final, so no third wait follows.
  expect(waits).toEqual([20_000, 4000]);
  send.mockRejectedValue(new TypeError("Failed to fetch"));
  await expect(ask(settingsFor("openai"))).rejects.toThrow(unreachableProvider);
  // Three tries for the busy provider and three for the one that can't be reached.
  expect(send).toHaveBeenCalledTimes(6);
});

const isStopped = { name: "AbortError", message: "Stopped" };

// Aborts at the first draft. One character every 50 ms leaves most of the answer still to come by
// then.
test("stopping hangs up", async () => {
  await script({ text: "A very long answer", pieceLength: 1, pause: 50 });
  const stop = new AbortController();
  const asked = ask(settingsFor("openai"), { onDraft: () => stop.abort() }, stop.signal);
  await expect(asked).rejects.toMatchObject(isStopped);
  // Polled, since the server notices the closed connection a little later than the caller.
  await expect.poll(() => upstream.requests.at(-1)?.hungUp).toBe(true);
});

test("stopping ends the wait for the next try", async () => {
  await script({ status: 503, retryAfter: 20 });
  const [stop, count] = [new AbortController(), upstream.requests.length];
  const asked = ask(settingsFor("openai"), {}, stop.signal);
  // Waits until the first try has arrived, so that the abort falls after it and not before
  // anything was sent.
  await expect.poll(() => upstream.requests.length).toBe(count + 1);
  stop.abort();
  await expect(asked).rejects.toMatchObject(isStopped);
});

test("models that talk are listed, and none when the provider doesn't answer", async () => {
  const { signal } = new AbortController();
  expect(await listProviderModels(settingsFor("openai"), signal)).toEqual(["stand-in", "stand-in-small"]);
  // An address that can't be used gives an empty list and no error.
  expect(await listProviderModels(settingsFor("openai", { baseUrl: "nowhere" }), signal)).toEqual([]);
});
