import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { importNotesKey } from "../../api/sealing.ts";
import type { SyncDraft } from "../../model/merge/mergeWorkspaces.ts";
import type { Page } from "../../model/records.ts";
import { page, paragraph } from "../../model/workspaceFixture.ts";
import { deviceStorage, readStoredValue } from "../../store/device/storedValues.ts";
import { startBrowser } from "./browserFixture.ts";
import { openDrafts } from "./draftsFile.ts";

let teamId = "";
let count = 0;
const entries = new Map<string, string>();
beforeEach(() => {
  teamId = `team_${count++}`;
  entries.clear();
  // No tab is known to be open: newer versions of Node.js have locks of their own.
  vi.stubGlobal("navigator", {});
  vi.stubGlobal("localStorage", {
    getItem: (name: string) => entries.get(name) ?? null,
    setItem: (name: string, text: string) => entries.set(name, text),
    removeItem: (name: string) => entries.delete(name),
  });
});

const draft = (id: string): SyncDraft => ({ page: page(id), base: null });
const ids = (drafts: SyncDraft[]) => drafts.map((one) => "page" in one && one.page.id);
const key = (fill: number) => importNotesKey(new Uint8Array(32).fill(fill));

test("each tab keeps its unsent edits beside those of the others", async () => {
  const [one, two] = [openDrafts(teamId, null), openDrafts(teamId, null)];
  await one.write([draft("one")]);
  await two.write([draft("two")]);
  await one.write([draft("one"), draft("more")], true);
  await two.write([]);

  const next = openDrafts(teamId, null);
  expect(ids(await next.read())).toEqual(["one", "more"]);
  // Replayed edits belong to the tab that took them: once it has sent them, nothing comes back.
  await next.write([]);
  expect(await openDrafts(teamId, null).read()).toEqual([]);
});

test("a tab that is left puts nothing older in the place of what another has written since", async () => {
  const [one, two] = [openDrafts(teamId, null), openDrafts(teamId, null)];
  await one.write([draft("early")]);
  await two.write([draft("two")]);
  await one.write([draft("early"), draft("late")]);
  await two.write([draft("two")], true);
  expect(ids(await openDrafts(teamId, null).read()).sort()).toEqual(["early", "late", "two"]);
});

test("what a tab wrote last is there although the browser dropped its last write", async () => {
  const file = openDrafts(teamId, null);
  await file.write([draft("early")]);
  const dropped = vi.spyOn(deviceStorage(), "writeNow").mockResolvedValue();
  await file.write([draft("early"), draft("last")], true);
  dropped.mockRestore();

  const next = openDrafts(teamId, null);
  expect(ids(await next.read())).toEqual(["early", "last"]);
  await next.write([]);
  expect(await openDrafts(teamId, null).read()).toEqual([]);
});

test.each([
  ["readable", null],
  ["private", key(1)],
])("an edit of a thousand %s rows comes back whole, and is kept with one copy of them", async (_, given) => {
  const rows = Array.from({ length: 1000 }, (_, row) => paragraph(`row_${row}`, "What stands there"));
  const base = page("table", rows);
  const [sent, now] = ["sent", "now"].map((text) => page("table", rows.with(7, paragraph("row_7", text))));
  const edits: SyncDraft[] = [
    {
      page: now as Page,
      base,
      traces: [
        { sender: "a", version: 1, sent: [[3, sent as Page]] },
        { sender: "b", version: 1, sent: [[1, null]], kept: base },
      ],
    },
    { deleted: "old", base, traces: [{ sender: "a", version: 2, sent: [[4, null]] }] },
    { meta: { rootPageIds: ["table"], trash: [] }, base: { rootPageIds: [], trash: [] } },
  ];
  await openDrafts(teamId, await given).write(edits);
  const stored = JSON.stringify(await readStoredValue(`team_${teamId}-drafts`));
  expect(stored.length).toBeLessThan(JSON.stringify([base, base]).length * 1.6);
  expect(await openDrafts(teamId, await given).read()).toEqual(edits);
});

test("a tab that saved last does not read the file again", async () => {
  const tab = openDrafts(teamId, null);
  await tab.write([draft("one")]);
  const read = vi.spyOn(deviceStorage(), "read");
  await tab.write([draft("two")]);
  expect(read).not.toHaveBeenCalled();
  read.mockRestore();
  expect(ids(await openDrafts(teamId, null).read())).toEqual(["two"]);
});

test("edits of a private workspace are sealed, and wait for the right key", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  await openDrafts(teamId, await key(1)).write([draft("secret")]);
  expect(JSON.stringify(await readStoredValue(`team_${teamId}-drafts`))).not.toContain("secret");
  for (const wrong of [null, await key(2)]) {
    const locked = openDrafts(teamId, wrong);
    expect(await locked.read()).toEqual([]);
    await locked.write([]);
  }
  expect(ids(await openDrafts(teamId, await key(1)).read())).toEqual(["secret"]);
});

test("edits that cannot be read now are not written over, and come back beside the new ones", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  await openDrafts(teamId, null).write([draft("old")]);
  const storage = deviceStorage();
  const { read } = storage;
  const broken = vi.spyOn(storage, "read").mockImplementation((key) => {
    return key.endsWith("-drafts") ? Promise.reject(new Error("The browser refuses")) : read(key);
  });
  const tab = openDrafts(teamId, null);
  expect(await tab.read()).toEqual([]);
  await tab.write([draft("new")]);
  broken.mockRestore();

  const next = openDrafts(teamId, null);
  expect(ids(await next.read())).toEqual(["old", "new"]);
  await next.write([]);
  expect(await openDrafts(teamId, null).read()).toEqual([]);
});

test("edits wait for whoever made them, while somebody else uses the browser", async () => {
  const ann = openDrafts(teamId, null, "ann");
  await ann.write([draft("early")]);
  await ann.write([draft("early"), draft("last")], true);
  const ben = openDrafts(teamId, null, "ben");
  expect(await ben.read()).toEqual([]);
  await ben.write([draft("other")]);
  await ben.write([]);
  expect(ids(await openDrafts(teamId, null, "ann").read())).toEqual(["early", "last"]);
});

test("edits of a tab that is still open are left to it", async () => {
  startBrowser(1);
  const open = openDrafts(teamId, null);
  await open.write([draft("one")]);
  const other = openDrafts(teamId, null);
  expect(await other.read()).toEqual([]);
  await other.write([draft("two")]);
  open.close();
  other.close();
  await null;
  expect(ids(await openDrafts(teamId, null).read()).sort()).toEqual(["one", "two"]);
});
