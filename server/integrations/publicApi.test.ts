import { afterAll, beforeAll, expect, test } from "vitest";
import { createColumn, createDatabase, createOptionColumn, createRow } from "../../src/model/constructors.ts";
import { createBlock } from "../../src/model/kinds/textKinds.ts";
import type { DatabaseBlock } from "../../src/model/records.ts";
import { startTeamServer, type TeamServer, testTeamId } from "../sync/teamFixture.ts";
import { addIntegration, page, storedPage, storePages, type TestIntegration } from "./integrationFixture.ts";

let server: TeamServer;
let key: TestIntegration;

const [clientName, notes] = [createColumn("Name", "text"), createColumn("Notes", "text")];
const clients = { ...createDatabase("Clients", [clientName, notes], "table"), id: "database_clients" };
createRow(clients, { [clientName.id]: "Acme" }, undefined, 1);
createRow(clients, { [clientName.id]: "Globex" }, undefined, 1);
const [title, state, amount, paid, client] = [
  createColumn("Invoice", "text"),
  createOptionColumn("State", "status", [
    ["Open", "gray"],
    ["Paid", "green"],
  ]),
  createColumn("Amount", "number"),
  createColumn("Paid on", "date"),
  createColumn("Client", "relation", {
    relationDatabaseId: clients.id,
    relationPairColumnId: "col_invoices",
  }),
];
const total = createColumn("Total", "formula", { formula: "1" });
const invoices = {
  ...createDatabase("Invoices", [title, state, amount, paid, client, total], "table"),
  id: "database_invoices",
};
clients.columns.push(
  createColumn("Invoices", "relation", {
    id: "col_invoices",
    relationDatabaseId: invoices.id,
    relationPairColumnId: client.id,
  }),
);

beforeAll(async () => {
  server = await startTeamServer();
  const link = (pageId: string) => ({ id: `link_${pageId}`, type: "page" as const, pageId });
  storePages(server, [
    page("work", { blocks: [createBlock("heading1", "Plans"), link("invoices"), link("secret")] }),
    page("invoices", { parentId: "work", blocks: [invoices] }),
    page("clients", { parentId: "work", blocks: [clients] }),
    page("closed", { parentId: "work", locked: true, blocks: [createBlock("paragraph", "stays")] }),
    page("secret", { parentId: "work", passwordLocked: true, title: "Hidden title" }),
    page("inner", { parentId: "secret" }),
    page("private", { title: "Elsewhere" }),
  ]);
  key = await addIntegration(server, { pageIds: ["work", "secret"] });
});
afterAll(() => server.stop());

test("a key reaches its pages and what lies below them, and nothing behind the notes password", async () => {
  const { body } = await key.get("/api/v1/search?query=");
  expect(body.results.map(({ id }: { id: string }) => id).sort()).toEqual([
    "clients",
    "closed",
    "invoices",
    "work",
  ]);
  for (const id of ["secret", "inner", "private", "constructor"])
    expect((await key.get(`/api/v1/pages/${id}`)).body.code).toBe("not_found");
  const work = (await key.get("/api/v1/pages/work")).body;
  expect(work.markdown).toBe("# Plans\n[Subpage: invoices] (id invoices)\n[Subpage: Untitled] (id secret)");
  expect(work.url).toBe(`${server.url}/page/work?ws=${testTeamId}`);
  expect((await key.get("/api/v1/me")).body).toMatchObject({ pages: [{ id: "work", title: "work" }] });
});

test("creates and continues pages, linked from their parents", async () => {
  const made = (await key.post("/api/v1/pages", { parentId: "work", title: "🚀 Launch", markdown: "- one" }))
    .body;
  expect(storedPage(server, made.id)).toMatchObject({ title: "Launch", icon: "🚀", parentId: "work" });
  expect(storedPage(server, "work").blocks.at(-1)).toMatchObject({ type: "page", pageId: made.id });
  expect((await key.post(`/api/v1/pages/${made.id}/append`, { markdown: "two\n\nthree" })).body.added).toBe(
    2,
  );
  expect((await key.get(`/api/v1/pages/${made.id}`)).body.markdown).toBe("- one\ntwo\nthree");
  expect((await key.post("/api/v1/pages/closed/append", { markdown: "x" })).body.code).toBe("page_locked");
  expect((await key.post("/api/v1/pages", { parentId: "private", title: "x" })).status).toBe(404);
});

const rowsPath = `/api/v1/databases/${invoices.id}/rows`;
const stored = (id: string) => storedPage(server, id).blocks[0] as DatabaseBlock;

test("adds, finds, changes and deletes rows by the names of their properties", async () => {
  const added = await key.post(rowsPath, {
    rows: [
      { invoice: "A-1", " AMOUNT ": "$1,200.50", Client: "Acme, Nobody", Total: 7 },
      { Invoice: "A-2", State: "Late", "Paid on": "2026-11-01", Amount: 80 },
    ],
  });
  expect(added.body).toMatchObject({ unmatched: ["Nobody (in Clients)"] });
  const [first, second] = added.body.added as [string, string];
  expect(stored("clients").rows[0]?.cells.col_invoices).toEqual([first]);
  expect(stored("invoices").columns[1]?.options).toEqual(["Open", "Paid", "Late"]);

  const found = await key.post(`/api/v1/databases/${invoices.id}/query`, {
    sort: [{ property: "amount", direction: "asc" }],
    limit: 1,
  });
  expect(found.body.rows).toMatchObject([{ id: second, properties: { Amount: 80, State: "Late" } }]);
  const next = await key.post(`/api/v1/databases/${invoices.id}/query`, {
    sort: [{ property: "amount", direction: "asc" }],
    limit: 1,
    cursor: found.body.nextCursor,
  });
  expect(next.body).toMatchObject({
    rows: [{ id: first, properties: { Amount: 1200.5, Client: [{ title: "Acme" }], State: "Open" } }],
    nextCursor: null,
  });
  const byClient = { filter: [{ property: "Client", equals: "acme" }] };
  expect((await key.post(`/api/v1/databases/${invoices.id}/query`, byClient)).body.rows).toHaveLength(1);

  const changed = await key.patch(rowsPath, {
    rows: [
      { id: first, properties: { Client: "Globex", Amount: null, Total: 3 } },
      { id: "row_gone", properties: {} },
    ],
  });
  expect(changed.body).toEqual({ updated: [first], unmatched: ["row_gone"] });
  expect(stored("clients").rows.map(({ cells }) => cells.col_invoices)).toEqual([[], [first]]);
  expect(stored("invoices").rows[0]?.cells[amount.id]).toBeUndefined();

  expect((await key.post(`${rowsPath}/delete`, { ids: [first, "row_gone"] })).body).toEqual({ deleted: 1 });
  expect(stored("invoices").rows.map(({ id }) => id)).toEqual([second]);
});

test("nobody finds out by a relation who stands behind the notes password", async () => {
  const patients = createDatabase("Patients", [createColumn("Name", "text")], "table");
  createRow(patients, { [patients.columns[0]?.id ?? ""]: "Mrs Smith" }, undefined, 1);
  const visits = createDatabase(
    "Visits",
    [createColumn("Who", "relation", { relationDatabaseId: patients.id })],
    "table",
  );
  const visit = createRow(visits, {}, undefined, 1);
  const practice = createDatabase("Practice", [createColumn("Name", "text")], "table");
  Object.assign(createRow(practice, {}, undefined, 1), { blocks: [patients], passwordLocked: true });
  storePages(server, [page("practice", { parentId: "work", blocks: [visits, practice] })]);
  const path = `/api/v1/databases/${visits.id}/rows`;
  const unmatched = ["Mrs Smith", "Mr Nobody"];
  const rows = [{ id: visit.id, properties: { Who: unmatched } }];
  expect((await key.patch(path, { rows })).body).toEqual({ updated: [visit.id], unmatched });
});

test("deletes no row whose sub-pages would leave one behind the notes password without a place", async () => {
  const link = (pageId: string) => ({ id: `link_${pageId}`, type: "page" as const, pageId });
  const database = createDatabase("Tasks", [createColumn("Name", "text")], "table");
  const row = Object.assign(createRow(database, {}, undefined, 1), { blocks: [link("below")] });
  storePages(server, [
    page("tasks", { parentId: "work", blocks: [database] }),
    page("below", { parentId: "tasks", blocks: [link("diary")] }),
    page("diary", { parentId: "below", passwordLocked: true }),
  ]);
  const remove = () => key.post(`/api/v1/databases/${database.id}/rows/delete`, { ids: [row.id] });
  expect((await remove()).body.code).toBe("page_locked");
  storePages(server, [page("diary", { parentId: "below" })], 1);
  expect((await remove()).body).toEqual({ deleted: 1 });
});

const deepRow = `{"rows":[{"Amount":${"[".repeat(10_000)}${"]".repeat(10_000)}}]}`;

test.each([
  ["an unknown property", { rows: [{ Price: 1 }] }, /has no property "Price".*Invoice, State/],
  ["a value that does not fit", { rows: [{ Amount: "n/a" }] }, /needs a number, not "n\/a"/],
  ["too many rows", { rows: Array(501).fill({}) }, /At most 500 rows/],
  ["a value of ten thousand lists", deepRow, /needs a number/],
  ["a day that no calendar has", { rows: [{ "Paid on": "2026-99-99" }] }, /needs a YYYY-MM-DD date/],
])("refuses a whole call for %s, and says why", async (_, body, reason) => {
  const before = stored("invoices");
  const answer = await key.post(rowsPath, body);
  expect([answer.status, answer.body.error]).toEqual([400, expect.stringMatching(reason)]);
  expect(stored("invoices")).toEqual(before);
});

test("refuses what would keep everybody else waiting", async () => {
  const rules = Array(11).fill({ property: "Amount", direction: "asc", equals: 1 });
  const query = (body: object) => key.post(`/api/v1/databases/${invoices.id}/query`, body);
  const answers = [
    await query({ sort: rules }),
    await query({ filter: rules }),
    await key.post("/api/v1/pages/work/append", { markdown: "a\n".repeat(20_000) }),
  ];
  expect(answers.map(({ body }) => body.error)).toEqual([
    "At most 10 sorts per call.",
    "At most 10 filters per call.",
    "At most 20000 lines per call.",
  ]);
  const lines = createBlock("paragraph", "\n".repeat(300_000));
  storePages(server, [page("lines", { parentId: "work", title: "Lines", blocks: [lines] })]);
  expect((await key.get("/api/v1/pages/lines")).body.code).toBe("busy");
  expect((await key.get("/api/v1/search?query=lines")).body.results).toMatchObject([{ id: "lines" }]);
  storePages(server, [page("lines", { parentId: "private" })], 1);
});

test("a key can do what its holder can, and stops with it", async () => {
  const reader = await addIntegration(server, { canWrite: false, pageIds: ["work"] });
  expect((await reader.post("/api/v1/pages/work/append", { markdown: "x" })).body.code).toBe("read_only_key");

  const members = await addIntegration(server, { by: "member", pageIds: ["work"] });
  await server.ask("owner", "PATCH", "members/usr_member", { role: "viewer" });
  expect((await members.post("/api/v1/pages/work/append", { markdown: "x" })).body.code).toBe("view_only");
  expect((await members.get("/api/v1/me")).status).toBe(200);
  await server.ask("owner", "DELETE", "members/usr_member");
  expect((await members.get("/api/v1/me")).body.code).toBe("bad_key");

  // Whoever presses "New key" takes the integration over.
  const { key: newKey } = (await server.ask("admin", "POST", `integrations/${members.id}/key`)).body;
  expect((await members.get("/api/v1/me")).body.code).toBe("bad_key");
  expect(
    (await fetch(`${server.url}/api/v1/me`, { headers: { Authorization: `Bearer ${newKey}` } })).status,
  ).toBe(200);
  const kept = JSON.stringify(server.context.db.prepare("SELECT * FROM integrations").all());
  expect(kept).not.toContain(newKey.slice("ruvel_".length));
});
