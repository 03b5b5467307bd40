/*
 * Tests the workspace store against a cloud that lives in memory: updates, undo and redo, locks,
 * rights and loading. `open` puts a new store into the shared `store` and answers with the cloud,
 * whose `host` lets a test act as another member and whose `told` holds what the store sent.
 * Changes go in through `store.update` or `host.apply`; the tests then read the workspace, the
 * status and the answer of the call. `afterEach` closes the store.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ApiClient } from "../../api/apiClient.ts";
import type { TeamRecord } from "../../api/contract/records.ts";
import { blocksToPlainText } from "../../model/blocks/plainText.ts";
import { applyDrafts, type SyncDraft, type WorkspaceLoad } from "../../model/merge/mergeWorkspaces.ts";
import { moveBlockToPage } from "../../model/operations/moveBlock.ts";
import { movePage } from "../../model/operations/movePage.ts";
import { moveToTrash } from "../../model/operations/trash.ts";
import { withPage } from "../../model/pageMap.ts";
import type { AddonBlock, Block, Page, Workspace } from "../../model/records.ts";
import { deepFreeze, page, paragraph } from "../../model/workspaceFixture.ts";
import { merging } from "../merging.ts";
import type { CloudSync, SyncEngine, SyncHost, WorkspaceSource } from "../syncContract.ts";
import { handOverSeedWorkspace } from "./handOvers.ts";
import { WorkspaceStore } from "./workspaceStore.ts";

// Undo replays the changes of others through the merging code and takes it without waiting, so it
// has to be there before the first test.
await merging.fetch();

const team: TeamRecord = {
  id: "team_1",
  name: "Work",
  kind: "team",
  role: "member",
  canWrite: true,
  encrypted: false,
  createdAt: 1,
  requiredAddons: [],
};
const source = (record: Partial<TeamRecord> = {}): WorkspaceSource => ({
  kind: "team",
  team: { ...team, ...record },
  api: {} as ApiClient,
  key: null,
  onTeamChanged() {},
  onRemoved() {},
});

const addonBlock: AddonBlock = {
  id: "drawing",
  type: "addon",
  addon: "whiteboard",
  kind: "drawing",
  schemaVersion: 1,
  data: null,
};

const loaded: WorkspaceLoad = { pages: { a: page("a"), b: page("b") }, rootPageIds: ["a", "b"], trash: [] };
const empty: WorkspaceLoad = { pages: {}, rootPageIds: [], trash: [], empty: true };

/** A cloud that answers a load and notes what it is told. */
function fakeCloud(content: WorkspaceLoad | Error = deepFreeze(loaded), drafts: SyncDraft[] = []) {
  const told = { pushes: [] as Workspace[], backups: [] as SyncDraft[][], writable: [] as boolean[] };
  const engine = {
    load: async () => {
      if (content instanceof Error) throw content;
      return content;
    },
    replay: applyDrafts,
    start() {},
    schedulePush: (workspace: Workspace) => told.pushes.push(workspace),
    setWritable: (writable: boolean) => told.writable.push(writable),
    hasPending: () => false,
    drafts: () => drafts,
    saveDraftsNow() {},
    flush: async () => {},
    dispose() {},
  } as unknown as SyncEngine;
  const cloud = {
    host: undefined as SyncHost | undefined,
    told,
    sync: {
      createEngine({ host }: { host: SyncHost }) {
        // The store hands its host over while it loads, so a test can read `host` only after
        // `open` has finished.
        cloud.host = host;
        return engine;
      },
      openDrafts: () => ({
        read: async () => drafts,
        write: async () => {},
        close() {},
        backUp: async (kept: SyncDraft[]) => void told.backups.push(kept),
      }),
    } as unknown as CloudSync,
  };
  return cloud;
}

/**
 * The clock that `open` gives the store. It stands still unless a test moves it, so edits in a row
 * are 0 ms apart and within the pause in which typing joins a step.
 */
let time = 100_000;
let store: WorkspaceStore;
beforeEach(() => {
  time = 100_000;
});
afterEach(() => store.close());

async function open(cloud = fakeCloud(), record: Partial<TeamRecord> = {}) {
  store = new WorkspaceStore(source(record), null, { fetch: async () => cloud.sync }, () => time);
  store.open();
  await vi.waitFor(() => expect(store.status.loading).toBe(false));
  return cloud;
}

/**
 * Puts one paragraph in place of the page's blocks. Its id stays the same, `a1` for page a, so a
 * second write changes a text and swaps no block.
 */
const write = (id: string, content: string) => (workspace: Workspace) =>
  withPage(workspace, { ...(workspace.pages[id] as Page), blocks: [paragraph(`${id}1`, content)] });
/**
 * Undefined while a page has no blocks, as after loading; undoing the first write to a page
 * therefore gives undefined, not an empty string.
 */
const text = (id: string) => (store.workspace?.pages[id]?.blocks[0] as { content?: string })?.content;

test("an update runs at once, once, on the newest workspace, and hands its result out", async () => {
  const { told } = await open();
  const heard = vi.fn();
  store.subscribe(heard);
  const change = vi.fn((workspace: Workspace) => [write("a", "one")(workspace), "result"] as const);
  expect(store.update(change)).toBe("result");
  expect(change).toHaveBeenCalledTimes(1);
  expect([text("a"), told.pushes.at(-1) === store.workspace]).toEqual(["one", true]);
  expect(store.workspace?.pages.b).toBe(loaded.pages.b);

  heard.mockClear();
  const before = store.workspace;
  // Handing back the same workspace object says that nothing was done: the result still comes out,
  // but no listener is called.
  expect(store.update((workspace) => [workspace, "nothing to do"])).toBe("nothing to do");
  expect([heard.mock.calls.length, store.workspace === before]).toEqual([0, true]);
});

test("nothing is changed before a workspace is open", () => {
  store = new WorkspaceStore(source(), null, { fetch: async () => fakeCloud().sync });
  const change = vi.fn((workspace: Workspace) => [workspace, 1] as const);
  expect(store.update(change)).toBeUndefined();
  expect(change).not.toHaveBeenCalled();
});

test("panels hear at once of everything but words, which follow when the writing pauses", async () => {
  await open();
  const settledText = () => (store.settled?.pages.a?.blocks[0] as { content?: string })?.content;
  const before = store.settled;
  store.update(write("a", "one"));
  expect([text("a"), store.settled === before]).toEqual(["one", true]);
  await vi.waitFor(() => expect(settledText()).toBe("one"));

  store.update(write("a", "two"));
  // A title is more than words in a page, so the settled state moves on at once. It takes the
  // whole newest workspace, and "two" comes along without waiting for a pause.
  store.update((workspace) => withPage(workspace, { ...(workspace.pages.b as Page), title: "Named" }));
  expect([settledText(), store.settled?.pages.b?.title]).toEqual(["two", "Named"]);
});

test("letters join one step of undo, whatever else is done in a page is a step by itself", async () => {
  await open();
  const edit = (content: string, icon = "") =>
    store.update((workspace) => withPage(workspace, { ...page("a", [paragraph("a1", content)]), icon }), {
      history: "edit",
    });
  // Six edits make four steps. The empty paragraph is a new block and stands alone; "h" cannot
  // join it, but "he" joins "h"; the icon stands alone; "hey" begins a step that "hey!" joins.
  // Undo thus passes "he" with the icon, "he" without it, "" and the page without blocks.
  for (const [content, icon] of [[""], ["h"], ["he"], ["he", "🌊"], ["hey", "🌊"], ["hey!", "🌊"]])
    edit(content ?? "", icon);
  const texts = [];
  while (store.undo()) texts.push(text("a"));
  expect(texts).toEqual(["he", "he", "", undefined]);
});

test("the picture that an add-on draws after a change is no step of its own", async () => {
  await open();
  const draw = (data: string, preview?: string) => {
    const drawing: Block = { ...addonBlock, data, preview };
    // The drawing sits inside a column, so telling a new picture from an edit takes a look into
    // inner lists too.
    const column = { id: "column", blocks: [drawing] };
    const columns: Block = { id: "columns", type: "columns", columns: [column] };
    store.update((workspace) => withPage(workspace, page("a", [paragraph("a1", "words"), columns])), {
      history: "edit",
    });
  };
  const drawn = () => {
    const [, columns] = store.workspace?.pages.a?.blocks ?? [];
    return columns?.type === "columns" ? columns.columns[0]?.blocks[0] : undefined;
  };
  vi.useFakeTimers({ toFake: ["Date"] });
  // Four updates make two steps, as the second and fourth change the picture alone. The first undo
  // returns to just before "two", when the first picture was already there; the second returns to
  // before the drawing.
  for (const [data, preview] of [["one"], ["one", "first"], ["two", "first"], ["two", "second"]]) {
    vi.advanceTimersByTime(3000);
    draw(data ?? "", preview);
  }
  vi.useRealTimers();
  store.undo();
  expect(drawn()).toMatchObject({ data: "one", preview: "first" });
  store.undo();
  expect(drawn()).toBeUndefined();
});

test("undo leaves settings, recent pages and what others wrote alone", async () => {
  const { host } = await open();
  store.update(write("a", "mine"));
  store.update((workspace) => ({ ...workspace, settings: { theme: "dark" }, recents: ["b"] }));
  host?.apply(write("b", "theirs"));
  // Settings and recent pages make no step, so the second undo finds none. The remote write is
  // replayed onto the stored state when that is taken, which keeps "theirs" in page b on the way
  // back and forward.
  expect([store.undo(), store.undo()]).toEqual([true, false]);
  expect([text("a"), text("b")]).toEqual([undefined, "theirs"]);
  expect(store.workspace).toMatchObject({ settings: { theme: "dark" }, recents: ["b"] });
  expect(store.status).toMatchObject({ canUndo: false, canRedo: true });
  expect([store.redo(), text("a"), text("b")]).toEqual([true, "mine", "theirs"]);
});

test("undo and redo never open a page behind the notes password", async () => {
  await open(fakeCloud());
  const change = (id: string, part: Partial<Page>) =>
    store.update((current) => withPage(current, { ...(current.pages[id] as Page), ...part }));
  change("a", { title: "Secret" });
  change("b", { parentId: "a" });
  change("a", { passwordLocked: true });
  const locks = () => ["a", "b"].map((id) => store.workspace?.pages[id]?.passwordLocked === true);
  // The lock is no step that undo would take back.
  store.undo();
  // Undo takes b out from under a, where the lock on a would no longer cover it; b must come out
  // with a lock of its own.
  expect(store.workspace?.pages.b?.parentId).toBeNull();
  expect(locks()).toEqual([true, true]);
  change("a", { passwordLocked: false });
  store.undo();
  expect(locks()[0]).toBe(false);
});

test("undo and redo leave the text of a locked page as it is, and every lock", async () => {
  await open();
  const lock = (id: string, locked: boolean) =>
    store.update((current) => withPage(current, { ...(current.pages[id] as Page), locked }), {
      history: "edit",
    });
  store.update(write("a", "mine"));
  lock("a", true);
  store.update(write("b", "other"));
  expect([store.undo(), text("b"), store.workspace?.pages.a?.locked]).toEqual([true, undefined, true]);
  const locked = { reason: "locked", page: { id: "a" } };
  // A refused undo keeps its step: the same one succeeds as soon as the page is unlocked. Redo is
  // held to the same rule below.
  expect([store.undo(), text("a")]).toMatchObject([locked, "mine"]);
  lock("a", false);
  expect([store.undo(), text("a")]).toEqual([true, undefined]);
  lock("a", true);
  expect([store.redo(), text("a")]).toMatchObject([locked, undefined]);
});

test("whatever locks forbid is refused as a whole, and said to whoever asked", async () => {
  const { host } = await open();
  host?.apply((workspace) =>
    withPage(workspace, { ...(workspace.pages.a as Page), locked: true, title: "Plan" }),
  );
  const heard = vi.fn();
  store.followRefusals(heard);
  const before = store.workspace;
  const both = (workspace: Workspace) => [write("a", "x")(write("b", "x")(workspace)), "done"] as const;
  const refusal = { reason: "locked", page: { id: "a", title: "Plan" } };

  // An agent gets the refusal as its answer and the followers hear nothing; without `by`, the
  // answer is undefined and the followers are told. Page b is not locked, yet its part of the
  // change is dropped as well.
  expect(store.update(both, { by: "agent" })).toMatchObject(refusal);
  expect(heard).not.toHaveBeenCalled();
  expect(store.update(both)).toBeUndefined();
  expect(heard.mock.lastCall).toMatchObject([refusal]);
  expect([store.workspace === before, store.status.canUndo]).toEqual([true, false]);

  expect(store.update(write("a", "upload"), { by: "earlier" })).toBeUndefined();
  // Locks hold back updates made here, not what arrives from others.
  host?.apply(write("a", "theirs"));
  expect(text("a")).toBe("theirs");
});

test("a page that others have deleted stays in the trash, and what left it stays where it is", async () => {
  const { host } = await open();
  const isThere = () => store.workspace?.pages.a !== undefined;
  store.update(write("b", "mine"));
  store.update(write("a", "draft"));
  store.update((now) => moveBlockToPage(now, "a1", "a", "b")?.workspace ?? now);
  host?.apply((now) => moveToTrash(now, "a"));
  const words = () => blocksToPlainText(store.workspace?.pages.b?.blocks ?? []);
  expect(words()).toEqual(["mine", "draft"]);
  // The move is passed over; what was written before it is taken back where it stands now.
  expect([store.undo(), isThere(), words()]).toEqual([true, false, ["mine"]]);
  expect([store.undo(), isThere(), words()]).toEqual([true, false, []]);
  // Of three recorded steps the move was passed over, so two undos used them up and two redos lead
  // back. "draft" returns in b, where it stood when a was deleted, and not in a.
  expect([store.undo(), store.redo(), store.redo(), words()]).toEqual([false, true, true, ["mine", "draft"]]);
  expect(store.workspace?.trash.map(({ page }) => page.id)).toEqual(["a"]);
});

test("a sub-page that left a page before others deleted that one stays under its new parent", async () => {
  const { host } = await open();
  store.update((now) => withPage(now, page("sub", [], { parentId: "a" })));
  store.update(write("b", "mine"));
  store.update((now) => movePage(now, "sub", "b"));
  host?.apply((now) => moveToTrash(now, "a"));
  const place = () => [
    store.workspace?.pages.sub?.parentId,
    store.workspace?.pages.b?.blocks.map(({ type }) => type),
  ];
  expect(place()).toEqual(["b", ["paragraph", "page"]]);
  // Undoing the move would put `sub` under a deleted page, so that step is passed over and the
  // same call takes back "mine" instead. The block that links to `sub` stays in b throughout.
  expect([store.undo(), place()]).toEqual([true, ["b", ["page"]]]);
  expect([store.redo(), place()]).toEqual([true, ["b", ["paragraph", "page"]]]);
});

test("typing is one step, and a skipped change none", async () => {
  await open();
  for (const content of ["h", "he", "hey"]) {
    store.update(write("a", content), { history: "coalesce" });
    // Each pause of 100 ms is shorter than the 700 ms that end a step, and the whole stays under
    // 2500 ms.
    time += 100;
  }
  store.update(write("b", "streamed"), { history: "skip" });
  store.undo();
  expect([text("a"), store.status.canUndo]).toEqual([undefined, false]);
});

test("what arrives from elsewhere is no step, and stays when earlier ones are undone", async () => {
  await open();
  const arrive = (id: string) => (workspace: Workspace) => withPage(workspace, page(id));
  store.update(arrive("first"), { history: "lasting" });
  expect(store.undo()).toBe(false);
  store.update(write("a", "mine"));
  // This page arrives after the step was stored, so it outlasts the undo only because it is
  // replayed onto the older state; `first` was in that state already.
  store.update(arrive("second"), { history: "lasting" });
  expect([store.undo(), text("a"), store.undo()]).toEqual([true, undefined, false]);
  expect(Object.keys(store.workspace?.pages ?? {})).toEqual(["a", "b", "first", "second"]);
  expect([store.redo(), text("a"), store.workspace?.pages.second?.id]).toEqual([true, "mine", "second"]);
});

test("a change that grows is undone together with the edit that began it, and by nothing else", async () => {
  await open();
  store.update(write("a", "It"));
  // Edits are numbered in order: this is 1, and the write to b below is 2. What grows carries
  // `partOf: 1`.
  const answer = store.latestEdit as number;
  const grow = (content: string) => store.update(write("a", content), { history: "lasting", partOf: answer });
  grow("It grows");
  store.update(write("b", "mine"));
  grow("It grows on");
  const state = () => [text("a"), text("b"), store.isInForce(answer)];
  // Undoing edit 2 leads to a state that still includes edit 1, so the growth that belongs to 1 is
  // replayed and stays.
  expect([store.undo(), ...state()]).toEqual([true, "It grows on", undefined, true]);
  grow("It grows on and on");
  expect([store.redo(), ...state()]).toEqual([true, "It grows on and on", "mine", true]);
  store.undo();
  // The state before edit 1 leaves out whatever is part of it, so the grown text goes with its
  // beginning. The redo after it brings back the full text, with what was added while b was
  // undone.
  expect([store.undo(), ...state()]).toEqual([true, undefined, undefined, false]);
  expect([store.redo(), ...state()]).toEqual([true, "It grows on and on", undefined, true]);
  store.undo();
  // A new edit empties the redo steps, so the undone answer can no longer return.
  store.update(write("b", "something else"));
  expect(store.isInForce(answer)).toBe(false);
});

test("what was written after a new step began is undone by itself", async () => {
  await open();
  store.update(write("a", "first"), { history: "coalesce" });
  store.startUndoStep();
  // The clock has not moved, and both writes may coalesce; the call between them is all that keeps
  // them apart.
  store.update(write("b", "second"), { history: "coalesce" });
  store.undo();
  expect([text("a"), text("b")]).toEqual(["first", undefined]);
});

test("a viewer arranges favourites and changes nothing that others see", async () => {
  await open(fakeCloud(), { role: "viewer", canWrite: false });
  const before = store.workspace;
  expect(store.update((workspace) => [write("a", "x")(workspace), "page"])).toBeUndefined();
  expect(store.workspace).toBe(before);
  // Favourites are not part of the page tree that viewers must leave alone, but they do count as a
  // step of undo.
  store.update((workspace) => ({ ...workspace, favorites: ["a"] }));
  expect([store.workspace?.favorites, store.undo(), store.workspace?.favorites]).toEqual([["a"], true, []]);
});

test("a new workspace opens with its seed for the owner, with nothing for others", async () => {
  await open(fakeCloud(empty));
  expect(Object.keys(store.workspace?.pages ?? {})).toEqual([]);
  store.close();
  handOverSeedWorkspace("team_1", { ...(store.workspace as Workspace), pages: { seed: page("seed") } });
  await open(fakeCloud(empty), { role: "owner" });
  expect(Object.keys(store.workspace?.pages ?? {})).toEqual(["seed"]);
  store.close();
  // The seed was used up by the opening before, so the same owner now gets the welcome page.
  await open(fakeCloud(empty), { role: "owner" });
  expect(store.workspace?.pages.page_home?.title).toBe("Welcome to Ruvel");
});

test("unsent edits of the last time are backed up and replayed", async () => {
  const mine = { ...page("a"), blocks: [paragraph("a1", "unsent")] };
  const drafts = [{ page: mine, base: loaded.pages.a as Page }];
  // The draft's base equals the loaded page, so nothing competes with it and its text is shown as
  // it was. The drafts are backed up once, as one list.
  const { told } = await open(fakeCloud(deepFreeze(loaded), drafts));
  expect([text("a"), told.backups]).toEqual(["unsent", [drafts]]);
});

test("a failed load says why and can be tried again", async () => {
  await open(fakeCloud(new Error("Could not reach the server. Check your connection.")));
  expect(store.status.loadError).toBe("Could not reach the server. Check your connection.");
  store.retryLoad();
  expect(store.status).toMatchObject({ loading: true, loadError: null });
});

test("a new team record brings its name and the right to write, and makes no step of undo", async () => {
  const { told } = await open(fakeCloud(), { canWrite: false });
  store.setSource(source({ name: "Studio", canWrite: true }), null);
  // The engine hears of the right to write twice: false on opening, true with the new record.
  expect([store.workspace?.name, store.status.canUndo, told.writable]).toEqual([
    "Studio",
    false,
    [false, true],
  ]);
});
