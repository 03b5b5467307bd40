/*
 * Runs StoredWorkspace on a browser's own IndexedDB, localStorage and BroadcastChannel, with
 * several tabs played inside one page. openTab joins a StoredWorkspace and a channel with the
 * workspace that the tab shows. A test changes that workspace in memory, saves it and then looks
 * at the other tabs, at the raw records or at a tab opened afresh, which knows only what the
 * device holds. Failures come from mocked browser methods: a full store, a dropped transaction, a
 * database that does not open. Each test has an owner of its own, and afterEach closes its tabs,
 * mocks and connection.
 */
import fc from "fast-check";
import type { IDBPDatabase } from "idb";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { rebaseWorkspace } from "../../model/merge/rebase.ts";
import type { Block, Page, Workspace } from "../../model/records.ts";
import { createBrowserStorage } from "./browserStorage.ts";
import { unreadableNotes } from "./deviceStorage.ts";
import { closeKeyValueDb, kvTransaction, openKeyValueDb } from "./keyValueDatabase.ts";
import { joinChanges } from "./patchedRecords.ts";
import { deleteStoredWorkspace, type MergeStored, StoredWorkspace } from "./storedWorkspace.ts";

/**
 * Takes the place of null wherever nothing is stored: a tab shows it after an empty load, and a
 * merge without a base starts from it. The name alone has 1000 characters, so a patch for one page
 * is short beside the whole.
 */
const blank: Workspace = {
  version: 3,
  // Of shorter notes all would be stored anew each time.
  name: "Notes of many years ".repeat(50),
  pages: {},
  rootPageIds: [],
  trash: [],
  favorites: [],
  recents: [],
  settings: {},
};

/**
 * Answers a new workspace and leaves the old one as it was. StoredWorkspace.isStored compares
 * objects, so a page added in place would count as saved already.
 */
function withPage(workspace: Workspace, id: string): Workspace {
  const page = { id, parentId: null, title: id, icon: "", blocks: [], createdAt: 1, updatedAt: 1 };
  return {
    ...workspace,
    pages: { ...workspace.pages, [id]: page },
    rootPageIds: [...workspace.rootPageIds, id],
  };
}

const line = (id: string, content: string): Block => ({ id, type: "paragraph", content });
const wordsOf = (block: Block | undefined) =>
  (block && "content" in block ? (block.content ?? "") : "").split(" ");

/**
 * Every page is there, in the sidebar too; so is every line of the first one, and in the first line of
 * that every word, once.
 */
function expectAll({ pages, rootPageIds }: Workspace, written: string[]) {
  const all = written.toSorted();
  expect(Object.keys(pages).sort()).toEqual(all);
  expect(rootPageIds.toSorted()).toEqual(all);
  const [first, ...lines] = pages.start?.blocks ?? [];
  // The first line has the id "words", so "start" is counted in its place. After "start" and
  // "page0x" the lines are "words" and "page0x", and the first line holds both words.
  expect(["start", ...lines.map((block) => block.id)].sort()).toEqual(all);
  expect(wordsOf(first).sort()).toEqual(all);
}

/** Adds a line to the page that every tab knows, and a word somewhere in its first line. */
function withLine(workspace: Workspace, id: string): Workspace {
  const { start } = workspace.pages;
  if (!start) return workspace;
  const [first, ...lines] = start.blocks;
  const words = wordsOf(first);
  // The number in the id picks the place, so that the tabs change the line at its start, middle
  // and end. With the one word "start", "page7x" goes to 7 % 2 = 1, behind it; among three words
  // it goes to 7 % 4 = 3. An id without digits goes first.
  words.splice(Number(id.match(/\d+/)?.[0] ?? 0) % (words.length + 1), 0, id);
  const blocks = [line("words", words.join(" ")), ...lines, line(id, id)];
  return { ...workspace, pages: { ...workspace.pages, start: { ...start, blocks } } };
}

/** A tab with its own channel, as small as a workspace store can be. */
function openTab(owner: string) {
  const channel = new BroadcastChannel("norvi-saves");
  // Follows the contract of MergeStored: a tab without changes of its own takes the very object
  // that came in, which then counts as stored. Otherwise its changes since the base are put on top
  // of the incoming state.
  const merge: MergeStored = (incoming, base) => {
    const isUntouched = tab.current === base;
    tab.current = isUntouched ? incoming : rebaseWorkspace(tab.current, base ?? blank, incoming);
    return tab.current;
  };
  const stored = new StoredWorkspace(owner, createBrowserStorage(channel), merge);
  const tab = {
    current: blank,
    stored,
    async load() {
      tab.current = (await stored.load()) ?? blank;
      return tab;
    },
    add(id: string) {
      tab.current = withLine(withPage(tab.current, id), id);
    },
    save: (): Promise<void> => stored.save(tab.current),
    // May run twice, once in a test and again through `closing`. Posting to a closed channel
    // throws, hence the empty postMessage for saves that finish later.
    end() {
      stored.close();
      channel.close();
      // Saves that are still under way have nobody to tell.
      channel.postMessage = () => {};
    },
  };
  closing.push(tab.end);
  return tab;
}

let closing: (() => void)[] = [];
let owner = "";
let owners = 0;

beforeEach(async () => {
  // With a new owner, a late save or message from an earlier test does not concern this one.
  owner = `ann${owners++}`;
  localStorage.clear();
  const db = await openKeyValueDb();
  await db?.clear("kv");
});
afterEach(() => {
  for (const close of closing) close();
  closing = [];
  vi.restoreAllMocks();
  closeKeyValueDb();
});

/** No page can store anything there until it has room again. */
const makeFull = {
  database: () => vi.spyOn(IDBObjectStore.prototype, "put"),
  localStorage: () => vi.spyOn(Storage.prototype, "setItem"),
};

function fill(place: keyof typeof makeFull) {
  vi.spyOn(console, "error").mockImplementation(() => {});
  makeFull[place]().mockImplementation(() => {
    throw new DOMException("", "QuotaExceededError");
  });
}

/** Ends a page while it saves: the browser drops the transaction. */
function endPage({ stored, current, end }: ReturnType<typeof openTab>) {
  // Only commits made before saveNow first gives up control are turned into aborts. The mock is
  // gone before anything awaited goes on, so other transactions that commit later are not hit.
  const commit = vi.spyOn(IDBTransaction.prototype, "commit").mockImplementation(function (
    this: IDBTransaction,
  ) {
    this.abort();
  });
  stored.saveNow(current).catch(() => {});
  commit.mockRestore();
  end();
}

/** What the thread does that joins the notes with what changed. */
async function joinNow(owner: string) {
  const db = (await openKeyValueDb()) as IDBPDatabase;
  await kvTransaction(db, "readwrite", (store) => joinChanges(store, owner));
}

const quickly = { interval: 3 };
const pageIds = (workspace: Workspace) => Object.keys(workspace.pages).sort();

test("whatever two tabs write and save in turns or at once, both end with all of it", {
  timeout: 60_000,
}, async () => {
  // Of the twelve choices three are "write" and two are "save", so these come up more often than
  // the steps that are listed once.
  const steps = fc.array(
    fc.record({
      tab: fc.constantFrom(0, 1),
      step: fc.constantFrom(
        ...(["write", "write", "write", "save", "save", "leave", "end", "wait"] as const),
        ...(["join", "fill database", "fill localStorage", "make room"] as const),
      ),
    }),
    { minLength: 2, maxLength: 24 },
  );
  let runs = 0;
  await fc.assert(
    fc.asyncProperty(steps, async (sequence) => {
      // beforeEach runs once for the test, not for each sequence, so every run needs a name of its
      // own to start with nothing stored.
      const run = `${owner}-${runs++}`;
      const first = openTab(run);
      const { pages, ...rest } = withPage(blank, "start");
      const start = { ...(pages.start as Page), blocks: [line("words", "start")] };
      await first.stored.save({ ...rest, pages: { start } });
      const tabs = [await first.load(), await openTab(run).load()];
      const written = ["start"];
      const saves: Promise<void>[] = [];
      let full: keyof typeof makeFull | undefined;
      for (const [index, { tab, step }] of sequence.entries()) {
        const acting = tabs[tab] as (typeof tabs)[number];
        if (step === "write") {
          written.push(`page${index}x`);
          acting.add(`page${index}x`);
        }
        // Without room they fail; what counts is what is there in the end.
        if (step === "save") saves.push(acting.save().catch(() => {}));
        if (step === "leave") saves.push(acting.stored.saveNow(acting.current).catch(() => {}));
        // The words of the ended page are in `written` already, and the tab that replaces it
        // starts from the device alone. So they must be found there although the last transaction
        // was dropped.
        if (step === "end") {
          // Without room in local storage everything hangs on the last transaction.
          if (full === "localStorage") await acting.stored.saveNow(acting.current);
          endPage(acting);
          tabs[tab] = await openTab(run).load();
        }
        if (step === "join") saves.push(joinNow(run).catch(() => {}));
        if (step === "make room" || step.startsWith("fill")) {
          // Restoring first leaves at most one place full: "fill localStorage" after "fill
          // database" gives the database its room back.
          vi.restoreAllMocks();
          full = (["database", "localStorage"] as const).find((place) => step.endsWith(place));
          if (full) fill(full);
        }
        if (step === "wait") await new Promise((resolve) => setTimeout(resolve, 5));
      }
      await Promise.all(saves);
      vi.restoreAllMocks();
      // One round may not be enough: the first tab can save before the second one has stored its
      // part, and learns of that only by a message or at its next save. So both save again until
      // each shows everything.
      await vi.waitFor(async () => {
        for (const tab of tabs) await tab.save();
        for (const tab of tabs) expectAll(tab.current, written);
      }, quickly);
      // The tabs could agree in memory alone; a fresh one shows that the device holds it all.
      expectAll((await openTab(run).load()).current, written);
      // afterEach would come only after all the runs, and until then the tabs of earlier ones
      // would go on listening.
      for (const close of closing) close();
      closing = [];
    }),
    { numRuns: 100 },
  );
});

test("of long notes only what changed is written; when that is much, a thread joins it with them", async () => {
  const [writer, reader] = [await openTab(owner).load(), openTab(owner)];
  writer.current = { ...writer.current, name: "years ".repeat(100_000) };
  await writer.save();
  await reader.load();
  const db = (await openKeyValueDb()) as IDBPDatabase;
  const whole = async () => (await db.get("kv", `norvi-workspace:${owner}`)) as Workspace;
  const changes = () => db.get("kv", `norvi-changes:${owner}`);
  writer.add("short");
  await writer.save();
  // The whole still has no pages, so the new page is in the patch alone.
  expect([pageIds(await whole()), (await changes()).patch.length < 1000]).toEqual([[], true]);

  writer.current = { ...writer.current, favorites: ["long ".repeat(50_000)] };
  await writer.save();
  // The save resolves before the join is done, so this waits until the record of changes is gone.
  // The favorites alone add 250,000 characters to the patch.
  await vi.waitFor(async () => expect(await changes()).toBeUndefined());
  expect(await whole()).toEqual(writer.current);
  // Both go on from there without reading it again.
  const reading = vi.spyOn(IDBObjectStore.prototype, "get");
  reader.add("theirs");
  await reader.save();
  await vi.waitFor(() => expect(pageIds(writer.current)).toEqual(["short", "theirs"]));
  // A get with the key of the whole would mean that a tab had lost the joined state from memory.
  // The short patch below shows that it was made for the new whole, favorites included.
  expect(reading.mock.calls).not.toContainEqual([`norvi-workspace:${owner}`]);
  expect((await changes()).patch.length).toBeLessThan(1000);
  expect((await openTab(owner).load()).current).toEqual(writer.current);
});

test("what is written now and then is not written whole because something else was written often", async () => {
  const storage = createBrowserStorage();
  const state = (cursor: number) => ({ cursor, pages: "many ".repeat(1000) });
  await storage.write(`${owner}-cloud`, state(0), ["state0"]);
  const tab = await openTab(owner).load();
  // PatchedRecords remembers four states for one key. These twelve saves would push "state0" out
  // if all keys shared that room.
  for (const id of Array.from({ length: 12 }, (_, index) => `page${index}x`)) {
    tab.add(id);
    await storage.write(owner, tab.current, [id, ...(await storage.readTrail(owner))]);
  }
  await storage.write(`${owner}-cloud`, state(1), ["state1", "state0"]);
  const db = (await openKeyValueDb()) as IDBPDatabase;
  // The whole is still the first state, so the second one was stored as a patch to it.
  expect(await db.get("kv", `norvi-workspace:${owner}-cloud`)).toEqual(state(0));
  expect((await storage.read(`${owner}-cloud`)).value).toEqual(state(1));
});

test("a tab takes over what another saved, with unchanged pages as the same objects, and writes nothing", async () => {
  const [writer, reader] = [await openTab(owner).load(), openTab(owner)];
  writer.add("kept");
  await writer.save();
  await reader.load();
  const { kept } = reader.current.pages;
  writer.add("new");
  await writer.save();
  await vi.waitFor(() => expect(pageIds(reader.current)).toEqual(["kept", "new"]));
  expect(reader.current.pages.kept).toBe(kept);
  // The reader had changed nothing, so its merge answered the incoming object itself, and that is
  // the latest known state. A copy with equal content would be saved once more.
  expect(reader.stored.isStored(reader.current)).toBe(true);
});

test("a deleted workspace is not written back by any tab that still shows it", async () => {
  const tabs = [await openTab(owner).load(), openTab(owner)] as const;
  tabs[0].add("page");
  await tabs[0].save();
  await tabs[1].load();
  await deleteStoredWorkspace(owner, createBrowserStorage());
  await vi.waitFor(async () => {
    for (const tab of tabs) {
      // Each try needs a new workspace object, because saveNow returns early, without an error,
      // for one that is stored already.
      tab.add("later");
      await expect(tab.stored.saveNow(tab.current)).rejects.toThrow("deleted");
    }
  });
  expect(await openTab(owner).stored.load()).toBeNull();
  // Loading again lifts the refusal. Nothing is stored, so the tab goes on from the blank
  // workspace, and neither "page" nor "later" comes back.
  await tabs[1].load();
  tabs[1].add("again");
  await tabs[1].save();
  expect(pageIds((await openTab(owner).load()).current)).toEqual(["again"]);
});

function breakDatabase() {
  // Closed first, because a connection that is still open would never get to the mocked open.
  closeKeyValueDb();
  vi.spyOn(console, "error").mockImplementation(() => {});
  vi.spyOn(indexedDB, "open").mockImplementation(() => {
    throw new DOMException("", "UnknownError");
  });
}

test("a database that cannot be opened does not look like an empty one", async () => {
  const tab = await openTab(owner).load();
  tab.add("page");
  await tab.save();
  breakDatabase();
  // An answer of null would mean that nothing was stored, and the tab would show blank notes in
  // place of the real ones.
  await expect(openTab(owner).stored.load()).rejects.toThrow(unreadableNotes);
});

test("notes written without the database are the newer ones, and move into it", async () => {
  breakDatabase();
  // This load has to succeed without the database, unlike the one in the test above, where notes
  // had been saved in it before.
  const tab = await openTab(owner).load();
  tab.add("written meanwhile");
  await tab.save();
  vi.restoreAllMocks();
  closeKeyValueDb();
  // Now both places hold a value for the same key, and the one in the database has no pages.
  // Loading must prefer the local entry, move it and remove it; the second load then finds it in
  // the database.
  await (await openKeyValueDb())?.put("kv", blank, `norvi-workspace:${owner}`);

  expect(pageIds((await openTab(owner).load()).current)).toEqual(["written meanwhile"]);
  expect(localStorage.getItem(`norvi-workspace:${owner}`)).toBeNull();
  expect(pageIds((await openTab(owner).load()).current)).toEqual(["written meanwhile"]);
});

test("the first owner takes over the notes of the oldest versions, and a failed move keeps them", async () => {
  localStorage.setItem("norvi-workspace", JSON.stringify(withPage(blank, "old")));
  const refuse = vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(() => {
    throw new DOMException("", "QuotaExceededError");
  });
  await expect(openTab(owner).stored.load()).rejects.toThrow(unreadableNotes);
  expect(localStorage.getItem("norvi-workspace")).toContain("old");
  refuse.mockRestore();

  // The failed move had noted its owner before it wrote, so anybody else gets null, while the same
  // owner can try again.
  expect(await openTab("someone-else").stored.load()).toBeNull();
  expect(pageIds((await openTab(owner).load()).current)).toEqual(["old"]);
  expect(localStorage.getItem("norvi-workspace")).toBeNull();
  expect(pageIds((await openTab(owner).load()).current)).toEqual(["old"]);
});
