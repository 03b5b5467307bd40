import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { renewAfterRestoring } from "../../../server/teams/renumbering.ts";
import { importNotesKey } from "../../api/sealing.ts";
import { deleteForever, moveToTrash } from "../../model/operations/trash.ts";
import { withPage } from "../../model/pageMap.ts";
import type { Workspace } from "../../model/records.ts";
import { page, paragraph } from "../../model/workspaceFixture.ts";
import { SyncWorld, TestDevice } from "./syncFixture.ts";

const entries = new Map<string, string>();
const devices: TestDevice[] = [];
beforeEach(() => {
  entries.clear();
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => entries.get(key) ?? null,
    setItem: (key: string, text: string) => void entries.set(key, text),
    removeItem: (key: string) => void entries.delete(key),
  });
  vi.spyOn(console, "error").mockImplementation(() => {});
});
afterEach(() => {
  for (const device of devices.splice(0)) device.engine.dispose();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

let time = 1000;
const write = (id: string, text: string) => (workspace: Workspace) => {
  const next = withPage(workspace, page(id, [paragraph(`${id}1`, text)], { updatedAt: ++time }));
  return next.rootPageIds.includes(id) ? next : { ...next, rootPageIds: [...next.rootPageIds, id] };
};
const textOf = (one: { blocks: unknown[] } | undefined) => (one?.blocks[0] as { content: string })?.content;
const contentOf = ({ workspace: { pages, rootPageIds, trash } }: TestDevice) => ({
  order: rootPageIds,
  pages: Object.fromEntries(rootPageIds.map((id) => [id, textOf(pages[id])])),
  trash: trash.map((entry) => `${entry.page.id}: ${textOf(entry.page)}`),
});

/** Puts everything aside; the answer brings it back as the README has it. */
function backUp({ db }: SyncWorld): () => void {
  db.exec("CREATE TEMP TABLE kept AS SELECT * FROM docs");
  const counter = db.prepare("SELECT counter FROM teams").pluck().get();
  return () => {
    db.exec("DELETE FROM docs; INSERT INTO docs SELECT * FROM kept; DELETE FROM page_patches");
    db.prepare("UPDATE teams SET counter = ?").run(counter);
    renewAfterRestoring(db);
  };
}

test.each([
  ["private notes", true, false],
  ["a team", false, false],
  ["private notes that were closed meanwhile", true, true],
  ["a team in which somebody writes before hearing of it", false, "writes"],
])("an honest restore loses nobody's newer words: %s", async (_name, encrypted, meanwhile) => {
  const world = new SyncWorld({ encrypted });
  const key = encrypted ? await importNotesKey(new Uint8Array(32).fill(3)) : null;
  const open = async () => {
    const device = new TestDevice(world, { key });
    devices.push(device);
    return device.open();
  };
  const [device, other] = [await open(), await open()];
  for (const id of ["kept", "written", "thrown", "gone"]) device.update(write(id, `old ${id}`));
  await vi.waitFor(() => expect(contentOf(other)).toEqual(contentOf(device)));
  await vi.waitFor(() => expect(device.engine.hasPending()).toBe(false));
  const restore = backUp(world);

  device.update(write("written", "newer words"));
  device.update(write("thrown", "last words"));
  device.update((workspace) => moveToTrash(workspace, "thrown", ++time));
  device.update((workspace) => deleteForever(moveToTrash(workspace, "gone", ++time), "gone"));
  device.update(write("made", "made since"));
  await vi.waitFor(() => expect(device.engine.hasPending()).toBe(false));
  await vi.waitFor(() => expect(contentOf(other)).toEqual(contentOf(device)));

  if (meanwhile === true) device.keepState();
  restore();
  if (meanwhile === "writes") device.update(write("kept", "typed just then"));
  else if (meanwhile) await device.reopenStored();
  world.cutStreams();

  await vi.waitFor(() => expect([device.heard, other.heard]).toEqual([["restored"], ["restored"]]));
  const expected = {
    order: ["kept", "written", "made"],
    pages: {
      kept: meanwhile === "writes" ? "typed just then" : "old kept",
      written: "newer words",
      made: "made since",
    },
    // What somebody let go of for good stands in the backup, and is in nobody's way.
    trash: expect.arrayContaining(["thrown: last words", "gone: old gone"]),
  };
  for (const one of [device, other]) {
    await vi.waitFor(() => expect([contentOf(one), one.engine.hasPending()]).toEqual([expected, false]));
  }
  await vi.waitFor(async () => expect(contentOf(await open())).toEqual(expected));
});
