import { createHash } from "node:crypto";
import { once } from "node:events";
import { existsSync, readdirSync, readlinkSync, utimesSync } from "node:fs";
import { request } from "node:http";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { day } from "../frame/clock.ts";
import { SharedRoom } from "../frame/sharedRoom.ts";
import { startTeamServer, type TeamServer, testTeamId } from "../sync/teamFixture.ts";
import { deleteStrayFiles, storedFilePath } from "./fileStore.ts";

let server: TeamServer;
beforeAll(async () => {
  server = await startTeamServer({ quota: 1000 });
});
afterAll(() => server.stop());

const hashOf = (bytes: string | Uint8Array) => createHash("sha256").update(bytes).digest("hex");

async function upload(path: "files" | "attachments", bytes: Uint8Array | string, type?: string) {
  const answer = await fetch(server.addressOf(path), {
    method: "PUT",
    headers: { Authorization: `Bearer ${server.tokens.member}`, ...(type ? { "Content-Type": type } : {}) },
    body: typeof bytes === "string" ? Buffer.from(bytes, "latin1") : (bytes as BodyInit),
  });
  return { status: answer.status, body: (await answer.json()) as { file?: { hash: string }; code?: string } };
}

test.each([
  ["image/svg+xml", "<svg/>", "image/svg+xml"],
  [undefined, "\x89PNG\r\n\x1a\n...", "image/png"],
  ["application/x-unheard-of", "....ftypavif....", "image/avif"],
  ['image/png"; x', "<script>", null],
  ["text/html", "<script>", null],
  ["image/png", "", null],
])("a picture sent as %s: %j", async (sentType, bytes, keptType) => {
  const answer = await upload("files", bytes, sentType);
  if (!keptType) {
    expect([answer.status, answer.body.code]).toEqual([415, "not_a_picture"]);
    return;
  }
  const hash = hashOf(Buffer.from(bytes, "latin1"));
  expect(answer.body).toEqual({ file: { hash } });
  const download = await server.ask("viewer", "GET", `files/${hash}`);
  expect(download.body).toBe(Buffer.from(bytes, "latin1").toString());
  expect(Object.fromEntries(download.headers)).toMatchObject({
    "content-type": keptType,
    "content-disposition": "attachment",
    "content-security-policy": "sandbox; default-src 'none'",
    "cache-control": "private, max-age=31536000, immutable",
    "x-content-type-options": "nosniff",
  });
});

test("the same bytes are kept once, as a picture if they ever were one", async () => {
  const before = (await server.ask("owner", "GET", "storage")).body;
  const bytes = Buffer.from("GIF89a of a cat");
  for (const path of ["attachments", "files", "attachments"] as const) await upload(path, bytes);
  const after = (await server.ask("owner", "GET", "storage")).body;
  expect(after).toEqual({ used: before.used + bytes.length, quota: 1000, held: 0 });
  const { headers } = await server.ask("owner", "GET", `files/${hashOf(bytes)}`);
  expect(headers.get("content-type")).toBe("image/gif");
});

test("a full workspace says so, but takes again what it has", async () => {
  const bytes = new Uint8Array(600);
  expect((await upload("attachments", bytes)).status).toBe(200);
  const refused = await upload("attachments", new Uint8Array(601));
  expect([refused.status, refused.body.code]).toEqual([413, "storage_full"]);
  expect((await upload("attachments", bytes)).status).toBe(200);
  expect(readdirSync(join(server.dataFolder, "tmp"))).toEqual([]);
});

test("several uploads at once pass the quota no more than one after the other", async () => {
  const { used } = (await server.ask("owner", "GET", "storage")).body;
  const size = Math.floor((1000 - used) / 2);
  const uploads = ["a", "b", "c", "d"].map((letter) => upload("attachments", letter.repeat(size)));
  const statuses = (await Promise.all(uploads)).map(({ status }) => status);
  expect(statuses.sort()).toEqual([200, 200, 413, 413]);
  expect((await server.ask("owner", "GET", "storage")).body.used).toBe(used + 2 * size);
  server.context.db.prepare("DELETE FROM files WHERE size = ?").run(size);
});

test("one person has only so many bytes under way at once, until they are part of the workspace", async () => {
  const { uploads } = server.context;
  server.context.uploads = new SharedRoom({ one: 150, all: 1000 }, "slow_down");
  const sendings = ["a", "b"].map((letter) => {
    const headers = { Authorization: `Bearer ${server.tokens.member}`, "Content-Length": "101" };
    const sending = request(server.addressOf("attachments"), { method: "PUT", headers, agent: false });
    sending.write(letter.repeat(100));
    return sending;
  });
  const [refused] = await Promise.race(sendings.map((sending) => once(sending, "response")));
  expect([refused.statusCode, refused.headers["retry-after"]]).toEqual([429, "5"]);
  for (const sending of sendings) sending.on("error", () => {}).destroy();
  await expect.poll(() => upload("attachments", "c".repeat(120)).then(({ status }) => status)).toBe(200);
  server.context.uploads = uploads;
});

test.skipIf(!existsSync("/proc/self/fd"))("whoever hangs up leaves no file open", async () => {
  const { settings } = server.context;
  settings.quota = 1_000_000;
  const content = "left open ".repeat(30_000);
  const hash = hashOf(content);
  await upload("attachments", content);
  const answers = () => server.context.log.lines.filter((line) => line.includes("files/:hash 200")).length;
  const before = answers();
  // The answers begin only once nobody waits for them any more.
  const late = { method: "GET", path: "/api/teams/*/files/*", times: 5, delay: 100 };
  await server.nobody.post("/api/test/fail", late);
  for (let time = 0; time < late.times; time++) {
    const headers = { Authorization: `Bearer ${server.tokens.member}` };
    const asking = request(server.addressOf(`files/${hash}`), { headers, agent: false });
    asking.on("error", () => {}).end();
    await once(asking, "finish");
    asking.destroy();
  }
  await expect.poll(answers).toBe(before + late.times);
  const openFiles = () =>
    readdirSync("/proc/self/fd").filter((name) => {
      const path = `/proc/self/fd/${name}`;
      return existsSync(path) && readlinkSync(path).endsWith(hash);
    });
  await expect.poll(openFiles).toEqual([]);
  server.context.db.prepare("DELETE FROM files WHERE hash = ?").run(hash);
  settings.quota = 1000;
});

test("an upload that breaks off leaves nothing behind", async () => {
  const address = new URL(server.addressOf("attachments"));
  const headers = { Authorization: `Bearer ${server.tokens.member}`, "Content-Length": "100" };
  const sending = request(address, { method: "PUT", headers });
  sending.on("error", () => {});
  sending.write("half");
  const temporary = () => readdirSync(join(server.dataFolder, "tmp")).length;
  await expect.poll(temporary).toBe(1);
  sending.destroy();
  await expect.poll(temporary).toBe(0);
});

test("files that no workspace names are deleted after a day, others stay", async () => {
  await upload("attachments", "stays");
  await upload("attachments", "strays");
  await upload("attachments", "just came");
  const { context } = server;
  const pathOf = (text: string) => storedFilePath(context, testTeamId, hashOf(text));
  const longAgo = new Date(Date.now() - 2 * day);
  for (const text of ["stays", "strays"]) utimesSync(pathOf(text), longAgo, longAgo);
  const forget = context.db.prepare("DELETE FROM files WHERE hash IN (?, ?)");
  forget.run(hashOf("strays"), hashOf("just came"));
  await deleteStrayFiles(context);
  const isThere = (text: string) => readdirSync(join(pathOf(text), "..")).includes(hashOf(text));
  expect(["stays", "strays", "just came"].map(isThere)).toEqual([true, false, true]);
});

test("an encrypted workspace takes sealed bytes of any type", async () => {
  server.context.db.prepare("UPDATE teams SET encrypted = 1").run();
  expect((await upload("files", new Uint8Array(28))).status).toBe(415);
  const sealed = new Uint8Array(29);
  expect((await upload("files", sealed, "application/octet-stream")).body).toEqual({
    file: { hash: hashOf(sealed) },
  });
  server.context.db.prepare("UPDATE teams SET encrypted = 0").run();
});
