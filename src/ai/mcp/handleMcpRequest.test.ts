/*
 * Sends whole request bodies through handleMcpRequest to a server on notes in memory, and compares
 * the parsed answers. Every connect() makes its own notes, server and report spy. No extended
 * tools are given, so tool calls reach the basic ones alone.
 */
import { expect, test, vi } from "vitest";
import { workspace } from "../../model/workspaceFixture.ts";
import { handleMcpRequest } from "./handleMcpRequest.ts";
import { openWorkspaceServer } from "./openWorkspaceServer.ts";
import { OpenNotes } from "./toolFixture.ts";

function connect() {
  const report = vi.fn();
  const notes = new OpenNotes(workspace([], { name: "Home" }));
  const server = openWorkspaceServer(notes, undefined, { webAddress: "https://ruvel.example", report });
  // A string is sent as it stands, which lets a test send broken JSON; anything else is serialized
  // first. Empty text is returned unparsed, since JSON.parse would throw on it.
  const send = async (body: unknown) => {
    const text = await handleMcpRequest(typeof body === "string" ? body : JSON.stringify(body), server);
    return text && JSON.parse(text);
  };
  const call = (id: number, name: string, args: object) => ({
    ...{ jsonrpc: "2.0", id, method: "tools/call" },
    params: { name, arguments: args },
  });
  return { report, notes, server, send, call };
}

const ping = { jsonrpc: "2.0", id: 1, method: "ping" };
const pong = { jsonrpc: "2.0", id: 1, result: {} };
const refusal = (id: unknown, code: number, message: string) => ({
  jsonrpc: "2.0",
  id,
  error: { code, message },
});
const invalid = refusal(null, -32600, "Invalid request");

// A message counts as a notification when it has no id key at all, so an id of null is still
// answered. A batch of one ping and one notification gives a list of one, and notifications alone
// give empty text, not an empty list. The last two bodies go beyond the limits of 100 messages and
// 60 levels, and get a single refusal instead of a list.
test.each<[string, unknown, unknown]>([
  ["a request", ping, pong],
  ["no JSON", "{", refusal(null, -32700, "Parse error")],
  ["an empty batch", [], invalid],
  ["a batch", [ping, { jsonrpc: "2.0", method: "notifications/initialized" }], [pong]],
  ["notifications alone", [{ jsonrpc: "2.0", method: "ping" }], ""],
  ["a notification", { jsonrpc: "2.0", method: "tools/call" }, ""],
  ["another version of JSON-RPC", { jsonrpc: "1.0", id: 3, method: "ping" }, { ...invalid, id: 3 }],
  ["a number", 7, invalid],
  ["an id that is none", { ...ping, id: null }, { ...pong, id: null }],
  [
    "an unknown method",
    { ...ping, method: "resources/list" },
    refusal(1, -32601, "Method not found: resources/list"),
  ],
  ["thousands of calls", Array(10_000).fill(ping), invalid],
  ["something deep", `${"[".repeat(10_000)}${"]".repeat(10_000)}`, invalid],
])("%s is answered", async (_name, body, answer) => {
  expect(await connect().send(body)).toEqual(answer);
});

// Undefined params vanish when the body is serialized, so the last case is a request without
// params, which gets the newest version.
test.each([
  [{ protocolVersion: "2025-06-18" }, "2025-06-18"],
  [{ protocolVersion: "2000-01-01" }, "2025-11-25"],
  [undefined, "2025-11-25"],
])("an app that says %j speaks version %s", async (params, protocolVersion) => {
  const { result } = await connect().send({ ...ping, method: "initialize", params });
  // toMatchObject wants lists of equal length, so the empty object stands for the second icon.
  expect(result).toMatchObject({
    protocolVersion,
    serverInfo: { name: "ruvel", icons: [{ src: "https://ruvel.example/icon.svg" }, {}] },
    instructions: expect.stringContaining('Ruvel notes in "Home"'),
  });
});

test("a later call of a batch knows what an earlier one made", async () => {
  const { send, call } = connect();
  // The search finds the page only if the creation before it has finished, which running the calls
  // in order ensures.
  const [made, found] = await send([
    call(1, "create_page", { workspaceId: "open", title: "Plans" }),
    call(2, "search", { query: "plans" }),
  ]);
  expect(found.result.structuredContent.results).toEqual([made.result.structuredContent]);
  expect(JSON.parse(made.result.content[0].text)).toEqual(made.result.structuredContent);
});

test("a tool that fails is an answer, which tells no more than the app may know", async () => {
  const { send, call, server, report } = connect();
  const refused = (text: string) => ({ content: [{ type: "text", text }], isError: true });
  // Without params the name becomes empty text, hence the space at the end of the message.
  expect((await send({ ...ping, method: "tools/call" })).result).toEqual(refused("Unknown tool "));
  expect((await send(call(1, "fetch", []))).result).toEqual(
    refused("The arguments of fetch must be an object."),
  );
  const fault = new Error("at /home/sara/notes");
  // The server looks up call anew for every message, so replacing it here takes effect at once.
  // The error text holds a path, which may reach report but not the app.
  server.call = () => {
    throw fault;
  };
  expect((await send(call(1, "fetch", { id: "a" }))).result).toEqual(
    refused("Something went wrong in Ruvel."),
  );
  expect(report).toHaveBeenCalledWith("fetch", fault);
});
