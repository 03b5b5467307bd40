import { once } from "node:events";
import { type IncomingMessage, request } from "node:http";
import { json } from "node:stream/consumers";
import { afterEach, beforeEach, expect, test } from "vitest";
import { startTeamServer, type TeamServer, type TestPerson, testPage } from "../sync/teamFixture.ts";

let server: TeamServer;
beforeEach(async () => {
  server = await startTeamServer();
});
afterEach(() => server.stop());

/** Asks with a body that ends only after `meanwhile`, and answers the code of the refusal. */
async function askSlowly(
  [person, method, path]: [TestPerson, method: string, path: string],
  body: object,
  meanwhile: () => Promise<{ status: number }>,
): Promise<string | undefined> {
  const asking = request(server.addressOf(path), {
    method,
    // The server says when it has begun with the request.
    headers: { Authorization: `Bearer ${server.tokens[person]}`, Expect: "100-continue" },
  });
  asking.flushHeaders();
  await once(asking, "continue");
  expect((await meanwhile()).status).toBe(200);
  asking.end(JSON.stringify(body));
  const [answer] = (await once(asking, "response")) as [IncomingMessage];
  return ((await json(answer)) as { code?: string }).code;
}

test("a right that is taken away while a request arrives counts no more", async () => {
  const changes = [{ kind: "page", id: "late", baseVersion: 0, page: testPage("late") }];
  const push = () =>
    askSlowly(["member", "POST", "sync"], { changes }, () =>
      server.ask("owner", "PATCH", "members/usr_member", { role: "viewer" }),
    );
  expect(await push()).toBe("view_only");
  expect((await server.ask("viewer", "GET", "sync?since=0")).body.docs).toEqual([]);
});

test("an owner who hands the workspace over makes no admins by a request begun before", async () => {
  const promote = askSlowly(["owner", "PATCH", "members/usr_member"], { role: "admin" }, () =>
    server.ask("owner", "POST", "transfer", { userId: "usr_admin" }),
  );
  expect(await promote).toBe("forbidden");
  const { members } = (await server.ask("viewer", "GET", "/api/teams/team_test")).body.team;
  expect(members.map(({ role }: { role: string }) => role)).toEqual(["admin", "owner", "member", "viewer"]);
});
