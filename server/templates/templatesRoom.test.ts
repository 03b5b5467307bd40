import { rmSync } from "node:fs";
import { join } from "node:path";
import fc from "fast-check";
import { afterAll, beforeAll, expect, test } from "vitest";
import { atOnce } from "../frame/turns.ts";
import { startTeamServer, type TeamServer, testPage } from "../sync/teamFixture.ts";
import { piecesForStrangers } from "./withoutPrivateParts.ts";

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

test("whatever a page holds, strangers get all of it but what is private", () => {
  const replacer = (key: string, value: unknown) =>
    Array.isArray(value) && ["rows", "templates", "columns"].includes(key)
      ? value.map((row) => {
          if (typeof row !== "object" || row === null || Array.isArray(row)) return row;
          const { comments: _, renamedOptions: _names, blocks, ...shown } = row;
          return { ...shown, ...(row.passwordLocked || blocks === undefined ? {} : { blocks }) };
        })
      : value;
  const name = fc.constantFrom(
    ...["rows", "templates", "columns", "comments", "renamedOptions", "blocks", "passwordLocked", "id"],
  );
  const { page } = fc.letrec((tie) => ({
    page: fc.dictionary(name, tie("value"), { maxKeys: 5 }),
    value: fc.oneof(
      { withCrossShrink: true, maxDepth: 6 },
      fc.constantFrom(true, false, null, "text, with } and ]"),
      fc.array(tie("page"), { maxLength: 4 }),
      fc.array(tie("value"), { maxLength: 3 }),
      tie("page"),
    ),
  }));
  fc.assert(
    fc.property(page, fc.constantFrom(0, 2), (value, indent) => {
      const pieces = atOnce(piecesForStrangers(Buffer.from(JSON.stringify(value, null, indent))));
      expect(JSON.parse(Buffer.concat(pieces).toString())).toEqual(
        JSON.parse(JSON.stringify(value, replacer)),
      );
    }),
    { numRuns: 3000 },
  );
});

test("copies from before they were files still open", async () => {
  server.context.db
    .prepare("INSERT INTO template_shares (token, user, page, created_at) VALUES ('old', 'usr_owner', ?, 1)")
    .run(JSON.stringify(testPage("old")));
  const { body } = await server.ask("viewer", "GET", "/api/template-shares/old");
  expect(body).toEqual({ page: testPage("old"), sharedBy: "owner" });
});

test("the same template shared again has the same link, and another person's has its own", async () => {
  const share = async (person: "owner" | "admin", title: string) =>
    (await server.ask(person, "POST", "/api/template-shares", { page: { ...testPage("t"), title } })).body
      .url;
  const first = await share("owner", "Plan");
  expect(await share("owner", "Plan")).toBe(first);
  expect(await share("owner", "Plan 2")).not.toBe(first);
  expect(await share("admin", "Plan")).not.toBe(first);
});

test("a copy for which memory has no room is not even read", async () => {
  const { memory, settings } = server.context;
  const { url } = (await server.ask("owner", "POST", "/api/template-shares", { page: testPage("long") }))
    .body;
  rmSync(join(settings.dataFolder, "templates"), { recursive: true });
  const others = memory.open(() => "usr_viewer");
  others.take(memory.bounds.one);
  const token = new URL(url).searchParams.get("template");
  expect((await server.ask("viewer", "GET", `/api/template-shares/${token}`)).body.code).toBe("busy");
  others.end();
});

test("one person keeps only so much here", async () => {
  const { copies } = server.context;
  copies.count("usr_owner", 256 * 1024 * 1024 - 100);
  const refused = await server.ask("owner", "POST", "/api/template-shares", { page: testPage("a") });
  expect([refused.status, refused.body.code]).toEqual([413, "copies_full"]);
  expect((await server.ask("admin", "POST", "/api/template-shares", { page: testPage("a") })).status).toBe(
    200,
  );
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
