import { afterAll, beforeAll, expect, test } from "vitest";
import { startTeamServer, type TeamServer, testPage } from "../sync/teamFixture.ts";

let server: TeamServer;
beforeAll(async () => {
  server = await startTeamServer();
});
afterAll(() => server.stop());

test("a shared template arrives without comments of rows and without locked row pages", async () => {
  const written = [{ id: "b", type: "paragraph", content: "secret" }];
  const comments = [{ id: "c", text: "secret" }];
  const inner = { id: "d2", type: "database", rows: [{ id: "r3", cells: {}, comments }] };
  const rows = [
    { id: "r1", cells: { t: "Open" }, comments, blocks: [inner] },
    { id: "r2", cells: { t: "Locked" }, comments, blocks: written, passwordLocked: true },
  ];
  const table = { id: "t", type: "table", rows: [["a", "b"]] };
  const page = { ...testPage("a"), blocks: [{ id: "d1", type: "database", rows }, table] };
  const { body } = await server.ask("member", "POST", "/api/template-shares", { page });
  const token = new URL(body.url).searchParams.get("template");
  const answer = await server.ask("stranger", "GET", `/api/template-shares/${token}`);
  expect(answer.body).toEqual({
    sharedBy: "member",
    page: {
      ...page,
      blocks: [
        {
          id: "d1",
          type: "database",
          rows: [
            {
              id: "r1",
              cells: { t: "Open" },
              blocks: [{ id: "d2", type: "database", rows: [{ id: "r3", cells: {} }] }],
            },
            { id: "r2", cells: { t: "Locked" }, passwordLocked: true },
          ],
        },
        table,
      ],
    },
  });
});

test("sharing needs a page and a confirmed address", async () => {
  const share = (page: object) => server.ask("member", "POST", "/api/template-shares", { page });
  expect((await share({ title: "No blocks" })).status).toBe(400);
  const deep = `{"page":{"title":"Deep","blocks":${"[".repeat(100_000)}${"]".repeat(100_000)}}}`;
  expect((await server.ask("member", "POST", "/api/template-shares", deep)).body.code).toBe("bad_request");
  server.context.db.prepare("UPDATE users SET email_verified = 0").run();
  expect((await share(testPage("a"))).body.code).toBe("email_unconfirmed");
  expect((await server.ask("owner", "GET", "/api/template-shares/gone")).body.code).toBe("template_gone");
});
