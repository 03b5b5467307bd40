import { afterAll, beforeAll, expect, test } from "vitest";
import { startFakeUpstream } from "../../fakeUpstream.ts";

let upstream: Awaited<ReturnType<typeof startFakeUpstream>>;
beforeAll(async () => {
  upstream = await startFakeUpstream();
});
afterAll(() => upstream.close());

const post = (path: string, body: object, init: RequestInit = {}) =>
  fetch(upstream.url + path, { method: "POST", body: JSON.stringify(body), ...init });
const ask = (more: object = {}, init?: RequestInit) =>
  post("/v1/chat/completions", { model: "any", messages: [{ role: "user", content: "Hi" }], ...more }, init);
/** What the events of a stream hold, without the last word. */
const eventsOf = (text: string) =>
  text
    .split("\n")
    .filter((line) => line.startsWith("data: {"))
    .map((line) => JSON.parse(line.slice(6)));

test("a queued reply comes once, whole or as a stream, in either form", async () => {
  const reply = {
    text: "Here you are",
    calls: [{ name: "fetch", arguments: { id: "page_1" } }],
    sources: [{ url: "https://a.test/" }],
    usage: { input: 7, output: 3 },
    pieceLength: 5,
  };
  await post("/script", [reply, reply, reply]);

  const { choices, usage } = await (await ask()).json();
  expect(choices[0]).toMatchObject({
    message: {
      content: "Here you are",
      tool_calls: [{ function: { name: "fetch", arguments: '{"id":"page_1"}' } }],
      annotations: [{ url_citation: { url: "https://a.test/" } }],
    },
    finish_reason: "tool_calls",
  });
  expect(usage).toMatchObject({ prompt_tokens: 7, completion_tokens: 3 });

  const streamed = await (await ask({ stream: true })).text();
  expect(streamed).toMatch(/data: \[DONE\]\n\n$/);
  const deltas = eventsOf(streamed).flatMap((event) => event.choices[0]?.delta ?? []);
  expect(deltas.map(({ content = "" }) => content).join("")).toBe("Here you are");
  const written = deltas.flatMap((delta) => delta.tool_calls ?? []).map((call) => call.function.arguments);
  expect(written.length).toBeGreaterThan(2);
  expect(written.join("")).toBe('{"id":"page_1"}');

  const messages = await post("/v1/messages", {
    model: "any",
    stream: true,
    messages: [{ role: "user", content: [{ type: "text", text: "Hi" }] }],
  });
  const types = eventsOf(await messages.text()).map(({ type, delta }) => delta?.type ?? type);
  expect(types).toEqual(expect.arrayContaining(["text_delta", "input_json_delta", "citations_delta"]));
  expect(types.at(-1)).toBe("message_stop");
  expect((await (await ask()).json()).choices[0].message.content).toContain("stand-in");
});

test("replies fail as real ones do", async () => {
  await post("/script", [
    { status: 429, retryAfter: 3, text: "Slow down" },
    { text: "Half", fault: "early end" },
    { text: "Half", fault: "error" },
    { text: "Half", fault: "cut" },
  ]);
  const busy = await ask();
  expect([busy.status, busy.headers.get("retry-after"), (await busy.json()).error.message]).toEqual([
    429,
    "3",
    "Slow down",
  ]);
  const early = await (await ask({ stream: true })).text();
  expect(early).toContain("Half");
  expect(early).not.toMatch(/DONE|"finish_reason":"/);
  expect(eventsOf(await (await ask({ stream: true })).text()).at(-1).error.message).toContain("overloaded");
  await expect(ask({ stream: true }).then((answer) => answer.text())).rejects.toThrow();
});

test("it notices who hangs up, and lets other origins ask", async () => {
  await post("/script", { text: "A very long answer", pieceLength: 1, pause: 50 });
  const stop = new AbortController();
  const answer = await ask({ stream: true }, { signal: stop.signal });
  await answer.body?.getReader().read();
  stop.abort();
  await expect.poll(() => upstream.requests.at(-1)?.hungUp).toBe(true);
  expect(upstream.requests.filter(({ hungUp }) => hungUp)).toHaveLength(1);

  const headers = { "Access-Control-Request-Headers": "authorization,x-api-key" };
  const preflight = await fetch(`${upstream.url}/v1/messages`, { method: "OPTIONS", headers });
  expect(preflight.headers.get("access-control-allow-headers")).toBe("authorization,x-api-key");
  expect(preflight.headers.get("access-control-allow-origin")).toBe("*");
});

test("unscripted it builds a tracker, changes it, and hears a sentence", async () => {
  const tools = ["build_workspace", "list_databases", "extend_database"].map((name) => ({
    type: "function",
    function: { name },
  }));
  const called = async (messages: object[]) => {
    const { message } = (await (await ask({ messages, tools })).json()).choices[0];
    return { name: message.tool_calls?.[0].function.name, message };
  };
  const request = { role: "user", content: "Build a tracker for my projects" };
  const first = await called([request]);
  expect(first.name).toBe("build_workspace");
  const result = (message: { tool_calls: { id: string }[] }, content: string) => ({
    role: "tool",
    tool_call_id: message.tool_calls[0]?.id,
    content,
  });
  const built = [request, first.message, result(first.message, "{}")];
  expect((await called(built)).name).toBeUndefined();
  const change = [...built, { role: "user", content: "Add a priority" }];
  const listed = await called(change);
  expect(listed.name).toBe("list_databases");
  const databases = JSON.stringify({ databases: [{ id: "database_1", properties: [] }] });
  const changed = await called([...change, listed.message, result(listed.message, databases)]);
  expect(changed.name).toBe("extend_database");

  const speech = await post("/v1/audio/transcriptions", {});
  expect((await speech.json()).text).toMatch(/milk/);
});
