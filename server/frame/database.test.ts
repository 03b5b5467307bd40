import { mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import Sqlite from "better-sqlite3";
import { expect, test } from "vitest";
import type { ServerContext } from "./context.ts";
import { giveRoomBack, letFileShrink, openDatabase } from "./database.ts";
import { ServerLog } from "./serverLog.ts";

test("pictures and files of an older database stay where people find them, and are counted", () => {
  const folder = mkdtempSync(join(tmpdir(), "ruvel-older-"));
  const path = join(folder, "ruvel.sqlite");
  const older = new Sqlite(path);
  for (const name of ["001-accounts-and-workspaces", "002-files-notifications-support"]) {
    older.exec(readFileSync(join(import.meta.dirname, `../migrations/${name}.sql`), "utf8"));
  }
  older.exec(`
    PRAGMA user_version = 2;
    INSERT INTO users (id, name, email, email_verified, avatar, created_at) VALUES
      ('ann', 'Ann', 'a@b.org', 1, 'data:image/jpeg;base64,/9j/', 1), ('bob', 'Bob', 'b@b.org', 1, NULL, 1);
    INSERT INTO teams (id, name, kind, encrypted, created_at) VALUES ('t', 'Team', 'team', 0, 1), ('u', 'U', 'team', 0, 1);
    INSERT INTO files VALUES ('t', 'a', NULL, 5, 1, NULL), ('t', 'b', NULL, 7, 1, NULL), ('t', 'c', NULL, 100, 1, 9);
  `);
  older.close();

  const db = openDatabase(path);
  const rows = (query: string) => db.prepare(query).raw().all();
  expect(rows("SELECT users.id, picture FROM users LEFT JOIN avatars ON key = avatar ORDER BY 1")).toEqual([
    ["ann", "data:image/jpeg;base64,/9j/"],
    ["bob", null],
  ]);
  const sums = () => rows("SELECT files_used, files_held FROM teams ORDER BY id");
  expect(sums()).toEqual([
    [12, 100],
    [0, 0],
  ]);
  db.exec(`
    UPDATE files SET unused_since = 1 WHERE hash IN ('a', 'c');
    UPDATE files SET unused_since = NULL WHERE hash = 'c';
    INSERT INTO files VALUES ('u', 'a', NULL, 5, 1, NULL), ('u', 'b', NULL, 6, 1, 1);
    DELETE FROM files WHERE hash = 'b';
  `);
  expect(sums()).toEqual([
    [100, 5],
    [5, 0],
  ]);
  db.exec("DELETE FROM teams; DELETE FROM users");
  expect(rows("SELECT * FROM files UNION ALL SELECT *, 1, 1, 1 FROM avatars")).toEqual([]);
  db.close();
  rmSync(folder, { recursive: true });
});

test("what was deleted is given back to the disk, also by a database from before", async () => {
  const folder = mkdtempSync(join(tmpdir(), "ruvel-shrinking-"));
  const path = join(folder, "ruvel.sqlite");
  const db = openDatabase(path);
  const size = () => {
    db.pragma("wal_checkpoint(TRUNCATE)");
    return Math.round(statSync(path).size / 1024 ** 2);
  };
  const fill = db.prepare(
    "INSERT INTO teams (id, name, kind, encrypted, created_at) VALUES (?, ?, 'team', 0, 1)",
  );
  for (let at = 0; at < 40; at++) fill.run(`team_${at}`, "x".repeat(1024 ** 2));
  letFileShrink(db, new ServerLog({ print: false, keep: false }));
  expect(size()).toBeGreaterThanOrEqual(40);
  expect(statSync(`${path}-wal`).size).toBe(0);
  db.exec("DELETE FROM teams WHERE id <> 'team_7'");
  await giveRoomBack({ db, jobs: { isStopping: false } } as ServerContext);
  // The file keeps some room to grow into.
  expect(size()).toBeLessThan(20);
  expect(db.prepare("SELECT length(name) FROM teams").pluck().all()).toEqual([1024 ** 2]);
  db.close();
  rmSync(folder, { recursive: true });
});

test("a damaged database is named, and an empty one never takes the place of another", () => {
  const folder = mkdtempSync(join(tmpdir(), "ruvel-damaged-"));
  const path = join(folder, "ruvel.sqlite");
  for (const content of [null, ""]) {
    if (content !== null) writeFileSync(path, content);
    expect(() => openDatabase(path, { mustExist: true })).toThrow(`${path} is missing or empty`);
  }
  openDatabase(path).close();
  openDatabase(path, { mustExist: true }).close();
  const bytes = readFileSync(path);
  for (const from of [0, 4096]) {
    writeFileSync(path, Buffer.concat([bytes.subarray(0, from), Buffer.alloc(bytes.length - from, "x")]));
    expect(() => openDatabase(path)).toThrow(`${path} is damaged`);
  }
  rmSync(folder, { recursive: true });
});

test("a statement that two rooms ask for gives each of them what it wants", () => {
  const db = openDatabase();
  const text = "SELECT 1 AS one";
  const row = db.prepare(text);
  const value = db.prepare(text).pluck();
  expect([row.get(), value.get(), db.prepare(text).get(), db.prepare(text).pluck().all()]).toEqual([
    { one: 1 },
    1,
    { one: 1 },
    [1],
  ]);
  expect(db.prepare(text)).toBe(row);
  db.close();
});
