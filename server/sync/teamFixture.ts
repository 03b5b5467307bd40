import type { Database } from "better-sqlite3";
import type { PullAnswer, PushAnswer, PushOrigin, Role } from "../../src/api/contract/records.ts";
import { openSession } from "../accounts/sessions.ts";
import { readOuterJson } from "../frame/json/outerJson.ts";
import type { Settings } from "../frame/settings.ts";
import { atOnce } from "../frame/turns.ts";
import { startTestServer, type TestAnswer, TestClient, withForm } from "../testing/serverFixture.ts";
import { changeLevels, pullAnswer, pullDocuments, pushAnswer, pushDocuments } from "./documents.ts";
import { joinPatches } from "./pagePatches.ts";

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

/** A running server with the test workspace; every person is signed in. */
export async function startTeamServer(given: Partial<Settings> & { encrypted?: boolean } = {}) {
  const { encrypted, ...settings } = given;
  const server = await startTestServer({ mail: "", ...settings });
  insertTestTeam(server.context.db, { encrypted });
  const tokens = Object.fromEntries(
    testRoles.map((role) => [role, openSession(server.context, `usr_${role}`)]),
  ) as Record<TestPerson, string>;

  /** Paths that do not begin with "/" lie under the workspace. */
  const pathOf = (path: string) => (path.startsWith("/") ? path : `/api/teams/${testTeamId}/${path}`);

  return {
    ...server,
    tokens,
    addressOf: (path: string) => server.url + withForm(pathOf(path)),
    /** Asks as one of the people. */
    async ask(person: TestPerson, method: string, path: string, body?: unknown): Promise<TestAnswer> {
      const answer = await new TestClient(server.url, tokens[person]).ask(method, pathOf(path), body);
      if (answer.status === 500) throw new Error(server.context.log.lines.slice(-2).join("\n"));
      return answer;
    },
    stop: server.close,
  };
}

export type TeamServer = Awaited<ReturnType<typeof startTeamServer>>;

/** Takes changes into the test workspace and answers as the server does. */
export function testPush(db: Database, changes: unknown[], origin?: PushOrigin): PushAnswer {
  const sent = atOnce(readOuterJson(Buffer.from(JSON.stringify({ changes })), changeLevels));
  const joined = atOnce(joinPatches(db, testTeamId, (sent as { changes: unknown[] }).changes));
  const push = pushDocuments(db, testTeamId, joined, { origin });
  return JSON.parse(Buffer.concat(pushAnswer(push)).toString()) as PushAnswer;
}

export function testPull(db: Database, since = 0, takesPatches = false): PullAnswer {
  const pull = atOnce(pullDocuments(db, testTeamId, since, { takesPatches }));
  return JSON.parse(Buffer.concat(pullAnswer(pull)).toString()) as PullAnswer;
}

/** A page as devices send it. */
export function testPage(id: string, text = "") {
  const block = { id: `block_${id}`, type: "paragraph", content: text };
  return { id, parentId: null, title: id, icon: "", blocks: [block], createdAt: 1, updatedAt: 1 };
}
