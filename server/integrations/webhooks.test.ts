import { createHmac } from "node:crypto";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { spokenForm } from "../../src/api/contract/spokenForm.ts";
import { createColumn, createDatabase, createRow } from "../../src/model/constructors.ts";
import { createBlock } from "../../src/model/kinds/textKinds.ts";
import type { DatabaseBlock, Page } from "../../src/model/records.ts";
import { day } from "../frame/clock.ts";
import { startTeamServer, type TeamServer } from "../sync/teamFixture.ts";
import { gatherEvents } from "./gatherEvents.ts";
import {
  addIntegration,
  page,
  startReceiver,
  storedPage,
  storePages,
  type TestIntegration,
} from "./integrationFixture.ts";

let server: TeamServer;
let receiver: Awaited<ReturnType<typeof startReceiver>>;
let key: TestIntegration;
const statuses: number[] = [];

const name = createColumn("Name", "text");
const database = createDatabase("Tasks", [name], "table");
const row = createRow(database, { [name.id]: "Plan" }, undefined, 1);

beforeEach(async () => {
  server = await startTeamServer();
  receiver = await startReceiver(statuses);
  storePages(server, [
    page("work"),
    page("tasks", { parentId: "work", blocks: [database] }),
    page("secret", { parentId: "work", passwordLocked: true }),
    page("elsewhere"),
  ]);
  key = await addIntegration(server, { pageIds: ["work"] });
  const { status } = await server.ask("owner", "PATCH", `integrations/${key.id}`, {
    webhookUrl: receiver.url,
  });
  expect(status).toBe(200);
});
afterEach(async () => {
  receiver.close();
  await server.stop();
});

/** Writes a page as a person's device does. */
async function push(id: string, change: (page: Page) => Page | null): Promise<void> {
  const version = server.context.db
    .prepare<[string], number>("SELECT version FROM docs WHERE doc_id = ?")
    .pluck()
    .get(id);
  const next = change(version ? storedPage(server, id) : page(id));
  const changes = [{ kind: "page", id, baseVersion: version ?? 0, page: next }];
  const { body } = await server.ask("owner", "POST", `sync?form=${spokenForm}`, { changes });
  expect(body.results).toMatchObject([{ status: "ok" }]);
}
const write = (id: string, text: string) =>
  push(id, (old) => ({ ...old, blocks: [createBlock("paragraph", text), ...old.blocks.slice(-1)] }));
const withRows = (old: Page, rows: DatabaseBlock["rows"]): Page => ({
  ...old,
  blocks: [{ ...database, rows }],
});

const arrived = () =>
  receiver.deliveries.map(({ event }) => `${event.type} ${event.row?.title ?? event.page?.id}`);
/** Lets time pass, and waits for what it brings. */
async function expectAfter(milliseconds: number, events: string[]): Promise<void> {
  await server.advance(milliseconds);
  // What was gathered is sent at once.
  await vi.waitFor(() => expect(arrived()).toEqual(events));
}

test("what happened while the clock ran weeks ahead arrives once it is right again", async () => {
  const { clock } = server.context;
  const now = clock.now();
  statuses.push(500);
  clock.set(now + 60 * day);
  await write("work", "told in vain");
  await expectAfter(5000, ["page.updated work"]);
  await write("tasks", "not told yet");
  clock.set(now);
  await expectAfter(1000, ["page.updated work", "page.updated work", "page.updated tasks"]);
});

test("quick edits arrive as one signed event, once", async () => {
  await write("work", "one");
  await write("work", "two");
  await write("secret", "hidden");
  await write("elsewhere", "not connected");
  await server.advance(1000);
  expect(arrived()).toEqual([]);
  await expectAfter(5000, ["page.updated work"]);

  const [{ headers, body, event }] = receiver.deliveries as [(typeof receiver.deliveries)[0]];
  const [, time, signature] = /^t=(\d+),v1=([0-9a-f]{64})$/.exec(headers["ruvel-signature"] ?? "") ?? [];
  const [own] = (await server.ask("owner", "GET", "integrations")).body.integrations;
  expect(own.webhookStatus).toBe("Last event delivered");
  const expected = createHmac("sha256", own.webhookSecret).update(`${time}.${body}`).digest("hex");
  expect([signature, headers["ruvel-delivery"], headers["ruvel-event"]]).toEqual([
    expected,
    event.id,
    "page.updated",
  ]);
  await server.advance(120_000);
  expect(server.context.db.prepare("SELECT count(*) AS n FROM page_states").get()).toEqual({ n: 0 });
  expect(arrived()).toEqual(["page.updated work"]);
});

test("rows have events of their own, and so have pages that come and go", async () => {
  const added = { ...row, id: "row_new", cells: { [name.id]: "New" } };
  await push("tasks", (old) => withRows(old, [{ ...row, cells: { [name.id]: "Planned" } }, added]));
  await push("made", () => page("made", { parentId: "work" }));
  await expectAfter(6000, ["row.updated Planned", "row.created New", "page.created made"]);
  await push("tasks", (old) => withRows(old, [added]));
  await push("made", () => null);
  await expectAfter(6000, [
    ...["row.updated Planned", "row.created New", "page.created made"],
    ...["row.deleted Planned", "page.deleted made"],
  ]);
});

test("an integration is not told of what it changes itself, but of what others did before and after", async () => {
  await write("work", "by a person");
  await key.post("/api/v1/pages/work/append", { markdown: "by the integration" });
  await expectAfter(1000, ["page.updated work"]);
  await server.advance(120_000);
  expect(arrived()).toHaveLength(1);
  await write("work", "again");
  await expectAfter(6000, ["page.updated work", "page.updated work"]);
});

test("a page that is too much to compare holds up nobody else's events", async () => {
  await push("tasks", (old) => ({ ...old, zeros: Array(1_000_001).fill(0) }));
  await write("work", "one");
  await expectAfter(6000, ["page.updated work"]);
  expect(server.context.db.prepare("SELECT count(*) AS n FROM webhook_pages").get()).toEqual({ n: 0 });
});

test("an integration that waits for thousands of pages keeps no other waiting", async () => {
  const { db } = server.context;
  const busy = await addIntegration(server, { pageIds: ["elsewhere"] });
  await server.ask("owner", "PATCH", `integrations/${busy.id}`, { webhookUrl: receiver.url });
  const wait = db.prepare(
    `INSERT INTO webhook_pages (integration, team, page, before_version, first_at, last_at)
     VALUES (?, 'team_test', ?, 0, 1, 1)`,
  );
  db.transaction(() => {
    for (let number = 0; number < 10_000; number++) wait.run(busy.id, `page${number}`);
  })();
  await write("work", "one");
  await expectAfter(6000, ["page.updated work"]);
  expect(db.prepare("SELECT count(*) FROM webhook_pages WHERE page = 'work'").pluck().get()).toBe(0);
});

test("a refused event is sent again later, with the same id, and no redirect is followed", async () => {
  statuses.push(302, 500);
  await write("work", "one");
  await expectAfter(6000, ["page.updated work"]);
  const statusNow = async () =>
    (await server.ask("owner", "GET", "integrations")).body.integrations[0].webhookStatus;
  await vi.waitFor(async () => expect(await statusNow()).toBe("Last event was refused by the address"));
  await expectAfter(11_000, ["page.updated work", "page.updated work"]);
  await vi.waitFor(() =>
    expect(server.context.db.prepare("SELECT tries FROM webhook_events").all()).toEqual([{ tries: 2 }]),
  );
  await expectAfter(61_000, ["page.updated work", "page.updated work", "page.updated work"]);
  expect(new Set(receiver.deliveries.map(({ event }) => event.id)).size).toBe(1);
  await vi.waitFor(async () => expect(await statusNow()).toBe("Last event delivered"));
});

test("takes only addresses that are open to everybody", async () => {
  for (const webhookUrl of [
    "https://10.0.0.1/",
    "https://[::ffff:10.0.0.1]/",
    "ftp://example.com",
    "nowhere",
  ]) {
    const answer = await server.ask("owner", "PATCH", `integrations/${key.id}`, { webhookUrl });
    expect([webhookUrl, answer.body.code]).toEqual([webhookUrl, "bad_webhook"]);
  }
  expect((await server.ask("owner", "POST", `integrations/${key.id}/webhook/test`)).status).toBe(200);
  expect(arrived()).toEqual(["test undefined"]);
});

test("long titles are shortened in events, which repeat them for each row", async () => {
  const { db } = server.context;
  const rows = Array.from({ length: 1000 }, (_, at) => ({
    ...row,
    id: `row_${at}`,
    cells: { [name.id]: "🎈".repeat(300) },
  }));
  await push("tasks", (old) => ({ ...withRows(old, rows), title: "t".repeat(1_000_000) }));
  const size = db.prepare<[], number>("SELECT sum(length(body)) FROM webhook_events").pluck();
  // Whoever left is sent nothing, so that all of it can be looked at.
  db.exec("UPDATE integrations SET key_holder = 'usr_admin'; DELETE FROM members WHERE user = 'usr_admin'");
  await server.advance(6000);
  expect(db.prepare("SELECT count(*) FROM webhook_events").pluck().get()).toBeGreaterThan(1000);
  expect(size.get()).toBeLessThan(2_000_000);
  const [body] = db
    .prepare<[], string>("SELECT body FROM webhook_events WHERE type = 'row.created'")
    .pluck()
    .all();
  expect(JSON.parse(body ?? "").row.title).toBe("🎈".repeat(200));
});

test("workspaces take turns, and each change is compared once for all who hear of it", async () => {
  const { db, clock } = server.context;
  const theirs = (await server.ask("stranger", "POST", "/api/teams", { name: "Others", kind: "team" })).body
    .team;
  const ask = (method: string, path: string, body: object) =>
    server.ask("stranger", method, `/api/teams/${theirs.id}/${path}`, body);
  const wish = { name: "n8n", canWrite: false, pageIds: ["theirs"] };
  const { id } = (await ask("POST", "integrations", wish)).body.integration;
  await ask("PATCH", `integrations/${id}`, { webhookUrl: receiver.url });
  const second = await addIntegration(server, { pageIds: ["work"] });
  await server.ask("owner", "PATCH", `integrations/${second.id}`, { webhookUrl: receiver.url });

  for (let number = 0; number < 12; number++)
    await push(`made${number}`, () => page(`made${number}`, { parentId: "work" }));
  const changes = [{ kind: "page", id: "theirs", baseVersion: 0, page: page("theirs") }];
  await ask("POST", `sync?form=${spokenForm}`, { changes });

  clock.set(clock.now() + 6000);
  const waiting = db.prepare("SELECT page, count(*) AS receivers FROM webhook_pages GROUP BY page");
  const rounds: unknown[][] = [];
  await gatherEvents(server.context, () => rounds.push(waiting.all()));
  expect(rounds[0]).toHaveLength(11);
  expect(rounds[0]).toContainEqual({ page: "made11", receivers: 2 });
  expect(rounds[0]).not.toContainEqual(expect.objectContaining({ page: "theirs" }));
});
