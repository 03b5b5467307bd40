/*
 * Plays random steps on two `Tab`s with the same owner name and on a phone, all connected to one
 * `SyncWorld`. A `Tab` holds the workspace in memory and wraps a `DeviceHome`, which reads it
 * through `current` and changes it through `applyRemote`. `SharedLines` makes the text edits,
 * while the family of pages goes in and out of the trash beside them. After the last step both
 * tabs must come to show what the phone shows, and `SharedLines` checks the lines once more by
 * itself.
 */
import "fake-indexeddb/auto";
import fc from "fast-check";
import type { IDBPDatabase } from "idb";
import { afterEach, expect, test, vi } from "vitest";
import { importNotesKey } from "../../api/sealing.ts";
import { emptyTrash, moveToTrash, restoreFromTrash } from "../../model/operations/trash.ts";
import type { Workspace } from "../../model/records.ts";
import { page, paragraph } from "../../model/workspaceFixture.ts";
import { createBrowserStorage } from "../../store/device/browserStorage.ts";
import { kvTransaction, openKeyValueDb } from "../../store/device/keyValueDatabase.ts";
import { joinChanges } from "../../store/device/patchedRecords.ts";
import { type MergeStored, StoredWorkspace } from "../../store/device/storedWorkspace.ts";
import type { WorkspaceSource } from "../../store/syncContract.ts";
import { DeviceHome } from "../../store/workspace/deviceHome.ts";
import { startBrowser } from "./browserFixture.ts";
import { cloudSync } from "./cloudSync.ts";
import { SharedLines } from "./linesFixture.ts";
import { TeamSyncEngine } from "./syncEngine.ts";
import { connect, quickTiming, SyncWorld, TestDevice, type TestLine } from "./syncFixture.ts";

/*
 * Somebody has their notes open in two tabs of one browser, which keep them on the device and in step with
 * the cloud copy, and writes on a phone as well.
 */

vi.mock(import("../../store/device/storedValues.ts"), async (original) => ({
  ...(await original()),
  // Each tab has a storage of its own, which knows what that tab left behind.
  openStoredWorkspace: (owner: string, merge: MergeStored) =>
    new StoredWorkspace(owner, createBrowserStorage(), merge),
}));

const sync = {
  ...cloudSync,
  createEngine: (options: ConstructorParameters<typeof TeamSyncEngine>[0]) =>
    new TeamSyncEngine(options, quickTiming),
};

class Tab implements TestLine {
  isOnline = true;
  canWrite = true;
  lostAnswers: TestLine["lostAnswers"] = [];
  workspace: Workspace | null = null;
  state = "";
  /**
   * Once false, `update` does nothing and `current` answers null, so a late callback cannot change
   * a tab that has ended.
   */
  #isOpen = true;
  readonly #home: DeviceHome;

  constructor(world: SyncWorld, owner: string, key: CryptoKey) {
    const team = { id: "team_test", encrypted: true, canWrite: true };
    const api = connect(world, this, () => this.#isOpen);
    const cloud = { team, api, key, onTeamChanged() {}, onRemoved() {} };
    // Only these three fields exist at run time. The cast through `unknown` silences the compiler,
    // so it will not tell when `DeviceHome` comes to need another.
    const source = { kind: "local", owner, cloud } as unknown as Extract<WorkspaceSource, { kind: "local" }>;
    this.#home = new DeviceHome(
      source,
      () => null,
      { fetch: async () => sync },
      {
        current: () => (this.#isOpen ? this.workspace : null),
        applyRemote: (change) => this.update(change),
        report: ({ syncState }) => {
          // A report without a `syncState` leaves the last known one standing.
          this.state = syncState ?? this.state;
        },
      },
    );
  }

  async open(): Promise<this> {
    this.workspace = await this.#home.load();
    this.#home.start(this.workspace);
    return this;
  }

  /**
   * Takes the test's edits and, through `applyRemote`, those of others. A change that hands back
   * the same object counts as none, and `changed` is not called for it.
   */
  update(change: (workspace: Workspace) => Workspace): void {
    if (!this.workspace || !this.#isOpen) return;
    const next = change(this.workspace);
    if (next === this.workspace) return;
    this.workspace = next;
    this.#home.changed(next);
  }

  /** The page ends: it is told, and nothing of it runs on. */
  async end(): Promise<void> {
    // `leave` runs while the tab still counts as open, so it can read `current`. What it begins
    // gets two microtask turns; anything slower meets a closed tab.
    this.#home.leave();
    await null;
    await null;
    this.#isOpen = false;
    this.#home.close();
  }
}

/**
 * A run empties this list itself when it succeeds. What is left for the hook comes from a run that
 * threw midway.
 */
let closing: (() => unknown)[] = [];
afterEach(() => {
  for (const close of closing) close();
  closing = [];
  vi.unstubAllGlobals();
});

/**
 * Repeated words weigh the draw: "write" is 4 of the 13 choices, and a third of the pauses are 0.
 * Devices 0 and 1 are the tabs, 2 is the phone.
 */
const step = fc.record({
  device: fc.nat(2),
  what: fc.constantFrom(
    ...(["write", "write", "write", "write", "delete", "reload", "before", "after", "cut", "join"] as const),
    ...(["throw away", "restore", "empty"] as const),
  ),
  line: fc.nat(2),
  at: fc.nat(30),
  pause: fc.constantFrom(0, 0, 1, 5, 12, 30),
});
/**
 * Gives each run an owner name of its own, `ann0`, then `ann1`, so that it does not load what an
 * earlier run stored.
 */
let browsers = 0;

/** What happens to a page and its sub-page beside the one that everybody writes in. */
const family = {
  family: page("family", [paragraph("family1", "words")]),
  child: page("child", [], { parentId: "family" }),
};
/**
 * The keys must be the very words that `step` draws, since the test looks a move up by its word.
 */
const moves = {
  "throw away": (workspace: Workspace) => moveToTrash(workspace, "family"),
  restore: (workspace: Workspace) => restoreFromTrash(workspace, "family"),
  empty: emptyTrash,
};
/**
 * Gathers the live pages, everything in the trash with its descendants, and the root order, so
 * that a page lost, doubled or both live and trashed shows up in one comparison.
 */
const familyIn = ({ pages, trash, rootPageIds }: Workspace) => ({
  live: [pages.family, pages.child],
  trash: trash.flatMap(({ page, descendants }) => [page, ...descendants]),
  rootPageIds,
});

/** As a thread does when much has changed. */
async function joinStored(owner: string): Promise<void> {
  const db = (await openKeyValueDb()) as IDBPDatabase;
  // Each of the two records is joined in a transaction of its own, so a tab may write between
  // them.
  for (const key of [owner, `${owner}-cloud`]) {
    await kvTransaction(db, "readwrite", (store) => joinChanges(store, key));
  }
}

test("what two tabs and a phone write into the same lines stands there once", {
  timeout: 600_000,
}, async () => {
  const key = await importNotesKey(new Uint8Array(32).fill(5));
  await fc.assert(
    fc.asyncProperty(fc.array(step, { minLength: 10, maxLength: 50 }), async (steps) => {
      // Taken before `startBrowser`, so the pauses below use the timer that stood here before it
      // ran.
      const { setTimeout: wait } = globalThis;
      startBrowser(50);
      const world = new SyncWorld({ encrypted: true });
      const lines = new SharedLines();
      const phone = await new TestDevice(world, { key }).open();
      // Of short notes all would be stored anew each time.
      const long = page("long", [paragraph("text", "Many years ".repeat(500))]);
      phone.update((workspace) => ({
        ...workspace,
        pages: { page: lines.page, long, ...family },
        rootPageIds: ["page", "family"],
      }));
      // The tabs start with nothing of their own, so the phone's pages must be on the server
      // before the first one opens.
      await vi.waitFor(() => expect(phone.state).toBe("synced"));
      const owner = `ann${browsers++}`;
      const tabs = [await new Tab(world, owner, key).open()];
      await vi.waitFor(() => expect(tabs[0]?.workspace?.pages.page).toBeDefined());
      // A page in memory is not yet proof of one in storage. The pause gives the first tab time
      // before the second loads under the same owner.
      await new Promise((resolve) => wait(resolve, 30));
      tabs.push(await new Tab(world, owner, key).open());
      await vi.waitFor(() => expect(tabs[1]?.workspace?.pages.page).toBeDefined());
      // The tabs are looked up by index when closing, because a reload puts a new `Tab` in the old
      // one's place.
      closing = [() => phone.engine.dispose(), ...tabs.map((_, index) => () => tabs[index]?.end())];

      for (const edit of steps) {
        const { device, what, pause } = edit;
        const acting = tabs[device] ?? phone;
        if (what === "write" || what === "delete")
          acting.update((workspace: Workspace) => lines.edit(workspace, what, edit));
        else if (what in moves) acting.update(moves[what as keyof typeof moves]);
        else if (what === "cut") world.cutStreams();
        else if (what === "join") await joinStored(owner);
        else if (what !== "reload") acting.lostAnswers.push(what as "before");
        else if (acting === phone) await phone.restart();
        else {
          // The old page has to end before its successor loads, as in a real reload.
          await tabs[device]?.end();
          tabs[device] = await new Tab(world, owner, key).open();
        }
        if (pause > 0) await new Promise((resolve) => wait(resolve, pause));
      }
      // Losses not used up are dropped, so that the devices can settle. The last cut makes them
      // recover from a broken stream once more.
      for (const device of [phone, ...tabs]) device.lostAnswers = [];
      world.cutStreams();
      await vi.waitFor(
        () => {
          for (const tab of tabs) {
            expect(tab.workspace?.pages.page?.blocks).toEqual(phone.workspace.pages.page?.blocks);
            expect(familyIn(tab.workspace as Workspace)).toEqual(familyIn(phone.workspace));
            // Equal devices could still have lost or doubled the same line, so each tab is also
            // held against what `lines` knows.
            lines.expectIn(tab.workspace as Workspace);
          }
        },
        { timeout: 4000, interval: 10 },
      );
      for (const close of closing) await close();
      closing = [];
      vi.unstubAllGlobals();
    }),
    { numRuns: Number(process.env.SYNC_RUNS ?? 20), endOnFailure: Boolean(process.env.SYNC_FAST) },
  );
});
