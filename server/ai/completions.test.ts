/*
 * Puts the completion route through whole requests: a team server runs against a fake upstream,
 * and the tests look at what the asker receives, what the upstream was sent, what was logged and
 * which tokens were counted. The upstream and the server are started once and shared, so
 * `beforeEach` empties the list of requests and the table of usage. A test first posts a script
 * that tells the upstream how to answer, then asks through `server.ask` or `stream`, and reads the
 * result with `sent` or straight from the database. Two tests need no request: they call
 * `replyLimit` and `readSettings` directly.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { startFakeUpstream } from "../fakeUpstream.ts";
import { readSettings, type Settings } from "../frame/settings.ts";
import { startTeamServer, type TeamServer } from "../sync/teamFixture.ts";
import { replyLimit } from "./askModel.ts";

/**
 * Tests look for this exact text: it must arrive upstream as the bearer key and must turn up
 * neither in an answer nor in the log.
 */
const key = "sk-the-key-of-this-server";
const path = "agent/chat/completions";
const messages = [{ role: "user", content: "My secret note" }];
const build = { model: "ruvel-build", messages };

let upstream: Awaited<ReturnType<typeof startFakeUpstream>>;
let ai: NonNullable<Settings["ai"]>;
let server: TeamServer;
// The upstream comes first, because its address is part of the settings that the server starts
// with.
beforeAll(async () => {
  upstream = await startFakeUpstream();
  ai = {
    url: `${upstream.url}/v1`,
    key,
    buildModel: "large",
    editModel: "small",
    search: { plugins: [{ id: "web" }] },
    monthlyTokens: 1000,
    polishModel: "polisher",
    polishLongModel: "long-polisher",
  };
  server = await startTeamServer({ ai });
});
afterAll(async () => {
  await server.stop();
  await upstream.close();
});
// With 1000 tokens a month for each person, usage left over from one test would have the next one
// refused with `ai_quota`. The list is emptied in place, so it stays the same array that the
// upstream holds.
beforeEach(() => {
  upstream.requests.length = 0;
  server.context.db.exec("DELETE FROM ai_usage");
});

const script = (reply: object) =>
  fetch(`${upstream.url}/script`, { method: "POST", body: JSON.stringify(reply) });
/**
 * Takes the latest call to the model, whatever else was requested. Without one, the key is
 * undefined and the body null.
 */
const sent = () => {
  const request = upstream.requests.findLast((one) => one.path === "/v1/chat/completions");
  return { key: request?.headers.authorization, body: JSON.parse(request?.body ?? "null") };
};
const stream = (signal?: AbortSignal) =>
  fetch(server.addressOf(path), {
    method: "POST",
    headers: { Authorization: `Bearer ${server.tokens.member}` },
    body: JSON.stringify({ ...build, stream: true }),
    signal,
  });

// The 90,000 tokens asked for are cut to 16,000, while the 2000 further down are below the cap and
// pass unchanged. `temperature` and `models` are not in the schema of the request, so they get
// lost when it is parsed.
test("the server's own model answers, and only what a request may decide goes to it", async () => {
  await script({ text: "Here", usage: { input: 90, output: 10 } });
  const tools = [{ type: "function", function: { name: "fetch", parameters: { type: "object" } } }];
  const asked = { ...build, tools, max_tokens: 90_000, temperature: 2, models: ["expensive"] };
  const { status, body } = await server.ask("member", "POST", path, asked);
  expect([status, body.choices[0].message.content, body.usage.prompt_tokens]).toEqual([200, "Here", 90]);
  expect(sent()).toEqual({
    key: `Bearer ${key}`,
    body: { model: "large", messages, tools, max_tokens: 16_000 },
  });

  // A search adds the fields of the `search` setting beside the model. `web_search` itself is a
  // word of this server and is not passed on.
  const search = { model: "ruvel-edit", messages, web_search: true, max_tokens: 2000 };
  expect((await server.ask("member", "POST", path, search)).status).toBe(200);
  expect(sent().body).toEqual({ plugins: [{ id: "web" }], model: "small", messages, max_tokens: 2000 });
});

// The host must match exactly: a name that merely contains "openai" gets the common `max_tokens`.
test("the limit of an answer has the name that its provider knows", () => {
  expect(replyLimit({ url: "https://api.openai.com/v1" }, 5)).toEqual({ max_completion_tokens: 5 });
  expect(replyLimit({ url: "https://openai.test/v1" }, 5)).toEqual({ max_tokens: 5 });
});

// The text has 13 characters, so pieces of 4 make four events: 4 + 4 + 4 + 1. The usage that the
// upstream reports, 20 + 4, is what the table must hold in the end.
test("an answer streams as it is written, and ends with its last word", async () => {
  await script({ text: "One two three", pieceLength: 4, usage: { input: 20, output: 4 } });
  const answer = await stream();
  expect(answer.headers.get("content-type")).toBe("text/event-stream");
  const text = await answer.text();
  // Nothing but data events may come. The sign of life of `relayStream` would not match, but its
  // first is due after 20 seconds.
  expect(text).toMatch(/^(data: \S.*\n\n)+$/);
  expect(text).toMatch(/data: \[DONE\]\n\n$/);
  expect(text.match(/"content":"[^"]+"/g)).toHaveLength(4);
  expect(sent().body.stream_options).toEqual({ include_usage: true });
  expect(server.context.db.prepare("SELECT user, tokens FROM ai_usage").all()).toEqual([
    { user: "usr_member", tokens: 24 },
  ]);
});

test.each(["error", "broken line", "early end", "cut"])(
  "a stream that fails by “%s” says so and does not pass for the whole",
  async (fault) => {
    await script({ text: "Half of it", fault });
    const text = await (await stream()).text();
    // The status was sent before the fault showed, so the failure can only be told as an event
    // inside the stream. The missing `[DONE]` matters as much: with it, a client would take the
    // half for the whole.
    expect(text).toContain('{"error":{"message":"Ruvel AI is not answering. Try again."');
    expect(text).not.toMatch(/overloaded|DONE/);
    expect(server.context.log.lines.join("\n")).not.toContain("failure in");
  },
);

test("who hangs up stops the model, too, and so does the end of the server", async () => {
  const slow = { text: "A very long answer indeed", pieceLength: 1, pause: 50 };
  await script(slow);
  const stop = new AbortController();
  // Reading one piece makes sure that the answer has begun before the asker leaves, so this goes
  // through `relayStream` and not through a failed call.
  await (await stream(stop.signal)).body?.getReader().read();
  stop.abort();
  await expect.poll(() => upstream.requests.at(-1)?.hungUp).toBe(true);
  const counted = server.context.db.prepare("SELECT tokens FROM ai_usage").pluck();
  // A stream that is cut has reported no usage, so the count is an estimate from the size of the
  // request and the events so far. Therefore the test asks for a lower bound and no exact number.
  await expect.poll(() => counted.get()).toBeGreaterThan(5);

  // What was sent is charged for, also before the first word of an answer.
  server.context.db.exec("DELETE FROM ai_usage");
  // A minute of delay keeps `callModel` waiting for the first word, so that hanging up ends in its
  // `catch`, where `countWhenLeft` does the counting.
  await script({ delay: 60_000 });
  upstream.requests.length = 0;
  const leave = new AbortController();
  // Leaving rejects this fetch. Without the empty handler, that would be an unhandled rejection
  // and fail the run.
  stream(leave.signal).catch(() => {});
  // Only a request that has reached the upstream is a fair case: leaving earlier might end it
  // before anything was sent.
  await expect.poll(() => upstream.requests.length).toBe(1);
  leave.abort();
  await expect.poll(() => counted.get()).toBeGreaterThan(5);

  await script({ delay: 60_000 });
  upstream.requests.length = 0;
  const waiting = server.ask("member", "POST", path, build);
  await expect.poll(() => upstream.requests.length).toBe(1);
  // Ends the running relays as a stopping server does. The asker is still there and must get a
  // proper refusal instead of waiting out the minute.
  server.context.relays.end();
  expect((await waiting).body.code).toBe("ai_failed");
});

// Each row holds the script of the upstream, then the status and the code that the asker sees. The
// 400 becomes `too_large` because its words match `tooLong` in `askModel.ts`; another 400 would be
// `ai_failed`. The 401 repeats the key in its text, which the last expectation must not find.
test.each([
  [{ status: 401, text: `Wrong key ${key}` }, 409, "ai_setup"],
  [{ status: 429, retryAfter: 7 }, 429, "slow_down"],
  [{ status: 500 }, 502, "ai_failed"],
  [{ status: 400, text: "maximum context length is 8192 tokens" }, 413, "too_large"],
  [{ fault: "cut" }, 502, "ai_failed"],
  [{ fault: "error" }, 502, "ai_failed"],
])("an upstream that answers %j becomes %i %s", async (reply, status, code) => {
  await script(reply);
  const answer = await server.ask("owner", "POST", path, build);
  expect([answer.status, answer.body.code]).toEqual([status, code]);
  if (status === 429) expect(answer.headers.get("retry-after")).toBe("7");
  expect(JSON.stringify(answer.body)).not.toContain(key);
});

test("refusals come before the model hears anything", async () => {
  const code = async (person: Parameters<TeamServer["ask"]>[0], body: object = build) => {
    const answer = await server.ask(person, "POST", path, body);
    return [answer.status, answer.body.code];
  };
  expect(await code("viewer")).toEqual([409, "ai_view_only"]);
  expect(await code("stranger")).toEqual([404, "no_team"]);
  expect(await code("member", { ...build, model: "gpt" })).toEqual([400, "bad_model"]);
  expect(await code("member", { ...build, messages: ["text"] })).toEqual([400, "bad_request"]);
  // Put together as text, 9999 objects deep, and sent with a plain `fetch`, since `server.ask`
  // takes an object.
  const deep = `{"model":"ruvel-build","messages":[${'{"a":'.repeat(9999)}1${"}".repeat(9999)}]}`;
  const answer = await fetch(server.addressOf(path), {
    method: "POST",
    headers: { Authorization: `Bearer ${server.tokens.member}` },
    body: deep,
  });
  expect(answer.status).toBe(400);

  const { db } = server.context;
  db.exec("UPDATE users SET email_verified = 0 WHERE id = 'usr_admin'");
  expect(await code("admin")).toEqual([409, "ai_email_unconfirmed"]);
  // The database lasts for the whole file and `beforeEach` clears only the usage. A later test
  // asks as the admin again and would be refused without this.
  db.exec("UPDATE users SET email_verified = 1 WHERE id = 'usr_admin'");
  // The first seven characters of an ISO time are year and month, which is the form that
  // `ai_usage` keeps.
  const month = new Date().toISOString().slice(0, 7);
  // Uses up exactly the 1000 tokens of the month, so nothing is left. It comes after the other
  // checks of this member, which would otherwise all end in `ai_quota`.
  db.prepare("INSERT INTO ai_usage (user, month, tokens) VALUES ('usr_member', ?, 1000)").run(month);
  expect(await code("member")).toEqual([402, "ai_quota"]);
  // Covers every refusal above at once: none of them may have cost a call.
  expect(upstream.requests).toEqual([]);

  const log = server.context.log.lines.join("\n");
  for (const secret of [key, "My secret note"]) expect(log).not.toContain(secret);
});

// The one answer takes 250,001 tokens where 1000 are allowed. That a single request oversteps is
// accepted; that thirty do so together is not. The delay of 300 ms keeps the first under way while
// the others arrive.
test("many requests at once use up no more than one may that begins with something left", async () => {
  await script({ text: "Here", usage: { input: 250_000, output: 1 }, delay: 300 });
  const answers = await Promise.all(
    Array.from({ length: 30 }, () => server.ask("admin", "POST", path, { ...build, max_tokens: 2000 })),
  );
  const codes = answers.map(({ status, body }) => (status === 200 ? 200 : body.code));
  // On a busy machine the last ones come after the answer.
  const refused = codes.filter((code) => code === "slow_down" || code === "ai_quota");
  // Which refusal a request gets depends on timing: `slow_down` while the first is running,
  // `ai_quota` once it is counted. Only the sum of 29 is certain.
  expect([codes.filter((code) => code === 200).length, refused.length]).toEqual([1, 29]);
  expect(server.context.db.prepare("SELECT tokens FROM ai_usage").all()).toEqual([{ tokens: 250_001 }]);
  expect((await server.ask("admin", "POST", path, build)).body.code).toBe("ai_quota");
});

test("a server without a model says so, and where there is one, devices learn it", async () => {
  const plain = await startTeamServer();
  const answer = await plain.ask("member", "POST", path, build);
  expect([answer.status, answer.body.code]).toEqual([409, "ai_off"]);
  expect((await plain.nobody.get("/api/config")).body.agent).toBeUndefined();
  expect((await server.nobody.get("/api/config")).body.agent).toEqual({ hosted: true });
  await plain.stop();
  // A missing search is announced as `search: false`, while a server that has one leaves the field
  // out.
  const unsearching = await startTeamServer({ ai: { ...ai, search: null } });
  expect((await unsearching.nobody.get("/api/config")).body.agent).toEqual({ hosted: true, search: false });
  await unsearching.stop();
});

test("half a setting stops the start with what is missing", () => {
  const url = { RUVEL_AI_URL: "https://ai.test/v1/" };
  const whole = { ...url, RUVEL_AI_KEY: "k", RUVEL_AI_BUILD_MODEL: "m" };
  // The slash at the end of the address is dropped, because `/chat/completions` is appended to it.
  // Without a model for edits, the one for building serves both.
  expect(readSettings(whole).ai).toMatchObject({ url: "https://ai.test/v1", editModel: "m", search: null });
  // A string must occur in the message, a pattern must match it. `[]` is valid JSON and still
  // refused, since the setting has to be an object.
  for (const [env, sentence] of [
    [url, "RUVEL_AI_URL needs RUVEL_AI_KEY and RUVEL_AI_BUILD_MODEL as well."],
    [{ RUVEL_AI_MONTHLY_TOKENS: "9" }, /^RUVEL_AI_MONTHLY_TOKENS needs RUVEL_AI_URL/],
    [{ RUVEL_SPEECH_KEY: "k" }, /^RUVEL_SPEECH_KEY needs RUVEL_SPEECH_URL/],
    [{ RUVEL_SUPPORT_CHAT: "on" }, "RUVEL_SUPPORT_CHAT needs RUVEL_AI_URL as well."],
    [{ ...whole, RUVEL_AI_SEARCH: "[]" }, /^RUVEL_AI_SEARCH must be a JSON object/],
    [{ ...whole, RUVEL_AI_URL: "ai.test" }, /^RUVEL_AI_URL must be an address/],
  ] as const) {
    expect(() => readSettings(env)).toThrow(sentence);
  }
});
