/*
 * Builds a database file from the first two migrations alone, fills it with accounts and
 * invitations, and lets openDatabase bring it up to date. What stays of the rows is then compared
 * with what it should be.
 */
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import Sqlite from "better-sqlite3";
import { expect, test } from "vitest";
import { openDatabase } from "../frame/database.ts";

test("accounts from before keep what they have, and only rightful invitations stay open", () => {
  const folder = mkdtempSync(join(tmpdir(), "ruvel-older-"));
  const path = join(folder, "ruvel.sqlite");
  const older = new Sqlite(path);
  for (const name of ["001-accounts-and-workspaces", "002-files-notifications-support"]) {
    older.exec(readFileSync(join(import.meta.dirname, `../migrations/${name}.sql`), "utf8"));
  }
  // Version 2 matches the two scripts run above. Of the open invitations, "too much" has an admin
  // inviting another admin, and "by gone" comes from somebody who is no member of the team.
  older.exec(`
    PRAGMA user_version = 2;
    INSERT INTO users (id, name, email, email_verified, created_at) VALUES
      ('owner', 'Owner', 'o@b.org', 1, 1), ('admin', 'Admin', 'a@b.org', 0, 1), ('gone', 'Gone', 'g@b.org', 1, 1);
    INSERT INTO teams (id, name, kind, encrypted, created_at) VALUES ('t', 'Team', 'team', 0, 1);
    INSERT INTO members VALUES ('t', 'owner', 'owner', 1), ('t', 'admin', 'admin', 2);
    INSERT INTO invites (id, team, email, role, token_hash, invited_by, created_at, expires_at, accepted_by) VALUES
      ('by owner', 't', '1@b.org', 'admin', '1', 'owner', 1, 9, NULL),
      ('by admin', 't', '2@b.org', 'member', '2', 'admin', 1, 9, NULL),
      ('too much', 't', '3@b.org', 'admin', '3', 'admin', 1, 9, NULL),
      ('by gone', 't', '4@b.org', 'viewer', '4', 'gone', 1, 9, NULL),
      ('accepted', 't', 'a@b.org', 'admin', '5', 'gone', 1, 9, 'admin');
  `);
  older.close();

  const db = openDatabase(path);
  const list = (query: string) => db.prepare(query).pluck().all();
  // Even the admin, whose email_verified is 0, counts as once confirmed.
  expect(list("SELECT once_confirmed FROM users")).toEqual([1, 1, 1]);
  // Token hashes 3 and 4 are missing; 5 stays although its inviter is no member, because it was
  // accepted.
  expect(list("SELECT id FROM invites ORDER BY token_hash")).toEqual(["by owner", "by admin", "accepted"]);
  expect(list("PRAGMA foreign_key_check")).toEqual([]);
  db.close();
  rmSync(folder, { recursive: true });
});
