import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Database } from "better-sqlite3";
import type { Role } from "../../src/api/contract/records.ts";
import { openSession } from "../accounts/sessions.ts";
import type { Settings } from "../frame/settings.ts";
import { startServer } from "../start.ts";

export const testRoles = ["owner", "admin", "member", "viewer", "stranger"] as const;
/** A stranger has an account and is not in the workspace. */
export type TestPerson = (typeof testRoles)[number];

export const testTeamId = "team_test";

/** A workspace with one person in each role, whose ids are "usr_<role>". */
export function insertTestTeam(db: Database, { encrypted = false } = {}): void {
  const addTeam = db.prepare(
    "INSERT INTO teams (id, name, kind, encrypted, created_at) VALUES (?, 'Seed', 'team', ?, 1)",
  );
  addTeam.run(testTeamId, encrypted ? 1 : 0);
  for (const [index, role] of testRoles.entries()) {
    db.prepare("INSERT INTO users (id, name, email, email_verified, created_at) VALUES (?, ?, ?, 1, 1)").run(
      `usr_${role}`,
      role,
      `${role}@team.test`,
    );
    if (role === "stranger") continue;
    db.prepare("INSERT INTO members (team, user, role, joined_at) VALUES (?, ?, ?, ?)").run(
      testTeamId,
      `usr_${role}`,
      role satisfies Role,
      index,
    );
  }
}

export interface Answer {
  status: number;
  // biome-ignore lint/suspicious/noExplicitAny: tests look into answers of every form
  body: any;
  headers: Headers;
}

/** A running server with the test workspace; every person is signed in. */
export async function startTeamServer(given: Partial<Settings> & { encrypted?: boolean } = {}) {
  const { encrypted, ...settings } = given;
  const dataFolder = mkdtempSync(join(tmpdir(), "ruvel-server-"));
  const server = await startServer({ port: 0, dataFolder, printLog: false, test: true, ...settings });
  insertTestTeam(server.context.db, { encrypted });
  const tokens = Object.fromEntries(
    testRoles.map((role) => [role, openSession(server.context, `usr_${role}`)]),
  ) as Record<TestPerson, string>;

  /** Asks as one of the people; paths that do not begin with "/" lie under the workspace. */
  async function ask(person: TestPerson, method: string, path: string, body?: unknown): Promise<Answer> {
    const isRaw = typeof body === "string" || body instanceof Uint8Array;
    const answer = await fetch(addressOf(path), {
      method,
      headers: { Authorization: `Bearer ${tokens[person]}`, "Content-Type": "application/json" },
      body: body === undefined ? null : isRaw ? (body as BodyInit) : JSON.stringify(body),
    });
    const text = await answer.text();
    if (answer.status === 500) throw new Error(server.context.log.lines.slice(-2).join("\n"));
    const isJson = answer.headers.get("content-type")?.startsWith("application/json");
    return { status: answer.status, body: isJson ? JSON.parse(text) : text, headers: answer.headers };
  }
  const addressOf = (path: string) =>
    server.url + (path.startsWith("/") ? path : `/api/teams/${testTeamId}/${path}`);

  return {
    ...server,
    tokens,
    dataFolder,
    ask,
    addressOf,
    async stop() {
      await server.close();
      rmSync(dataFolder, { recursive: true });
    },
  };
}

export type TeamServer = Awaited<ReturnType<typeof startTeamServer>>;

/** A page as devices send it. */
export function testPage(id: string, text = "") {
  const block = { id: `block_${id}`, type: "paragraph", content: text };
  return { id, parentId: null, title: id, icon: "", blocks: [block], createdAt: 1, updatedAt: 1 };
}
