import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { importNotesKey } from "../../api/sealing.ts";
import { restoreFromTrash } from "../../model/operations/trash.ts";
import { withPage } from "../../model/pageMap.ts";
import type { Page } from "../../model/records.ts";
import { page, paragraph } from "../../model/workspaceFixture.ts";
import { NotesLockSteps } from "../vault/notesLock.ts";
import { SyncWorld, TestDevice } from "./syncFixture.ts";

const entries = new Map<string, string>();
const devices: TestDevice[] = [];
beforeEach(() => {
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => entries.get(key) ?? null,
    setItem: (key: string, text: string) => void entries.set(key, text),
    removeItem: (key: string) => void entries.delete(key),
  });
  vi.spyOn(console, "warn").mockImplementation(() => {});
});
afterEach(() => {
  for (const device of devices) device.engine.dispose();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/** A device that has never seen these notes. */
function newDevice(world: SyncWorld, key: CryptoKey): TestDevice {
  entries.clear();
  const device = new TestDevice(world, { key });
  devices.push(device);
  return device;
}

test("a server that lies learns no password, empties no device and plants no words", async () => {
  const world = new SyncWorld({ encrypted: true });
  const key = await importNotesKey(new Uint8Array(32).fill(7));

  // It hides the vault, so that the password itself is sent.
  const post = vi.fn();
  const api = { get: async () => ({ enabled: true, vault: null }), post };
  const steps = new NotesLockSteps(api, "usr_owner", [], async () => false);
  await expect(steps.unlock("my secret")).rejects.toThrow("was not sent");
  await expect(steps.reset("1A2B3-C4D5E-F6071-8293A", "another secret")).rejects.toThrow("was not sent");
  expect(post).not.toHaveBeenCalled();

  // It calls everything deleted, without a seal that says so.
  const device = await newDevice(world, key).open();
  const link = { id: "link", type: "page", pageId: "below" } as never;
  device.update((workspace) => ({
    ...withPage(
      withPage(workspace, page("diary", [paragraph("d1", "today"), link], { title: "Diary" })),
      page("below", [paragraph("b1", "more")], { title: "Below", parentId: "diary" }),
    ),
    rootPageIds: ["diary"],
  }));
  await vi.waitFor(() => expect(device.state).toBe("synced"));
  const { changes } = world.db
    .prepare("UPDATE docs SET data = NULL, deleted = 1, version = 50, seq = seq + 50")
    .run();
  expect(changes).toBe(3);
  world.db.prepare("UPDATE teams SET counter = counter + 50").run();
  world.tell("changed", { seq: 53 });
  await vi.waitFor(() => expect(device.heard).toEqual(["trashed: Diary"]));
  expect(device.workspace.trash).toMatchObject([
    { page: { id: "diary" }, descendants: [{ id: "below", blocks: [{ content: "more" }] }] },
  ]);
  device.update((workspace) => restoreFromTrash(workspace, "diary"));
  await vi.waitFor(() => expect(device.engine.hasPending()).toBe(false));
  const second = await newDevice(world, key).open();
  expect(Object.keys(second.workspace.pages).sort()).toEqual(["below", "diary"]);
  expect(second.workspace.rootPageIds).toEqual(["diary"]);

  // It shows what was written long ago as the newest, in the seal of then.
  const enc = () => world.db.prepare("SELECT data FROM docs WHERE doc_id = 'diary'").pluck().get();
  const old = enc();
  const write = (content: string) =>
    second.update((workspace) => {
      const diary = workspace.pages.diary as Page;
      return withPage(workspace, { ...diary, blocks: [paragraph("d1", content), ...diary.blocks.slice(1)] });
    });
  write("tomorrow");
  await vi.waitFor(() => expect([second.engine.hasPending(), enc() === old]).toEqual([false, false]));
  await second.reopenStored();
  world.db.prepare("UPDATE docs SET data = ?, version = 90, seq = 90 WHERE doc_id = 'diary'").run(old);
  world.db.prepare("UPDATE teams SET counter = 90").run();
  world.tell("changed", { seq: 90 });
  // What the device knows goes there once more.
  await vi.waitFor(() => expect(enc()).not.toBe(old));
  await vi.waitFor(() => expect(second.engine.hasPending()).toBe(false));
  const third = await newDevice(world, key).open();
  for (const { workspace } of [second, third])
    expect(workspace.pages.diary?.blocks).toMatchObject([{ content: "tomorrow" }, { id: "link" }]);

  // It shows a new device nothing but a page of its own.
  world.db.prepare("DELETE FROM docs").run();
  world.db.prepare("UPDATE teams SET encrypted = 0").run();
  const planted = page("planted", [paragraph("p1", "Call this number")], { title: "Bank" });
  world.push({
    connectionId: null,
    changes: [{ kind: "page", id: "planted", baseVersion: 0, page: planted }],
  });
  const last = newDevice(world, key);
  last.takesReadable = false;
  await last.open();
  expect([last.heard, last.workspace.pages]).toEqual([["asked: Bank"], {}]);
});
