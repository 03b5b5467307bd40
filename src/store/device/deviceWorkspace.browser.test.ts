/*
 * Drives real workspace stores against the browser's database, local storage and broadcast
 * channels, then reads the stored values back to see what reached the device. The tests share
 * `owner`, which is renewed before each of them and names the stored values, and `stores`, which
 * gathers whatever `open` creates for closing afterwards. Edits go through `store.update`; they
 * are stored by the store's own timing, by `saveNow`, or by a dispatched `beforeunload`. The cloud
 * is played by `cloudWith`, whose engine records the workspaces handed to it.
 */
import type { IDBPDatabase } from "idb";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ApiClient } from "../../api/apiClient.ts";
import { spokenForm } from "../../api/contract/spokenForm.ts";
import { withPage } from "../../model/pageMap.ts";
import type { Workspace } from "../../model/records.ts";
import { page, paragraph } from "../../model/workspaceFixture.ts";
import { merging } from "../merging.ts";
import { starter } from "../starter.ts";
import type { CloudSync, SavedSyncState, SyncEngine, SyncHost } from "../syncContract.ts";
import { WorkspaceStore } from "../workspace/workspaceStore.ts";
import { createBrowserStorage } from "./browserStorage.ts";
import { closeKeyValueDb, openKeyValueDb } from "./keyValueDatabase.ts";
import { readStoredValue, writeStoredValue } from "./storedValues.ts";
import { StoredWorkspace } from "./storedWorkspace.ts";
import { isStarterWorkspace } from "./workspaceForms.ts";

// Joining two saves takes the merging code synchronously, so it has to be loaded before any test
// gets that far.
await Promise.all([merging.fetch(), starter.fetch()]);

let owner = "";
let count = 0;
let stores: WorkspaceStore[] = [];
/**
 * Has no functions at all, so a store that tried to sync with it would fail.
 */
const noCloud = {} as CloudSync;

beforeEach(() => {
  localStorage.clear();
  // Only local storage is cleared, not the database. The counter keeps owners apart even when two
  // tests start in the same millisecond.
  owner = `usr_${Date.now()}_${count++}`;
});
afterEach(() => {
  // Stores close before the database does, since any later use would open the connection again.
  for (const store of stores) store.close();
  stores = [];
  closeKeyValueDb();
});

async function open(sync = noCloud, cloud?: object): Promise<WorkspaceStore> {
  const source = { kind: "local" as const, owner, ...(cloud && { cloud: cloud as never }) };
  const store = new WorkspaceStore(source, null, { fetch: async () => sync });
  stores.push(store);
  store.open();
  // Loading also ends when it fails, so callers can look at `loadError` as well as at the pages.
  await vi.waitFor(() => expect(store.status.loading).toBe(false));
  return store;
}

/**
 * Gives an updater for `store.update`. The page goes into `pages` and `rootPageIds` of a copy; the
 * workspace passed in stays as it was.
 */
const add = (id: string) => (workspace: Workspace) => {
  const next = withPage(workspace, page(id, [paragraph(id)]));
  return { ...next, rootPageIds: [...next.rootPageIds, id] };
};
const ids = (store: WorkspaceStore) => Object.keys(store.workspace?.pages ?? {});
const stored = async () => (await readStoredValue(owner)) as Workspace | null;

test("new notes begin with the starter; a page written in them is stored shortly after", async () => {
  const store = await open();
  expect([ids(store).includes("page_home"), isStarterWorkspace(owner)]).toEqual([true, true]);
  store.update(add("mine"));
  expect(isStarterWorkspace(owner)).toBe(false);
  // Nothing asks for a save here: the store has to begin one by itself within a second and a half.
  await vi.waitFor(async () => expect((await stored())?.pages.mine).toBeDefined(), 1500);
  expect(store.status.saveState).toBe("saved");
});

test("whoever writes without a pause is saved meanwhile", async () => {
  const store = await open();
  store.update(add("first"));
  let letters = 0;
  // An update every 50 ms leaves no pause, so a save that waited for one would not come while this
  // runs.
  const typing = setInterval(() => store.update(add(`letter${letters++}`)), 50);
  await vi.waitFor(async () => expect((await stored())?.pages.first).toBeDefined(), 10_000);
  clearInterval(typing);
  // Eleven letters take about 550 ms, which shows that the typing was really going on before the
  // save arrived.
  expect(letters).toBeGreaterThan(10);
}, 15_000);

test("notes from before there was a trash are stored on", async () => {
  const { trash: _, ...old } = (await starter.fetch()).createStarterWorkspace();
  await writeStoredValue(owner, old);
  const store = await open();
  store.update(add("mine"));
  expect(await store.saveNow()).toBe("saved");
  store.update(add("last"));
  window.dispatchEvent(new Event("beforeunload"));
  // Read without any waiting: "last" came after `saveNow`, so it must be found through what the
  // leaving page kept.
  expect(Object.keys((await stored())?.pages ?? {})).toEqual(expect.arrayContaining(["mine", "last"]));
});

test("what was written just before the page ends is there at the next start", async () => {
  const store = await open();
  store.update(add("last"));
  window.dispatchEvent(new Event("beforeunload"));
  // The first store is dropped from the list without being closed, so that closing cannot save
  // "last" in place of `beforeunload`. It is closed by hand at the end.
  stores = [];
  closeKeyValueDb();
  expect(ids(await open())).toContain("last");
  store.close();
});

test("what another tab saves appears here, beside what is written here", async () => {
  const store = await open();
  expect(await store.saveNow()).toBe("saved");
  // A channel does not hear its own messages, so the second tab needs one of its own to reach the
  // store.
  const channel = new BroadcastChannel("norvi-saves");
  const tab = new StoredWorkspace(owner, createBrowserStorage(channel), (incoming) => incoming);
  // Loaded before "mine" is written, so the tab's save lacks that page and the store has to join
  // the two.
  const theirs = add("theirs")((await tab.load()) as Workspace);

  store.update(add("mine"));
  await tab.save({ ...theirs, favorites: ["theirs"] });
  await vi.waitFor(() => expect(ids(store)).toEqual(expect.arrayContaining(["mine", "theirs"])));
  expect(store.workspace?.favorites).toEqual(["theirs"]);
  // The joined pages must also be written back, not just shown.
  await vi.waitFor(async () => expect((await stored())?.pages).toEqual(store.workspace?.pages));

  // Undo takes back what was written here and leaves the other tab's page alone.
  store.undo();
  expect([ids(store).includes("mine"), ids(store).includes("theirs")]).toEqual([false, true]);
  tab.close();
  channel.close();
});

/**
 * Gives the page "spoilt" a block with the given data, which decides whether the database can
 * store the page.
 */
const spoil = (data: unknown) => (workspace: Workspace) => {
  const block = { id: "x", type: "addon", addon: "x", kind: "x", schemaVersion: 1, data } as const;
  return withPage(workspace, { ...page("spoilt", [block]), title: "Spoilt" });
};

test("a page that cannot be stored keeps no other from it, and is named until it is mended", async () => {
  const store = await open();
  // A sound version is stored first, so that there is an earlier state of this page for the device
  // to hold on to.
  store.update(spoil("fine"));
  expect(await store.saveNow()).toBe("saved");
  // A function cannot be cloned into the database, so this page fails while "mine" beside it can
  // be stored.
  store.update(spoil({ draw() {} }));
  store.update(add("mine"));
  expect(await store.saveNow()).toBe("failed");
  expect(store.status).toMatchObject({ saveState: "error", unsavedPage: "Spoilt" });
  store.update(add("last"));
  window.dispatchEvent(new Event("beforeunload"));
  await vi.waitFor(async () => {
    const { mine, last, spoilt } = (await stored())?.pages ?? {};
    expect([mine?.id, last?.id, spoilt?.blocks[0]]).toMatchObject(["mine", "last", { data: "fine" }]);
  });
  store.update(spoil("mended"));
  expect(await store.saveNow()).toBe("saved");
  expect(store.status).toMatchObject({ saveState: "saved", unsavedPage: undefined });
});

test("whatever fails in a save is told, and the next one tries again", async () => {
  const store = await open();
  expect(await store.saveNow()).toBe("saved");
  let isSound = false;
  // Cloning runs the getter, so the save fails with an ordinary error of the page's own instead of
  // a refusal to clone.
  store.update(
    spoil({
      get drawing() {
        if (isSound) return "fine";
        throw new Error("Nobody can read this");
      },
    }),
  );
  await vi.waitFor(() => expect(store.status.saveState).toBe("error"));
  isSound = true;
  // No update or `saveNow` follows the mending, so only a retry by the store itself can bring the
  // page here.
  await vi.waitFor(async () => expect((await stored())?.pages.spoilt).toBeDefined(), 10_000);
  expect(store.status.saveState).toBe("saved");
}, 15_000);

test("a tab that meets a newer Ruvel's notes says so, writes nothing over them, and leaves what was typed", async () => {
  const store = await open();
  expect(await store.saveNow()).toBe("saved");
  const db = (await openKeyValueDb()) as IDBPDatabase;
  // Reads the record straight from the database, so that any write over it would show.
  const storedPages = async () => ((await db.get("kv", `norvi-workspace:${owner}`)) as Workspace).pages;
  const before = await storedPages();
  // One above the form that this code speaks, as a newer version would leave it. The message after
  // it makes the open store look at the device again.
  await db.put("kv", spokenForm + 1, "norvi-form");
  new BroadcastChannel("norvi-saves").postMessage(owner);
  await vi.waitFor(() => expect(store.status.saveProblem).toBe("outdated"));

  store.update(add("typed"));
  expect(await store.saveNow()).toBe("failed");
  window.dispatchEvent(new Event("beforeunload"));
  store.close();
  const late = await open();
  expect(late.status).toMatchObject({
    loadError: "Ruvel was updated. Reload to go on.",
    saveProblem: "outdated",
  });
  expect(await storedPages()).toEqual(before);

  // As if this were the newer one.
  await db.put("kv", spokenForm, "norvi-form");
  // `saveNow` refused "typed", so it can only come from what the page left on leaving, joined once
  // the form can be read again.
  expect(ids(await open())).toEqual([...Object.keys(before), "typed"]);
});

test("notes that cannot be read are left alone and say so", async () => {
  // JSON that breaks off, under the key of this owner's notes.
  localStorage.setItem(`norvi-workspace:${owner}`, "{broken");
  const store = await open();
  expect(store.status.loadError).toBe(
    "Your notes in this browser could not be read. They have not been changed.",
  );
  store.close();
  // Checked after closing, because a last save at that point would replace the text too.
  expect(localStorage.getItem(`norvi-workspace:${owner}`)).toBe("{broken");
});

/** The cloud copy as one page, and whatever the store hands to it. */
function cloudWith(pages: string[], state: SavedSyncState | null = null) {
  // Filled by both `start` and `schedulePush`, so its last item is the newest workspace that the
  // engine was given.
  const pushed: Workspace[] = [];
  const engine = {
    load: async () => ({
      pages: Object.fromEntries(pages.map((id) => [id, page(id)])),
      rootPageIds: pages,
      trash: [],
      empty: pages.length === 0,
    }),
    resume: () => state !== null,
    start: (workspace: Workspace) => pushed.push(workspace),
    schedulePush: (workspace: Workspace) => pushed.push(workspace),
    setWritable() {},
    hasPending: () => false,
    flush: async () => {},
    dispose() {},
  } as unknown as SyncEngine;
  const sync = {
    createEngine: ({ host }: { host: SyncHost }) => {
      // Reported in a microtask, so that the caller already holds the engine when the state
      // arrives.
      queueMicrotask(() => host.onState("synced"));
      return engine;
    },
    openCloudState: async (of: string) => ({
      read: async () => state,
      // Preparing writes nothing; the record appears once the returned function runs. That lets a
      // test see whether a save got that far.
      prepare: () => () => writeStoredValue(`${of}-cloud`, { teamId: "team_c" }),
      keepNow() {},
    }),
  } as unknown as CloudSync;
  const source = (encrypted = true, key: unknown = {}, name = "My cloud") => ({
    team: { id: "team_c", name, encrypted, canWrite: true },
    api: {} as ApiClient,
    key,
    onTeamChanged() {},
    onRemoved() {},
  });
  return { sync, pushed, source };
}

test("the untouched starter gives way to the cloud copy, and own pages join it after a backup", async () => {
  const cloud = cloudWith(["cloudy"]);
  const fresh = await open(cloud.sync, cloud.source());
  await vi.waitFor(() => expect(ids(fresh)).toEqual(["cloudy"]));
  fresh.close();

  // A new owner, so that the second half starts without the notes and cloud record of the first.
  owner = `${owner}b`;
  const store = await open();
  store.update(add("mine"));
  expect(await store.saveNow()).toBe("saved");
  store.close();
  const linked = await open(cloud.sync, cloud.source());
  await vi.waitFor(() => expect(ids(linked)).toEqual(["cloudy", "mine"]));
  await vi.waitFor(async () => {
    const backup = (await readStoredValue(`${owner}-before-cloud`)) as Workspace;
    // The starter's page is missing from the joined notes but present in the backup, which
    // therefore holds the state before the joining.
    expect(Object.keys(backup.pages)).toContain("page_home");
    expect(await readStoredValue(`${owner}-cloud`)).toMatchObject({ teamId: "team_c" });
  });
  linked.update(add("later"));
  expect(Object.keys(cloud.pushed.at(-1)?.pages ?? {})).toContain("later");
});

// Only "Trips" replaces the name of the notes. The other two, one of them Arabic, leave the name
// they had.
test.each(["My cloud", "سحابتي", "Trips"])(
  "a cloud copy called %s names the notes once somebody chose that",
  async (name) => {
    const cloud = cloudWith(["cloudy"]);
    const store = await open();
    const own = store.workspace?.name;
    store.close();
    const linked = await open(cloud.sync, cloud.source(true, {}, name));
    expect(linked.workspace?.name).toBe(name === "Trips" ? name : own);
  },
);

test("what is known of the cloud copy is never newer than the pages beside it", async () => {
  const cloud = cloudWith(["cloudy"]);
  const store = await open(cloud.sync, cloud.source());
  const knowsCloud = async () => (await readStoredValue(`${owner}-cloud`)) !== null;
  await vi.waitFor(async () => expect(await knowsCloud()).toBe(true));
  // Removes the record, so that its return tells whether a later save wrote it.
  await writeStoredValue(`${owner}-cloud`, null);
  store.update(spoil({ draw() {} }));
  expect(await store.saveNow()).toBe("failed");
  // The pages failed to be stored, so the record must stay away: it would otherwise speak of a
  // state that the device lacks.
  expect(await knowsCloud()).toBe(false);
  store.update(spoil("mended"));
  expect(await store.saveNow()).toBe("saved");
  expect(await knowsCloud()).toBe(true);
});

// Each row breaks one condition and keeps the other: a key without encryption, then encryption
// without a key.
test.each([
  ["a copy that is not encrypted", false, {}],
  ["a device without the notes key", true, null],
])("nothing goes to %s", async (_, encrypted, key) => {
  // An empty cloud copy, so that any page found in `pushed` would have come from this device.
  const cloud = cloudWith([]);
  const store = await open(cloud.sync, cloud.source(encrypted, key));
  store.update(add("private"));
  await store.saveNow();
  expect([store.status.cloudActive, cloud.pushed]).toEqual([false, []]);
});
