/*
 * Tests the tool endpoint from outside, mostly through the protocol's own client and, where
 * malformed or batched messages are needed, through plain fetch. One server and its pages serve
 * all tests, and some of them change it for good: a second workspace is added for the admin, the
 * viewer is removed, and an encrypted team is made for the owner. A new test therefore has to mind
 * what ran before it and which person it uses. Clients come either from a personal link, whose
 * address carries the secret, or from an access token sent as a header, and both go through the
 * same connecting helper.
 */
import { Client } from "@modelcontextprotocol/sdk/client/index.js";
import { StreamableHTTPClientTransport } from "@modelcontextprotocol/sdk/client/streamableHttp.js";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { exportNotesKey, importNotesKey } from "../../src/api/sealing.ts";
import { createColumn, createDatabase } from "../../src/model/constructors.ts";
import { createBlock } from "../../src/model/kinds/textKinds.ts";
import type { DatabaseBlock } from "../../src/model/records.ts";
import { exchangeCode, openGrant } from "../connectedApps/grants.ts";
import { page, storedPage, storePages } from "../integrations/integrationFixture.ts";
import { startTeamServer, type TeamServer, type TestPerson, testTeamId } from "../sync/teamFixture.ts";
import { HostedTools } from "./hostedTools.ts";

let server: TeamServer;
const clients: Client[] = [];
const database = createDatabase("Tasks", [createColumn("Name", "text")], "table");

beforeAll(async () => {
  server = await startTeamServer();
  // The locked page has the searched word in its title on purpose, so that a search which let it
  // through would be noticed.
  storePages(server, [
    page("work", { title: "Work", updatedAt: 5, blocks: [createBlock("paragraph", "Plans for spring")] }),
    page("tasks", { parentId: "work", blocks: [database] }),
    page("secret", { passwordLocked: true, title: "Spring secrets" }),
  ]);
});
afterAll(async () => {
  for (const client of clients) await client.close();
  await server.stop();
});

/**
 * Without a token no header is sent, and the address itself has to carry the secret. The client is
 * noted so that it gets closed at the end, before the server stops.
 */
async function connect(url: string, token?: string): Promise<Client> {
  const client = new Client({ name: "test", version: "1" });
  const headers = token ? { Authorization: `Bearer ${token}` } : undefined;
  await client.connect(new StreamableHTTPClientTransport(new URL(url), { requestInit: { headers } }));
  clients.push(client);
  // Known schemas are checked in every answer from now on.
  await client.listTools();
  return client;
}

/** The protocol's own client, with a personal link of one of the people. */
async function connectAs(person: TestPerson): Promise<Client> {
  return connect((await server.ask(person, "POST", "/api/mcp-token")).body.url);
}

/**
 * A failed tool does not throw in the client. Here its first text is returned in place of the
 * structured content, so a test can match the message with a pattern.
 */
const call = async (client: Client, name: string, args: Record<string, unknown> = {}) => {
  const { structuredContent, content, isError } = await client.callTool({ name, arguments: args });
  // biome-ignore lint/suspicious/noExplicitAny: answers of every form
  return (isError ? (content as { text: string }[])[0]?.text : structuredContent) as any;
};

test("an app lists, finds, reads and writes what its person may", async () => {
  const client = await connectAs("member");
  expect((await client.listTools()).tools.map(({ name }) => name)).toEqual([
    ...["list_workspaces", "search", "fetch", "create_page", "append_to_page", "add_rows"],
  ]);
  expect((await call(client, "list_workspaces")).workspaces).toEqual([
    { id: testTeamId, name: "Seed", kind: "team", canWrite: true },
  ]);
  const [found, ...others] = (await call(client, "search", { query: "spring" })).results;
  expect(others).toEqual([]);
  expect(found).toEqual({
    id: `${testTeamId}/work`,
    title: "Work",
    url: `${server.url}/page/work?ws=${testTeamId}`,
    workspace: "Seed",
  });
  // The full id, the bare page id and the web address must all lead to the same page, and the
  // answer carries the full id each time.
  for (const id of [found.id, "work", found.url])
    expect(await call(client, "fetch", { id })).toMatchObject({ id: found.id, text: "Plans for spring" });
  expect(await call(client, "fetch", { id: "secret" })).toMatch(/password-locked/);

  expect((await call(client, "fetch", { id: "tasks" })).metadata.parentId).toBe(found.id);
  expect(await call(client, "create_page", { workspaceId: "", title: "New" })).toMatch(/No workspace/);
  const made = await call(client, "create_page", {
    workspaceId: testTeamId,
    title: "New",
    parentId: found.id,
  });
  // Making a page under a parent also changes the parent: a block that links to the new page is
  // put at its end.
  expect(storedPage(server, "work").blocks.at(-1)).toMatchObject({ pageId: made.id.split("/")[1] });
  // The Markdown has two lines, a heading and a paragraph, so two blocks are added.
  expect(await call(client, "append_to_page", { id: made.id, markdown: "# a\nb" })).toEqual({
    id: made.id,
    added: 2,
  });
  const added = await call(client, "add_rows", { databaseId: database.id, rows: [{ name: "One" }] });
  expect(added.databaseId).toBe(`${testTeamId}/${database.id}`);
  const stored = storedPage(server, "tasks").blocks[0] as DatabaseBlock;
  // The row is credited to the person whose link is used, not to the app.
  expect(stored.rows).toMatchObject([{ id: added.rowIds[0], createdBy: "usr_member" }]);
});

test("of several workspaces the one that holds the page says what is against a call", async () => {
  storePages(server, [page("fixed", { locked: true })]);
  // From here on the admin has two workspaces, so a bare page id has to be looked for in both. The
  // workspace without the page must not hide the real reason, which is the lock.
  await server.nobody.post("/api/test/team", { owner: "admin@team.test", name: "Other" });
  const client = await connectAs("admin");
  expect((await call(client, "list_workspaces")).workspaces).toHaveLength(2);
  expect(await call(client, "append_to_page", { id: "fixed", markdown: "x" })).toMatch(
    /locked against edits/,
  );
  expect(await call(client, "append_to_page", { id: "none", markdown: "x" })).toMatch(
    /^No page with that id/,
  );
});

test("an app loses what its person loses", async () => {
  const client = await connectAs("viewer");
  expect(await call(client, "append_to_page", { id: "work", markdown: "x" })).toMatch(/read-only/);
  // The client stays connected across the removal, so rights must be looked up at each call and
  // not just on connecting. Search then finds nothing, while fetching by full id reports an
  // unknown workspace.
  await server.ask("owner", "DELETE", "members/usr_viewer");
  expect((await call(client, "search", { query: "" })).results).toEqual([]);
  expect(await call(client, "fetch", { id: `${testTeamId}/work` })).toMatch(/No workspace with that id/);
});

test("what is no message, no JSON or too much is refused", async () => {
  const { url } = (await server.ask("owner", "POST", "/api/mcp-token")).body;
  const post = async (body: string) => (await fetch(url, { method: "POST", body })).json();
  const ping = { jsonrpc: "2.0", id: 1, method: "ping" };
  // In JSON-RPC -32700 means the text could not be parsed, while -32600 below means it is JSON but
  // no acceptable request.
  expect(await post("{")).toMatchObject({ error: { code: -32700 } });
  expect(await post(JSON.stringify(Array(10_000).fill(ping)))).toMatchObject({ error: { code: -32600 } });
  // This is valid JSON nested 10,000 deep, so it must end in a proper refusal and not in an
  // exhausted stack.
  expect(await post(`${'{"a":'.repeat(10_000)}1${"}".repeat(10_000)}`)).toMatchObject({
    error: { code: -32600 },
  });
  // Stringifying drops the undefined id, which turns the second message into a notification. Two
  // messages go in and one answer comes out.
  expect(await post(JSON.stringify([ping, { ...ping, id: undefined }]))).toEqual([
    { jsonrpc: "2.0", id: 1, result: {} },
  ]);
  const notification = await fetch(url, { method: "POST", body: JSON.stringify({ ...ping, id: undefined }) });
  expect([notification.status, await notification.text()]).toEqual([202, ""]);
  expect((await fetch(url)).status).toBe(405);
  // The last part of the address is the secret of the link, which must not reach the log.
  expect(server.context.log.lines.join()).not.toContain(url.split("/").at(-1));
  const nobody = await fetch(`${server.url}/api/mcp`, { method: "POST", body: "{}" });
  expect([nobody.status, nobody.headers.get("www-authenticate")]).toEqual([
    401,
    expect.stringContaining("resource_metadata="),
  ]);
});

test("many calls in one request count as many", async () => {
  const { url } = (await server.ask("admin", "POST", "/api/mcp-token")).body;
  const call = {
    jsonrpc: "2.0",
    id: 1,
    method: "tools/call",
    params: { name: "search", arguments: { query: "" } },
  };
  const send = async () =>
    (await fetch(url, { method: "POST", body: JSON.stringify(Array(70).fill(call)) })).json();
  // The first 70 calls fit the limit, and the last of the next 70 does not. Counted by request
  // these would be just two tries, and nothing would be refused.
  expect(JSON.stringify(await send())).not.toContain("Too many tries");
  expect((await send()).at(-1).result).toMatchObject({
    isError: true,
    content: [{ text: expect.stringContaining("Too many tries") }],
  });
});

test("nothing more is read for an app that hung up", async () => {
  const { url } = (await server.ask("member", "POST", "/api/mcp-token")).body;
  const ping = { jsonrpc: "2.0", id: 1, method: "ping" };
  const ask = (body: object, signal?: AbortSignal) =>
    fetch(url, { method: "POST", body: JSON.stringify(body), signal });
  const app = new AbortController();
  // The first tool call hangs up its own client, then waits until the server has noticed before it
  // answers. It must be a plain function, since an arrow function would not get the tools object
  // as its this.
  const read = vi.spyOn(HostedTools.prototype, "call").mockImplementation(async function (this: HostedTools) {
    app.abort();
    await vi.waitUntil(() => this.isGone());
    return {};
  });
  const calls = Array(50).fill({ ...ping, method: "tools/call", params: { name: "fetch", arguments: {} } });
  await expect(ask(calls, app.signal)).rejects.toThrow();
  // The client's fetch fails at once, while the server is still inside the first call. Counting
  // before that call has settled would prove nothing.
  await vi.waitUntil(() => read.mock.settledResults[0]?.type === "fulfilled");
  // Three more round trips give the server time to go on with the other 49 calls, if it were going
  // to.
  for (let time = 0; time < 3; time++) expect((await ask(ping)).status).toBe(200);
  expect(read).toHaveBeenCalledTimes(1);
  // The spy sits on the prototype and would also answer for the tools of the next test.
  read.mockRestore();
});

test("encrypted notes are open to an app that was given the key, and sealed everywhere else", async () => {
  const { team } = (
    await server.nobody.post("/api/test/team", { owner: "owner@team.test", encrypted: true, name: "Mine" })
  ).body;
  const bytes = crypto.getRandomValues(new Uint8Array(32));
  const notesKey = await exportNotesKey(await importNotesKey(bytes));
  server.context.db
    .prepare("INSERT INTO oauth_clients (id, name, redirect_uris, created_at) VALUES ('app', 'App', '[]', 1)")
    .run();
  const connectWith = async (given: string | null) => {
    // The code exchange follows PKCE: the grant stores the SHA-256 of the verifier as its
    // challenge, and the exchange has to show the verifier itself.
    const verifier = "v".repeat(50);
    const { createHash } = await import("node:crypto");
    const challenge = createHash("sha256").update(verifier).digest("base64url");
    const code = openGrant(server.context, {
      userId: "usr_owner",
      clientId: "app",
      challenge,
      redirectUri: "http://localhost/",
      notesKey: given,
    });
    // If the exchange gives no tokens, the client is sent without a header and connecting fails.
    const tokens = exchangeCode(server.context, { code, clientId: "app", redirectUri: null, verifier });
    return connect(`${server.url}/api/mcp`, tokens?.access);
  };

  const client = await connectWith(notesKey);
  const made = await call(client, "create_page", {
    workspaceId: team.id,
    title: "Diary",
    markdown: "dear me",
  });
  // Appending has to open the sealed page, add the block and seal it again; the fetch below shows
  // that both texts survive.
  await call(client, "append_to_page", { id: made.id, markdown: "and more" });
  expect(await call(client, "fetch", { id: made.id })).toMatchObject({ text: "dear me\nand more" });
  expect((await call(client, "search", { query: "dear" })).results).toMatchObject([{ id: made.id }]);
  const kept = server.context.db.prepare("SELECT data FROM docs WHERE team = ?").pluck().all(team.id);
  expect(kept).toHaveLength(2);
  // The sealed field must be the last one in each stored record, and the check after it makes sure
  // that title and text stand neither there nor in the log.
  for (const text of kept) expect(text).toMatch(/"enc":"[^"]+"\}$/);
  expect(JSON.stringify([kept, server.context.log.lines])).not.toMatch(/Diary|dear me/);
  const grants = JSON.stringify(server.context.db.prepare("SELECT * FROM oauth_grants").all());
  expect(grants).not.toContain(notesKey);

  // The same person without the key gets the open workspace alone, and the encrypted one is
  // treated as if it did not exist.
  const without = await connectWith(null);
  expect((await call(without, "list_workspaces")).workspaces).toMatchObject([{ id: testTeamId }]);
  expect(await call(without, "fetch", { id: made.id })).toMatch(/No workspace with that id/);
});
