import { afterEach, expect, test, vi } from "vitest";
import { pushChanges } from "../../api/contract/limits.ts";
import type { Change } from "../../api/contract/records.ts";
import { moveToTrash, restoreFromTrash } from "../../model/operations/trash.ts";
import type { Page, Workspace } from "../../model/records.ts";
import { page } from "../../model/workspaceFixture.ts";
import { SyncWorld, TestDevice } from "./syncFixture.ts";

let devices: TestDevice[] = [];
afterEach(() => {
  for (const device of devices) device.engine.dispose();
  devices = [];
});

const count = 4500;

/** Two devices with a page that has thousands of sub-pages. */
async function openTree() {
  const world = new SyncWorld();
  devices = await Promise.all([0, 1].map(() => new TestDevice(world).open()));
  const [ann, bob] = devices as [TestDevice, TestDevice];
  const tree: Record<string, Page> = { top: page("top") };
  for (let number = 0; number < count; number++)
    tree[`sub${number}`] = page(`sub${number}`, [], { parentId: "top" });
  ann.update((workspace) => ({ ...workspace, pages: tree, rootPageIds: ["top"] }));
  await inStep(ann, bob);
  const pushes = () => world.posted.map((text) => (JSON.parse(text) as { changes: Change[] }).changes);
  return { world, ann, bob, pushes };
}

const inStep = (...all: TestDevice[]) =>
  vi.waitFor(
    () => {
      for (const { state, engine, workspace } of all) {
        expect([state, engine.hasPending()]).toEqual(["synced", false]);
        expect(contentOf(workspace)).toEqual(contentOf((all[0] as TestDevice).workspace));
      }
    },
    { timeout: 20_000 },
  );
const contentOf = ({ pages, trash, rootPageIds }: Workspace) => ({
  live: Object.keys(pages).length,
  trashed: trash.flatMap(({ descendants }) => ["", ...descendants]).length,
  rootPageIds,
});

test("a page that no text can say waits alone, and says so", async () => {
  const world = new SyncWorld();
  const [ann, bob] = (await Promise.all([0, 1].map(() => new TestDevice(world).open()))) as [
    TestDevice,
    TestDevice,
  ];
  devices = [ann, bob];
  const ring: unknown[] = [];
  ring.push(ring);
  const spoilt = { id: "x", type: "addon", addon: "x", kind: "x", schemaVersion: 1, data: ring } as const;
  const pages = { spoilt: { ...page("spoilt", [spoilt]), title: "Spoilt" }, fine: page("fine") };
  ann.update((workspace) => ({ ...workspace, pages, rootPageIds: ["spoilt", "fine"] }));
  await vi.waitFor(() => {
    expect(Object.keys(bob.workspace.pages)).toEqual(["fine"]);
    expect([ann.state, ann.detail]).toEqual(["error", "“Spoilt” could not be saved"]);
  });
});

test("thousands of pages go out and into the trash in several pushes, while others look on", async () => {
  const { world, ann, bob, pushes } = await openTree();
  expect(pushes().map((changes) => changes.length)).toEqual([pushChanges, pushChanges, 502]);

  world.posted.length = 0;
  ann.update((workspace) => moveToTrash(workspace, "top"));
  await inStep(ann, bob);
  expect(contentOf(bob.workspace)).toEqual({ live: 0, trashed: count + 1, rootPageIds: [] });
  expect(pushes().map((changes) => changes.length)).toEqual([pushChanges, pushChanges, 502]);
  expect([pushes()[0]?.[0], pushes()[2]?.at(-1)]).toMatchObject([{ id: "top" }, { id: "meta" }]);
});

test("a tree that is restored while its deletion is under way comes back whole", async () => {
  const { world, ann, bob } = await openTree();
  // Ann's connection breaks behind the first push.
  const tell = world.tell.bind(world);
  world.tell = (...event) => {
    ann.isOnline = false;
    tell(...event);
  };
  ann.update((workspace) => moveToTrash(workspace, "top"));
  await vi.waitFor(() => expect(bob.workspace.trash).toHaveLength(1), { interval: 1 });
  world.tell = tell;
  const live = world.db.prepare("SELECT count(*) FROM docs WHERE deleted = 0").pluck().get();
  expect(live).toBeGreaterThan(pushChanges);
  bob.update((workspace) => restoreFromTrash(workspace, "top"));
  await vi.waitFor(() => expect([bob.state, bob.engine.hasPending()]).toEqual(["synced", false]));
  ann.isOnline = true;
  await inStep(ann, bob);
  expect(contentOf(bob.workspace)).toEqual({ live: count + 1, trashed: 0, rootPageIds: ["top"] });
});
