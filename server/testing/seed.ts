/*
 * Fills a database with accounts of different standing, one team with members in several roles,
 * and three pages to work on. `seed` prepares the hashes first and then writes everything in one
 * transaction, with `seedPages` building the pages in memory and `writePages` storing them as
 * documents of the team. `seedWhenEmpty` guards it, so that a database with users is left alone.
 */
import type { Id, Role } from "../../src/api/contract/records.ts";
import {
  createColumn,
  createDatabase,
  createOptionColumn,
  createPageRecord,
  createRow,
  statusOptions,
} from "../../src/model/constructors.ts";
import { createBlock } from "../../src/model/kinds/textKinds.ts";
import type { Page } from "../../src/model/records.ts";
import { hashSecret } from "../accounts/passwords.ts";
import { createUser, type UserRow } from "../accounts/users.ts";
import type { ServerContext } from "../frame/context.ts";
import { createTeam } from "../teams/teamsRoom.ts";

export const seedPassword = "ruvel-test-1";

/**
 * The joining time comes from the server's own clock, so it agrees with a clock that a test has
 * moved.
 */
export function addMember({ db, clock }: ServerContext, teamId: Id, userId: Id, role: Role): void {
  const join = db.prepare("INSERT INTO members (team, user, role, joined_at) VALUES (?, ?, ?, ?)");
  join.run(teamId, userId, role, clock.now());
}

/** Loads the accounts and the workspace that tests and pictures begin with. */
export async function seed(server: ServerContext): Promise<void> {
  const { db } = server;
  // Hashing is awaited up here because the function given to the transaction is a plain one and
  // cannot wait.
  const passwordHash = await hashSecret(server, seedPassword);
  const notesHash = await hashSecret(server, "old-notes-1");
  const backupHash = await hashSecret(server, "OLD-BACKUP-1");
  // `more` is spread last, so an account can replace any default, as the one without a password
  // does.
  const addUser = (name: string, more: Partial<UserRow> = {}) => {
    const email = `${name.toLowerCase()}@seed.test`;
    return createUser(server, { name, email, email_verified: 1, password_hash: passwordHash, ...more });
  };
  // All or nothing: a failure midway must not leave a few users behind, because `seedWhenEmpty`
  // would take them for a finished seed. The call at the end of the block runs the transaction.
  db.transaction(() => {
    const teamId = createTeam(server, addUser("Owner").id, { name: "Seed team", kind: "team", encrypted: 0 });
    addMember(server, teamId, addUser("Admin").id, "admin");
    addMember(server, teamId, addUser("Member").id, "member");
    addMember(server, teamId, addUser("Viewer").id, "viewer");
    writePages(server, teamId, seedPages(server.clock.now()));

    // The accounts from here on are not added to the team.
    addUser("Guest");
    addUser("Google", {
      password_hash: null,
      google_sub: "google@seed.test",
      google_email: "google@seed.test",
    });
    addUser("New", { email_verified: 0 });
    const locked = addUser("Locked");
    const lock = "INSERT INTO notes_locks (user, password_hash, backup_hash) VALUES (?, ?, ?)";
    db.prepare(lock).run(locked.id, notesHash, backupHash);
  })();
}

/** A test server that starts empty has the seeded accounts at once. */
export async function seedWhenEmpty(server: ServerContext): Promise<void> {
  if (!server.db.prepare("SELECT 1 FROM users LIMIT 1").get()) await seed(server);
}

function seedPages(now: number): Page[] {
  const welcome = createPageRecord(
    "Welcome",
    "👋",
    null,
    [createBlock("paragraph", "A page to try things on.")],
    now,
  );
  const notes = createPageRecord("Meeting notes", "📝", null, [createBlock("todo", "Send the agenda")], now);
  // The columns are made before the rows because the cells of a row are keyed by column id.
  const [name, status, due] = [
    createColumn("Name", "text"),
    createOptionColumn("Status", "status", statusOptions()),
    createColumn("Due", "date"),
  ] as const;
  const tasks = createDatabase("Tasks", [name, status, due], "table");
  createRow(tasks, { [name.id]: "Write the plan", [status.id]: "In progress" }, undefined, now);
  createRow(tasks, { [name.id]: "Invite the team", [status.id]: "Not started" }, undefined, now);
  return [welcome, notes, createPageRecord("Tasks", "✅", null, [tasks], now)];
}

function writePages({ db }: ServerContext, teamId: Id, pages: Page[]): void {
  const insert = db.prepare(
    "INSERT INTO docs (team, kind, doc_id, version, seq, data) VALUES (?, ?, ?, 1, ?, ?)",
  );
  for (const [index, page] of pages.entries()) {
    insert.run(teamId, "page", page.id, index + 1, JSON.stringify(page));
  }
  const meta = { rootPageIds: pages.map((page) => page.id), trash: [] };
  // The documents are numbered in one sequence: three pages get 1 to 3 and the meta document gets
  // 4. The team's counter is set to the same 4, so that it matches the highest number in use.
  const count = pages.length + 1;
  insert.run(teamId, "meta", "meta", count, JSON.stringify(meta));
  db.prepare("UPDATE teams SET counter = ? WHERE id = ?").run(count, teamId);
}
