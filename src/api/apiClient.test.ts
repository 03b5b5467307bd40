/*
 * Runs the client against a stubbed fetch, without a network. A test queues its answers first,
 * then calls the client; the stub records the request and hands out the next answer in order. Both
 * lists are shared by the tests and emptied after each one. Most cases ask which failures count as
 * the server's own, and when a 401 may report a lost sign-in.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { ApiClient, apiPath } from "./apiClient.ts";
import { ApiError, errorText } from "./apiError.ts";

// A fixed absolute address, which the Request built in the stub needs and the tests can compare
// with.
vi.mock("../platform/serverAddress.ts", () => ({ serverBaseUrl: () => "https://notes.example" }));

/**
 * Functions, not finished responses: a body can be read only once, and a test can change the
 * client while its request is under way.
 */
const answers: (() => Response | Promise<Response>)[] = [];
const sent: Request[] = [];
const answer = (status: number, body = "") => answers.push(() => new Response(body, { status }));

beforeEach(() => {
  vi.stubGlobal("fetch", (address: string, options: RequestInit) => {
    sent.push(new Request(address, options));
    const next = answers.shift();
    // With an empty queue the stub rejects with a TypeError, as fetch does when the connection
    // fails.
    return next ? Promise.resolve(next()) : Promise.reject(new TypeError("Failed to fetch"));
  });
});
afterEach(() => {
  answers.length = 0;
  sent.length = 0;
  vi.unstubAllGlobals();
});

// A post without a body still sends {}, while a deletion without one has neither body nor content
// type.
test("posts carry JSON and the token, deletions only what they are given", async () => {
  answer(200, "{}");
  answer(200, "{}");
  const client = new ApiClient("secret");
  await client.post("/api/x");
  expect(await client.del("/api/y")).toEqual({});
  const [post, del] = sent;
  expect([post?.url, await post?.text()]).toEqual(["https://notes.example/api/x", "{}"]);
  expect(post?.headers.get("authorization")).toBe("Bearer secret");
  expect([del?.headers.get("content-type"), await del?.text()]).toEqual([null, ""]);
});

// The text null is valid JSON but holds no fields, so it gets the same general code and sentence
// as the page that isn't JSON.
test.each([
  [502, "<html>", { status: 502, code: "error", message: "The server answered with an error (502)" }],
  [400, "null", { status: 400, code: "error", message: "The server answered with an error (400)" }],
  [409, '{"error":"Taken.","code":"taken"}', { status: 409, code: "taken", message: "Taken." }],
])("an answer %i %s becomes an error that reads well", async (status, body, error) => {
  answer(status, body);
  await expect(new ApiClient(null).config()).rejects.toMatchObject(error);
});

test("where something else answers with a page of its own, nothing was done", async () => {
  const client = new ApiClient("secret");
  // Status 200 with HTML: the deletion and the upload fail because the text is no JSON object, the
  // download because of its content type.
  const page = () =>
    new Response("<html>Sign in to the network", { headers: { "Content-Type": "text/html" } });
  const requests = [
    () => client.del("/api/shares/plan"),
    () => client.uploadFile("team_1", new Blob(["x"])),
    () => client.downloadFile("team_1", "a".repeat(64)),
  ];
  for (const ask of requests) {
    answers.push(page);
    await expect(ask()).rejects.toMatchObject({ isNetwork: true });
  }
  client.onUnauthorized = vi.fn();
  // send throws for these before failure is reached, so even the 401 among them leaves the sign-in
  // alone.
  for (const status of [401, 403, 404, 407, 511]) {
    answers.push(() => new Response("<html>", { status, headers: { "Content-Type": "text/html" } }));
    await expect(client.team("team_1")).rejects.toMatchObject({ isNetwork: true });
  }
  expect(client.onUnauthorized).not.toHaveBeenCalled();
  answers.push(() => new Response("x", { headers: { "Content-Type": "image/png" } }));
  expect((await client.downloadFile("team_1", "a".repeat(64))).size).toBe(1);
});

test("an unreached server is told apart from a cancelled request", async () => {
  const client = new ApiClient(null);
  await expect(client.config()).rejects.toMatchObject({ status: 0, isNetwork: true });
  // The stub rejects as before, but since the signal is aborted already, the original error comes
  // through instead of an ApiError.
  const signal = AbortSignal.abort(new Error("cancelled"));
  await expect(client.get("/api/x", { signal })).rejects.not.toMatchObject({ name: "ApiError" });
});

test("a rejected token signs out, but not for quiet requests nor for an earlier sign-in", async () => {
  const client = new ApiClient("first");
  client.onUnauthorized = vi.fn();
  answer(401);
  await expect(client.me()).rejects.toThrow();
  expect(client.onUnauthorized).not.toHaveBeenCalled();

  // The token changes between request and answer: the 401 belongs to “first”, while “second” is
  // held by then.
  answers.push(() => {
    client.token = "second";
    return new Response("", { status: 401 });
  });
  await expect(client.team("team_1")).rejects.toThrow();
  expect(client.onUnauthorized).not.toHaveBeenCalled();

  // Now the token that was sent is also the one held, so this is the first 401 that counts.
  answer(401);
  await expect(client.team("team_1")).rejects.toThrow();
  expect(client.onUnauthorized).toHaveBeenCalledOnce();
});

test("texts from addresses cannot turn one request into another", async () => {
  expect(apiPath`/api/invites/${"../teams/t?x=1"}/accept`).toBe("/api/invites/..%2Fteams%2Ft%3Fx%3D1/accept");
  expect(() => apiPath`/api/invites/${".."}/accept`).toThrow();
  // In turn: a second slash, no leading slash, a backslash after the slash, and a backslash
  // further on.
  for (const path of ["//evil.example/x", "@evil.example", "/\\evil.example", "/a\\b"]) {
    await expect(new ApiClient("secret").get(path)).rejects.toThrow(TypeError);
  }
  // Paths are checked before fetch is called, so no request carried the token anywhere.
  expect(sent).toEqual([]);
});

// Waits are rounded up: 61 seconds read as 2 minutes, and 80,000 seconds, a little over 22 hours,
// as 23. The short wait keeps the sentence it came with.
test.each([
  [10, "Too many tries. Wait a little."],
  [61, "Too many tries. Try again in 2 minutes."],
  [3600, "Too many tries. Try again in 60 minutes."],
  [80_000, "Too many tries. Try again in 23 hours."],
])("who has to wait for %i seconds reads: %s", (retryAfter, sentence) => {
  const error = new ApiError(429, "Too many tries. Wait a little.", "slow_down", { retryAfter });
  expect(errorText(error)).toBe(sentence);
});
