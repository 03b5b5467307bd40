import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import Sqlite from "better-sqlite3";
import { afterAll, beforeAll, expect, test } from "vitest";
import {
  startTeamServer,
  type TeamServer,
  type TestPerson,
  testPage,
  testTeamId,
} from "../sync/teamFixture.ts";
import { openDatabase } from "./database.ts";
import { DiskSpace } from "./diskSpace.ts";

let server: TeamServer;
beforeAll(async () => {
  server = await startTeamServer();
});
afterAll(() => server.stop());

const push = async (...changes: object[]) => {
  const { status, body } = await server.ask("member", "POST", "sync", { changes });
  return status === 200 ? 200 : body.code;
};
const write = (id: string, text: string) => ({ kind: "page", id, baseVersion: 0, page: testPage(id, text) });

test("while another program writes to the database, people read on and devices try again", async () => {
  const other = new Sqlite(join(server.dataFolder, "ruvel.sqlite"));
  other.exec("BEGIN IMMEDIATE");
  const start = performance.now();
  expect(await push(write("a", "kept"))).toBe("busy");
  expect(server.context.log.lines.at(-2)).toMatch(/^\S+ failure in .*sync: SqliteError SQLITE_BUSY/);
  expect((await server.ask("member", "GET", "sync?since=0")).status).toBe(200);
  expect(performance.now() - start).toBeLessThan(4000);
  other.exec("COMMIT");
  other.close();
  expect(await push(write("a", "kept"))).toBe(200);
});

test("on a full disk nothing new is taken, while people read, delete and sign out", async () => {
  const long = "x".repeat(10_000);
  await push(write("old", long));
  server.context.disk.free = () => 0;
  expect(await push(write("new", long))).toBe("disk_full");
  expect((await server.ask("member", "PUT", "attachments", long)).body.code).toBe("disk_full");

  const entry = { page: testPage("old", long), descendants: [], rootIndex: 0, trashedAt: 1 };
  const trash = { kind: "meta", baseVersion: 0, meta: { rootPageIds: [], trash: [entry] } };
  expect(await push(trash, { kind: "page", id: "old", baseVersion: 1, page: null })).toBe(200);
  expect(await push({ ...trash, baseVersion: 1, meta: { rootPageIds: [], trash: [] } })).toBe(200);
  expect((await server.ask("member", "GET", "sync?since=0")).status).toBe(200);
  expect((await server.ask("member", "POST", "/api/auth/logout")).status).toBe(200);
});

test("what the database has yet to take from its log is no room any more", () => {
  const folder = mkdtempSync(join(tmpdir(), "ruvel-disk-"));
  const db = openDatabase(join(folder, "ruvel.sqlite"));
  db.pragma("wal_autocheckpoint = 0");
  const [disk, plain] = [1, 2].map(() => new DiskSpace(folder, server.context.log)) as [DiskSpace, DiskSpace];
  disk.reckonWith(db);
  const size = 64 * 1024 * 1024;
  db.exec(`CREATE TABLE long (text); INSERT INTO long VALUES (zeroblob(${size}))`);
  // Whatever else writes to the disk between two looks takes less.
  expect(plain.free() - disk.free()).toBeGreaterThan(size / 2);
  db.pragma("wal_checkpoint(TRUNCATE)");
  expect(plain.free() - disk.free()).toBeLessThan(size / 2);
  db.close();
  rmSync(folder, { recursive: true });
});

test("whoever writes more than is left on the disk gets no more of it, and others save on", async () => {
  const mebibyte = 1024 * 1024;
  server.context.disk.free = () => mebibyte * 100;
  const save = async (person: TestPerson, teamId: string, change: object) =>
    (await server.ask(person, "POST", `/api/teams/${teamId}/sync`, { changes: [change] })).body;
  const own = async (name: string) =>
    (await server.ask("stranger", "POST", "/api/teams", { name, kind: "team" })).body.team.id;
  const [first, second] = [await own("First"), await own("Second")];
  expect(await save("stranger", first, write("new", "text"))).toMatchObject({ results: [{ status: "ok" }] });
  server.context.disk.countNotes("usr_stranger", 101 * mebibyte);
  const thrownAway = { ...write("new", "text, a bit longer"), baseVersion: 1, deleted: true };
  for (const change of [write("more", "text"), thrownAway, { ...write("trash", "text"), deleted: true }])
    for (const id of [first, second]) expect((await save("stranger", id, change)).code).toBe("disk_full");
  expect(await save("admin", testTeamId, write("admin", "text"))).toMatchObject({
    results: [{ status: "ok" }],
  });
  expect((await server.ask("admin", "PUT", "attachments", "a picture")).body.code).toBe("disk_full");
  // What they throw away is room again.
  expect(
    await save("stranger", first, { kind: "page", id: "new", baseVersion: 1, page: null }),
  ).toMatchObject({
    results: [{ status: "ok" }],
  });
  server.context.disk.countNotes("usr_stranger", -100 * mebibyte);
  expect(await save("stranger", first, write("more", "text"))).toMatchObject({ results: [{ status: "ok" }] });
});

test("texts count towards the room of a workspace", async () => {
  server.context.disk.free = () => Number.POSITIVE_INFINITY;
  const { used, quota } = (await server.ask("admin", "GET", "storage")).body;
  const push = (change: object) => server.ask("admin", "POST", "sync", { changes: [change] });
  await push(write("long", "x".repeat(5000)));
  const after = (await server.ask("admin", "GET", "storage")).body.used;
  expect(after - used).toBe(JSON.stringify(testPage("long", "x".repeat(5000))).length);
  server.context.settings.quota = after;
  // Pictures and files that fill a workspace never keep people from writing.
  const file = server.context.db.prepare(
    "INSERT INTO files (team, hash, size, created_at) VALUES (?, 'a', ?, 1)",
  );
  file.run(testTeamId, after);
  expect((await server.ask("admin", "PUT", "attachments", "x")).body.code).toBe("storage_full");
  expect((await push(write("short", "x"))).status).toBe(200);
  expect((await push({ kind: "page", id: "short", baseVersion: 1, page: null })).status).toBe(200);
  server.context.db.prepare("DELETE FROM files WHERE hash = 'a'").run();
  // Nor do settings that allow few files or none.
  server.context.settings.quota = 0;
  expect((await push(write("longer", "x"))).status).toBe(200);
  const countTexts = server.context.db.prepare("UPDATE teams SET texts_used = texts_used + ? WHERE id = ?");
  countTexts.run(quota, testTeamId);
  expect((await push(write("longest", "x"))).body.code).toBe("notes_full");
  for (const id of ["long", "longer"])
    expect((await push({ kind: "page", id, baseVersion: 1, page: null })).status).toBe(200);
  countTexts.run(-quota, testTeamId);
  expect((await server.ask("admin", "GET", "storage")).body.used).toBe(used);
  server.context.settings.quota = quota;
});

test("a proxy that the settings know nothing of is noticed once", async () => {
  const headers = { "X-Forwarded-For": "192.0.2.1" };
  for (const path of ["/api/config", "/"]) await server.nobody.ask("GET", path, undefined, headers);
  const warnings = server.context.log.lines.filter((line) => line.includes("RUVEL_TRUST_PROXY"));
  expect(warnings).toHaveLength(1);
});
