/*
 * Tests the port for AI apps over real HTTP requests, with windows played by mocks. Both tests use
 * one room and one data folder, so the first switches the port off and closes its window before
 * the second begins. A request goes in through `send`, reaches a window through `tell`, and comes
 * back through that window's `respond`.
 */
import { spawn } from "node:child_process";
import { mkdtemp, rm } from "node:fs/promises";
import { request } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test, vi } from "vitest";
import type { Host, HostWindow } from "../hostOperations.ts";
import { openMcp } from "./openMcp.ts";

const folder = await mkdtemp(join(tmpdir(), "ruvel-mcp-"));
const room = await openMcp({ folder, log: () => {} } as Partial<Host> as Host, 300);
afterAll(async () => {
  await room.end?.();
  await rm(folder, { recursive: true });
});

/**
 * `closing` stands for the end of the window, and `tell` can be given a new behaviour for each
 * step of a test.
 */
function openWindow(frontAt: number) {
  const closing = new AbortController();
  const tell = vi.fn();
  const window = { closed: closing.signal, frontAt, tell, server: async () => null } satisfies HostWindow;
  return { closing, tell, mcp: room.connect(window) };
}

/** What an AI app sends; some headers cannot be set by `fetch`. */
function send(url: string, headers: Record<string, string>, body = "", method = "POST") {
  return new Promise<{ status: number; text: string }>((resolve, reject) => {
    // `agent: false` gives each request its own connection, so none is reused after the port was
    // switched off.
    const sent = request(url, { method, headers, agent: false }, async (answer) => {
      const parts: Buffer[] = [];
      for await (const part of answer) parts.push(part as Buffer);
      resolve({ status: answer.statusCode ?? 0, text: Buffer.concat(parts).toString() });
    });
    sent.on("error", reject).end(body);
  });
}

test("the port is open only while it is on, and answers only who has the token", async () => {
  const { mcp, closing } = openWindow(1);
  const { url, token } = await mcp.status();
  await expect(send(url, {})).rejects.toThrow("ECONNREFUSED");
  expect(await mcp.setEnabled(true)).toMatchObject({ enabled: true, running: true });

  const authorization = `Bearer ${token}`;
  // The first two rows carry the right token, so the foreign host or origin alone must cause the
  // refusal; the last two do the same for the method.
  const refusals: [number, Record<string, string>, string?][] = [
    [403, { authorization, host: "notes.example" }],
    [403, { authorization, origin: "https://notes.example" }],
    [401, {}],
    [401, { authorization: `${authorization}x` }],
    [405, { authorization }, "GET"],
    [405, { authorization }, "DELETE"],
  ];
  for (const [status, headers, method] of refusals)
    expect([status, await send(url, headers, "", method)]).toMatchObject([status, { status }]);
  // One byte more than 16 MiB, the smallest body that must be refused.
  expect((await send(url, { authorization }, "x".repeat(16 * 1024 * 1024 + 1))).status).toBe(413);

  const { token: next } = await mcp.newToken();
  // A new token ends the old one at once, while the port stays on.
  expect((await send(url, { authorization })).status).toBe(401);
  expect((await send(url, { authorization: `Bearer ${next}` })).status).toBe(200);
  await mcp.setEnabled(false);
  await expect(send(url, {})).rejects.toThrow("ECONNREFUSED");
  closing.abort();
});

test("the window that was last in front answers; nobody waits for one that is gone or silent", async () => {
  const [behind, front] = [openWindow(1), openWindow(2)];
  const { url, token, bridge, command } = await front.mcp.setEnabled(true);
  const ask = (body: string) => send(url, { authorization: `Bearer ${token}` }, body);
  const error = (id: unknown, message: string) => ({
    status: 200,
    text: JSON.stringify({ jsonrpc: "2.0", id, error: { code: -32000, message } }),
  });
  const closed = "Open Ruvel and sign in, then try again.";
  // Both windows are connected, but neither has said that it is ready, so this counts as closed.
  // The error still comes with status 200 and the id of the request.
  expect(await ask('{"id":7}')).toEqual(error(7, closed));

  for (const { mcp } of [behind, front]) await mcp.setReady(true);
  // The window behind answers first, though it was not asked; its answer must not count.
  front.tell.mockImplementation((_event, requestId, body) => {
    void behind.mcp.respond(requestId, "not asked");
    void front.mcp.respond(requestId, body === "[]" ? "" : `{"got":${body}}`);
  });
  expect(await ask('{"id":8}')).toEqual({ status: 200, text: '{"got":{"id":8}}' });
  // An empty answer from the window becomes a 202 without a body.
  expect(await ask("[]")).toEqual({ status: 202, text: "" });

  // As an AI app starts it.
  const script = spawn(command, [bridge], { env: { RUVEL_RUN_SCRIPT: "1", RUVEL_MCP_TOKEN: token } });
  const lines: string[] = [];
  script.stdout.on("data", (part) => lines.push(`${part}`));
  // The middle line gets an empty answer, for which the script writes nothing, so three lines in
  // give two lines out.
  script.stdin.end('{"id":9}\n[]\n{"id":10}\n');
  // `close` comes after the output streams have ended, so no line is still on its way.
  await new Promise((resolve) => script.on("close", resolve));
  expect(lines.join("")).toBe('{"got":{"id":9}}\n{"got":{"id":10}}\n');

  front.tell.mockImplementation(() => {});
  const late = "Ruvel did not answer in time. Try again.";
  expect(await ask('{"id":"a"}')).toEqual(error("a", late));
  // The window now goes away while it is being asked, and the app hears the same message as for
  // silence.
  front.tell.mockImplementation(() => front.closing.abort());
  // No id can be read from this body, so the error carries null.
  expect(await ask("no JSON")).toEqual(error(null, late));
  // With the front window gone, the one behind is next in line; it has been ready since the start
  // of this test.
  behind.tell.mockImplementation((_event, requestId) => void behind.mcp.respond(requestId, "{}"));
  expect((await ask('{"id":1}')).text).toBe("{}");
});
