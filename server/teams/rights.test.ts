import { once } from "node:events";
import { type IncomingMessage, request } from "node:http";
import { json } from "node:stream/consumers";
import { afterEach, beforeEach, expect, test } from "vitest";
import { addIntegration, page, storePages } from "../integrations/integrationFixture.ts";
import { startTeamServer, type TeamServer, testPage, testTeamId } from "../sync/teamFixture.ts";

let server: TeamServer;
beforeEach(async () => {
  server = await startTeamServer();
});
afterEach(() => server.stop());

/** Asks with a body that ends only after `meanwhile`. */
async function askSlowly(
  [token, method, path]: [token: string, method: string, path: string],
  body: object,
  meanwhile: () => Promise<unknown>,
  // biome-ignore lint/suspicious/noExplicitAny: answers of every form
): Promise<any> {
  const asking = request(server.addressOf(path), {
    method,
    // The server says when it has begun with the request.
    headers: { Authorization: `Bearer ${token}`, Expect: "100-continue" },
  });
  asking.flushHeaders();
  await once(asking, "continue");
  await meanwhile();
  asking.end(JSON.stringify(body));
  const [answer] = (await once(asking, "response")) as [IncomingMessage];
  return json(answer);
}

test("a right that is taken away while a request arrives counts no more", async () => {
  const changes = [{ kind: "page", id: "late", baseVersion: 0, page: testPage("late") }];
  const push = () =>
    askSlowly([server.tokens.member, "POST", "sync"], { changes }, () =>
      server.ask("owner", "PATCH", "members/usr_member", { role: "viewer" }),
    );
  expect(await push()).toMatchObject({ code: "view_only" });
  expect((await server.ask("viewer", "GET", "sync?since=0")).body.docs).toEqual([]);
});

test("an owner who hands the workspace over makes no admins by a request begun before", async () => {
  const promote = askSlowly([server.tokens.owner, "PATCH", "members/usr_member"], { role: "admin" }, () =>
    server.ask("owner", "POST", "transfer", { userId: "usr_admin" }),
  );
  expect(await promote).toMatchObject({ code: "forbidden" });
  const { members } = (await server.ask("viewer", "GET", "/api/teams/team_test")).body.team;
  expect(members.map(({ role }: { role: string }) => role)).toEqual(["admin", "owner", "member", "viewer"]);
});

test("what an app, a key or a guest loses while their request arrives is not in the answer", async () => {
  const say = (id: string, content: string, more: object = {}) =>
    page(id, { blocks: [{ id: "b", type: "paragraph", content }], ...more });
  storePages(server, [say("work", "plans"), say("shared", "for guests")]);

  const { url } = (await server.ask("member", "POST", "/api/mcp-token")).body;
  const fetchPage = { name: "fetch", arguments: { id: `${testTeamId}/work` } };
  const call = { jsonrpc: "2.0", id: 1, method: "tools/call", params: fetchPage };
  const told = await askSlowly(["", "POST", new URL(url).pathname], call, () =>
    server.ask("owner", "DELETE", "members/usr_member"),
  );
  expect(told.result).toMatchObject({ isError: true });
  expect(JSON.stringify(told)).not.toContain("plans");

  const key = await addIntegration(server, { pageIds: ["work"] });
  const append = askSlowly([key.token, "POST", "/api/v1/pages/work/append"], { markdown: "x" }, () =>
    server.ask("owner", "PATCH", `integrations/${key.id}`, { pageIds: [] }),
  );
  expect(await append).toMatchObject({ code: "not_found" });

  await server.ask("owner", "PUT", "pages/shared/people", { email: "stranger@team.test", role: "edit" });
  const live = `/api/shared/${testTeamId}/shared`;
  const known = (await server.ask("stranger", "GET", live)).body;
  const save = askSlowly([server.tokens.stranger, "POST", live], { ...known, baseVersion: 0 }, async () =>
    storePages(server, [say("shared", "behind the password", { passwordLocked: true })], known.version),
  );
  expect(await save).toMatchObject({ code: "share_gone" });
});
