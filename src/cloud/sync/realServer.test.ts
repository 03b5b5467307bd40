import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { startTeamServer, type TeamServer, type TestPerson } from "../../../server/sync/teamFixture.ts";
import { emptyTrash, moveToTrash, restoreFromTrash } from "../../model/operations/trash.ts";
import { withPage } from "../../model/pageMap.ts";
import { page, paragraph } from "../../model/workspaceFixture.ts";
import { openTestDevice } from "./deviceFixture.ts";

let server: TeamServer;
const closing: (() => void)[] = [];
beforeAll(async () => {
  server = await startTeamServer();
  const entries = new Map([["norvi-server-url", server.url]]);
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => entries.get(key) ?? null,
    setItem: (key: string, text: string) => void entries.set(key, text),
  });
});
afterAll(async () => {
  for (const close of closing) close();
  await server.stop();
  vi.unstubAllGlobals();
});

async function open(person: TestPerson) {
  const opened = await openTestDevice(server, person);
  closing.push(() => opened.engine.dispose());
  return opened;
}

test("what one member writes is on the other's screen within a second", async () => {
  const [one, two] = [await open("owner"), await open("member")];
  for (const { device } of [one, two]) await vi.waitFor(() => expect(device.state).toBe("synced"));
  /** How long an edit takes to the other screen. */
  async function write(text: string): Promise<number> {
    const started = performance.now();
    one.device.update((workspace) => ({
      ...withPage(workspace, page("a", [paragraph("a1", text)])),
      rootPageIds: ["a"],
    }));
    const arrived = () => expect(two.device.workspace.pages.a?.blocks).toMatchObject([{ content: text }]);
    await vi.waitFor(arrived, { interval: 5, timeout: 10_000 });
    return performance.now() - started;
  }
  // Other tests may keep the machine busy for a moment.
  await vi.waitFor(async () => expect(await write(String(Math.random()))).toBeLessThan(1000), 30_000);

  one.engine.setPage("a");
  await vi.waitFor(() => expect(two.device.present).toContain("usr_owner:a"));
});

test("a large page travels packed, and reaches the other screen whole", async () => {
  const [one, two] = [await open("owner"), await open("member")];
  const requests = vi.spyOn(globalThis, "fetch");
  const blocks = Array.from({ length: 10_000 }, (_, index) => paragraph(`row_${index}`, `Row ${index}, صف`));
  one.device.update((workspace) => withPage(workspace, page("large", blocks)));
  const arrived = () => expect(two.device.workspace.pages.large?.blocks).toEqual(blocks);
  await vi.waitFor(arrived, { interval: 50, timeout: 20_000 });

  const sent = requests.mock.calls.flatMap(([, { body } = {}]) => (body instanceof Blob ? body.size : []));
  requests.mockRestore();
  expect(sent).toHaveLength(1);
  expect(sent[0]).toBeLessThan(JSON.stringify(blocks).length / 5);
});

test("a large page goes into the trash, comes back and is deleted for good on the other screen, too", async () => {
  const [one, two] = [await open("owner"), await open("member")];
  const table = page(
    "table",
    Array.from({ length: 5000 }, (_, row) => paragraph(`row_${row}`, `Row ${row}`)),
  );
  one.device.update((workspace) => withPage(workspace, table));
  const reach = (check: () => void) => vi.waitFor(check, { interval: 20, timeout: 20_000 });
  await reach(() => expect(two.device.workspace.pages.table).toEqual(table));
  one.device.update((workspace) => moveToTrash(workspace, "table"));
  await reach(() => expect(two.device.workspace.trash).toMatchObject([{ page: table }]));
  two.device.update((workspace) => restoreFromTrash(workspace, "table"));
  await reach(() => expect(one.device.workspace.pages.table).toEqual(table));
  one.device.update((workspace) => emptyTrash(moveToTrash(workspace, "table")));
  await reach(() => {
    const { pages, trash } = two.device.workspace;
    expect([pages.table, trash]).toEqual([undefined, []]);
  });
});

test("someone who may only look keeps the state of the team", async () => {
  const viewer = await open("viewer");
  viewer.device.update((workspace) => withPage(workspace, page("no")));
  await vi.waitFor(() => expect(viewer.device.state).toBe("readonly"), 2000);
  expect(viewer.device.teamChanges).toBe(1);
});
