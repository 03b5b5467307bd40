import { once } from "node:events";
import { type IncomingMessage, request } from "node:http";
import { text } from "node:stream/consumers";
import { gunzipSync, gzipSync } from "node:zlib";
import { afterAll, beforeAll, expect, test } from "vitest";
import { startTeamServer, type TeamServer, testPage } from "../sync/teamFixture.ts";
import { SharedRoom } from "./sharedRoom.ts";

let server: TeamServer;
beforeAll(async () => {
  server = await startTeamServer();
});
afterAll(() => server.stop());

const mebibyte = 1024 * 1024;
const longPage = { ...testPage("long"), title: "Agenda ".repeat(40_000) };
const push = JSON.stringify({ changes: [{ kind: "page", id: "long", baseVersion: 0, page: longPage }] });

/** Sends bytes as they are, and reads the answer's as they are. */
async function send(method: string, path: string, body: Uint8Array, headers: Record<string, string> = {}) {
  const sending = request(server.addressOf(path), {
    method,
    headers: { Authorization: `Bearer ${server.tokens.member}`, ...headers },
  });
  sending.end(body);
  const [answer] = (await once(sending, "response")) as [IncomingMessage];
  const pieces: Buffer[] = [];
  for await (const piece of answer) pieces.push(piece);
  return { status: answer.statusCode, headers: answer.headers, body: Buffer.concat(pieces) };
}

test.each<[name: string, body: Uint8Array, encoding: string, status: number]>([
  ["packed", gzipSync(push), "gzip", 200],
  ["packed and cut off", gzipSync(push).subarray(0, -9), "gzip", 400],
  ["said to be packed", Buffer.from(push), "gzip", 400],
  ["packed in another way", Buffer.from(push), "br", 400],
  ["packed, and larger than the server accepts", gzipSync(Buffer.alloc(49 * mebibyte, " ")), "gzip", 413],
])("a body that is %s", async (_, body, encoding, status) => {
  const answer = await send("POST", "sync", body, { "Content-Encoding": encoding });
  expect([answer.status, answer.body.toString()]).toEqual([status, expect.stringMatching(/^\{.*\}$/)]);
});

test("a long answer is packed for those who unpack it", async () => {
  const plain = await send("GET", "sync?since=0", Buffer.alloc(0));
  const packed = await send("GET", "sync?since=0", Buffer.alloc(0), { "Accept-Encoding": "gzip, br" });
  const refusing = await send("GET", "sync?since=0", Buffer.alloc(0), { "Accept-Encoding": "br, gzip;q=0" });
  const short = await send("GET", "sync?since=9", Buffer.alloc(0), { "Accept-Encoding": "gzip" });
  expect(JSON.parse(plain.body.toString()).docs[0].data).toEqual(longPage);
  expect(packed.headers["content-encoding"]).toBe("gzip");
  expect(packed.body.length).toBeLessThan(plain.body.length / 10);
  expect(gunzipSync(packed.body)).toEqual(plain.body);
  expect([refusing, short].map(({ headers }) => headers["content-encoding"])).toEqual([undefined, undefined]);
});

test("unfinished requests of one person fill neither the memory nor the way of others", async () => {
  const { memory } = server.context;
  server.context.memory = new SharedRoom({ one: 3500, all: 10_000 }, "busy");
  const headers = {
    Authorization: `Bearer ${server.tokens.member}`,
    "Content-Length": "2000",
  };
  const half = Buffer.alloc(1000, " ");
  const sendings = [1, 2, 3, 4].map(() => {
    // On connections of their own: one that was used before may be closing.
    const sending = request(server.addressOf("sync"), { method: "POST", headers, agent: false });
    sending.on("error", () => {});
    sending.write(half);
    return sending;
  });
  const [refusal] = await Promise.race(sendings.map((sending) => once(sending, "response")));
  expect([refusal.statusCode, JSON.parse(await text(refusal)).code]).toEqual([503, "busy"]);
  expect((await server.ask("owner", "POST", "sync", { changes: [] })).status).toBe(200);
  for (const sending of sendings) sending.destroy();
  const large = Buffer.from(`{"changes":[]${" ".repeat(3000)}}`);
  await expect.poll(() => send("POST", "sync", large).then(({ status }) => status)).toBe(200);
  server.context.memory = memory;
});

test("whoever leaves in the middle of a body is no failure of the server", async () => {
  const { lines } = server.context.log;
  const from = lines.length;
  const headers = { Authorization: `Bearer ${server.tokens.member}`, "Content-Length": "100" };
  const sending = request(server.addressOf("sync"), { method: "POST", headers });
  sending.on("error", () => {}).write("half");
  setTimeout(() => sending.destroy(), 50);
  await expect.poll(() => lines.length).toBeGreaterThan(from);
  expect(lines.slice(from).join("\n")).toMatch(/^\S+ POST \S+ 400 .*$/);
});

test("what a body grows to counts as well: empty lists take twenty times their text", async () => {
  const { memory } = server.context;
  server.context.memory = new SharedRoom({ one: 2 * mebibyte, all: 10 * mebibyte }, "busy");
  const statusOf = async (value: unknown) =>
    (await send("POST", "sync", Buffer.from(JSON.stringify({ changes: [], value })))).status;
  expect(await statusOf("x".repeat(150_000))).toBe(200);
  expect(await statusOf(Array(50_000).fill([]))).toBe(503);
  server.context.memory = memory;
});

test("once a room is full, those who hold less than an equal part go on", () => {
  const room = new SharedRoom({ one: 60 * mebibyte, all: 100 * mebibyte }, "busy");
  const [ann, bob, eve] = ["ann", "bob", "eve"].map((name) => room.open(() => name));
  const take = (share = ann, size = 1) => {
    try {
      share?.take(size * mebibyte);
      return true;
    } catch {
      return false;
    }
  };
  expect([take(ann, 50), take(ann, 11), take(bob, 50)]).toEqual([true, false, true]);
  expect([take(ann), take(eve, 30), take(eve, 5)]).toEqual([false, true, false]);
  ann?.end();
  expect([take(eve, 5), take(ann, 15)]).toEqual([true, true]);
});
