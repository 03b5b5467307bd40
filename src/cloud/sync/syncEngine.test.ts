import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { testTeamId } from "../../../server/sync/teamFixture.ts";
import { ApiError, unreachable } from "../../api/apiError.ts";
import type { Doc } from "../../api/contract/records.ts";
import { encryptJson, importNotesKey } from "../../api/sealing.ts";
import { emptyTrash, moveToTrash, restoreFromTrash } from "../../model/operations/trash.ts";
import { withPage } from "../../model/pageMap.ts";
import type { Page, Workspace } from "../../model/records.ts";
import { page, paragraph } from "../../model/workspaceFixture.ts";
import type { TeamFileStore } from "../../store/files/teamFileStore.ts";
import { keptTeams } from "../../store/workspace/keptTeams.ts";
import { batchChanges } from "./batchChanges.ts";
import { type DeviceOptions, SyncWorld, TestDevice } from "./syncFixture.ts";
import { unsentWords } from "./unsentWords.ts";
import { waitingWorkspaces } from "./waitingWorkspaces.ts";

let world: SyncWorld;
let devices: TestDevice[] = [];
const entries = new Map<string, string>();
beforeEach(() => {
  entries.clear();
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => entries.get(key) ?? null,
    setItem: (key: string, text: string) => void entries.set(key, text),
    removeItem: (key: string) => void entries.delete(key),
  });
  for (const name of ["warn", "error"] as const) vi.spyOn(console, name).mockImplementation(() => {});
  world = new SyncWorld();
});
afterEach(() => {
  for (const device of devices) device.engine.dispose();
  devices = [];
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

async function open(options: DeviceOptions = {}): Promise<TestDevice> {
  const device = new TestDevice(world, options);
  devices.push(device);
  return device.open();
}

const put =
  (id: string, text: string, rest: Partial<Page> = {}) =>
  (workspace: Workspace) => {
    const next = withPage(workspace, page(id, [paragraph(`${id}1`, text)], rest));
    return next.rootPageIds.includes(id) ? next : { ...next, rootPageIds: [...next.rootPageIds, id] };
  };
const text = (device: TestDevice, id: string) =>
  (device.workspace.pages[id]?.blocks[0] as { content: string } | undefined)?.content;
const inState = (device: TestDevice, state: string) => vi.waitFor(() => expect(device.state).toBe(state));
const newKey = () => importNotesKey(new Uint8Array(32).fill(9));
const serverData = (id: string) => {
  const row = world.db.prepare<[string], { data: string }>("SELECT data FROM docs WHERE doc_id = ?").get(id);
  return JSON.parse(row?.data ?? "null") ?? undefined;
};

test.each([
  [[3, 9, 2], [0, 2], []],
  [[5, 5, 2], [0, 2], []],
  [[13, 1], [1], [0]],
  [[11, 1], [0], []],
  [[], [], []],
])("of changes of %j MiB the next request takes %j", (sizes, send, tooLarge) => {
  const mebibytes = sizes.map((size) => size * 1024 * 1024);
  expect(batchChanges(mebibytes)).toEqual({ send, tooLarge });
});

test("long typing goes out while it lasts, and in few pushes", async () => {
  const device = await open({ timing: { pushDebounce: 40, pushMaxDelay: 120 } });
  await inState(device, "synced");
  const start = performance.now();
  for (let letter = 1; letter <= 30; letter++) {
    device.update(put("a", "x".repeat(letter)));
    await new Promise((resolve) => setTimeout(resolve, 10));
  }
  // A busy machine types longer.
  const most = Math.ceil((performance.now() - start) / 120) + 1;
  expect(world.posted.length).toBeGreaterThanOrEqual(1);
  expect(world.posted.length).toBeLessThanOrEqual(most);
});

test("what others write all the time keeps nobody's own words back", async () => {
  const timing = { pushDebounce: 100, pushMaxDelay: 5000 };
  const [one, other] = [await open({ timing }), await open({ timing: { pushDebounce: 0 } })];
  for (const device of [one, other]) await inState(device, "synced");
  one.update(put("a", "mine"));
  const start = performance.now();
  for (let word = 0; !serverData("a") && performance.now() - start < 3000; word++) {
    other.update(put("b", `word ${word}`));
    await new Promise((resolve) => setTimeout(resolve, 10));
  }
  expect(performance.now() - start).toBeLessThan(2000);
  expect(text(one, "b")).toMatch(/word/);
});

const table = Array.from({ length: 3000 }, (_, row) => paragraph(`row_${row}`, `What stands in row ${row}`));
const writeRow = (row: number, text: string) => (workspace: Workspace) =>
  withPage(workspace, page("table", table.with(row, paragraph(`row_${row}`, text))));

test.each([
  ["readable", null],
  ["private", newKey()],
])(
  "of a large page in a %s workspace only what changed travels, and other rows stay the same objects",
  async (_, key) => {
    const notesKey = await key;
    world = new SyncWorld({ encrypted: notesKey !== null });
    const [one, two] = [await open({ key: notesKey }), await open({ key: notesKey })];
    one.update(writeRow(0, "first"));
    const rowsOf = (device: TestDevice) => device.workspace.pages.table?.blocks ?? [];
    await vi.waitFor(() => expect(rowsOf(two)).toHaveLength(3000));
    const before = rowsOf(two);
    world.posted.length = 0;
    for (const text of ["second", "third"]) {
      one.update(writeRow(0, text));
      await vi.waitFor(() => expect(rowsOf(two)[0]).toEqual(paragraph("row_0", text)));
    }
    expect(Math.max(...world.posted.map((body) => body.length))).toBeLessThan(1000);
    expect(
      rowsOf(two)
        .slice(1)
        .every((row, at) => row === before[at + 1]),
    ).toBe(true);
    const later = await open({ key: notesKey });
    expect(rowsOf(later)).toEqual(rowsOf(one));
  },
);

test("a server that says nothing of patches gets whole pages", async () => {
  const pull = world.pull.bind(world);
  vi.spyOn(world, "pull").mockImplementation((since) => ({ ...pull(since), patches: undefined }));
  const device = await open();
  for (const text of ["first", "second"]) {
    device.update(writeRow(0, text));
    await vi.waitFor(() => expect(serverData("table")?.blocks[0].content).toBe(text));
  }
  expect(world.posted.filter((body) => body.includes('"patch"'))).toEqual([]);
});

test("a device that knows another page than the patches were made for fetches it whole", async () => {
  const [one, two] = [await open(), await open()];
  one.update(writeRow(0, "first"));
  await vi.waitFor(() => expect(two.workspace.pages.table).toBeDefined());
  await inState(two, "synced");
  // Its state was damaged on the way: one row is missing in what it takes for the server's page.
  const state = two.engine.exportState();
  const damaged = state.pages.map(([id, version, known]) => [
    id,
    version,
    known && { ...known, blocks: known.blocks.slice(1) },
  ]);
  two.workspace = { ...two.workspace, pages: { table: damaged[0]?.[2] as Page } };
  two.storeState({ ...state, pages: damaged as typeof state.pages });
  await two.reopenStored();
  one.update(writeRow(5, "news"));
  await vi.waitFor(() => expect(two.workspace.pages.table).toEqual(one.workspace.pages.table));
});

test("without a server the state stays offline, and nothing is lost", async () => {
  const device = await open();
  const other = await open();
  await inState(device, "synced");
  // A stream that is only cut is soon back.
  device.states.length = 0;
  world.cutStreams();
  other.update(put("b", "meanwhile"));
  await vi.waitFor(() => expect(text(device, "b")).toBe("meanwhile"));
  expect(device.states).not.toContain("offline");

  device.isOnline = false;
  world.cutStreams();
  await inState(device, "offline");
  device.states.length = 0;
  device.update(put("a", "away"));
  await device.engine.flush();
  await vi.waitFor(() => expect(device.drafts.length).toBe(2));
  expect([device.states, device.engine.hasPending()]).toEqual([[], true]);
  device.isOnline = true;
  await inState(device, "synced");
  expect(serverData("a").blocks[0].content).toBe("away");
});

test("a page that is too large waits alone, as a draft, until it is shorter", async () => {
  const device = await open();
  device.update(put("big", "x".repeat(12 * 1024 * 1024)));
  device.update(put("small", "s"));
  await vi.waitFor(() =>
    expect([device.state, device.detail]).toEqual(["error", "“big” is too large to sync"]),
  );
  expect([serverData("big"), serverData("small").title]).toEqual([undefined, "small"]);
  await vi.waitFor(() => expect(device.drafts).toMatchObject([{ page: { id: "big" } }]), { timeout: 10_000 });
  device.update(put("big", "short"));
  await inState(device, "synced");
  expect(serverData("big").blocks[0].content).toBe("short");
});

test("a large page goes into the trash and comes back without its text travelling, however full the trash is", async () => {
  const [one, two] = [await open(), await open()];
  for (const id of ["a", "b"]) one.update(put(id, id.repeat(7 * 1024 * 1024)));
  await vi.waitFor(() => expect(Object.keys(two.workspace.pages)).toEqual(["a", "b"]), 10_000);
  world.posted.length = 0;
  one.update((workspace) => moveToTrash(moveToTrash(workspace, "a"), "b"));
  await vi.waitFor(() => expect(two.workspace.trash).toHaveLength(2));
  two.update((workspace) => restoreFromTrash(workspace, "a"));
  await vi.waitFor(() => expect(text(one, "a")).toHaveLength(7 * 1024 * 1024));
  expect(world.posted.join().length).toBeLessThan(2000);
  one.update(emptyTrash);
  await vi.waitFor(() => expect([two.workspace.trash, serverData("b")]).toEqual([[], undefined]));
});

test("pages that stood in the trash of the meta document become documents, and it goes on without them", async () => {
  const [root, sub] = [page("a", [paragraph("a1", "words")]), page("b", [], { parentId: "a" })];
  const trash = [{ page: root, descendants: [sub], rootIndex: 3, trashedAt: 7 }];
  world.push({
    connectionId: null,
    changes: [
      ...[root, sub].map((one) => ({ kind: "page", id: one.id, baseVersion: 0, page: one })),
      { kind: "meta", id: "meta", baseVersion: 0, meta: { rootPageIds: [], trash } },
      ...[root, sub].map(({ id }) => ({ kind: "page", id, baseVersion: 1, page: null })),
    ],
  });
  const viewer = new TestDevice(world);
  viewer.canWrite = false;
  devices.push(await viewer.open());
  expect(viewer.workspace.trash).toEqual(trash);
  const device = await open();
  await vi.waitFor(() => expect(serverData("meta")).toEqual({ rootPageIds: [], trash: [] }));
  expect([serverData("a").trashed, serverData("b").trashed]).toEqual([
    { at: 7, rootIndex: 3 },
    { at: 7, rootIndex: 3, with: "a" },
  ]);
  await vi.waitFor(() => expect(viewer.engine.hasPending()).toBe(false));
  for (const { workspace } of [device, viewer, await open()]) expect(workspace.trash).toEqual(trash);
});

test("a refused right stops pushing until the team's record allows it again", async () => {
  const device = await open();
  await inState(device, "synced");
  device.canWrite = false;
  device.update(put("a", "kept"));
  device.update(put("b", "secret", { passwordLocked: true }));
  await inState(device, "readonly");
  expect([device.teamFetches, serverData("a")]).toEqual([1, undefined]);
  // What nobody else will see is said, also by the next window.
  expect([device.detail, unsentWords(device.engine.drafts())]).toEqual(["unsent", "a\nkept"]);
  await vi.waitFor(() => expect(device.drafts.length).toBe(3));
  await device.restart();
  await vi.waitFor(() => expect(device.detail).toBe("unsent"));
  await vi.waitFor(() => expect(device.drafts.length).toBe(3));
  device.canWrite = true;
  device.engine.setWritable(true);
  await inState(device, "synced");
  expect(serverData("a").blocks[0].content).toBe("kept");
});

test("a server that answers every push with its old state is not asked without pause", async () => {
  const device = await open();
  await inState(device, "synced");
  device.update(put("a", "one"));
  await inState(device, "synced");
  const stale = world.pull(0).docs.find((doc) => doc.id === "a") as Doc;
  world.push = () => ({ results: [{ status: "conflict", ...stale }], previousSeq: 99, seq: 99 });
  world.posted.length = 0;
  device.update(put("a", "two"));
  await new Promise((resolve) => setTimeout(resolve, 150));
  expect(world.posted.length).toBeLessThan(15);
  expect(text(device, "a")).toBe("two");
});

test("a pull that breaks off half way is tried again less and less often, not without pause", async () => {
  const device = await open();
  await inState(device, "synced");
  const { docs } = world.pull(0);
  const news: Doc = { kind: "page", id: "a", version: 1, seq: 1, deleted: false, data: page("a") };
  const pull = vi.fn((since: number) => {
    if (since > 0) throw unreachable();
    return { cursor: 1, more: true, docs: [...docs, news] };
  });
  world.pull = pull;
  world.tell("changed", {});
  await vi.waitFor(() => expect(Object.keys(device.workspace.pages)).toEqual(["a"]));
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(pull.mock.calls.length).toBeLessThan(15);
});

test("an edit that went out without an answer is not taken for somebody else's", async () => {
  const device = await open();
  device.update(put("a", "start"));
  await inState(device, "synced");
  device.lostAnswers.push("after");
  const push = world.push.bind(world);
  // Later, the next pull would have told already whose words these are.
  vi.spyOn(world, "push").mockImplementationOnce((body) => {
    device.update(put("a", "start"));
    return push(body);
  });
  device.update(put("a", "start and more"));
  await vi.waitFor(() => expect(world.push).toHaveBeenCalledTimes(2));
  await inState(device, "synced");
  expect([text(device, "a"), serverData("a").blocks[0].content]).toEqual(["start", "start"]);
});

test("a page edited there and deleted here comes back with both sides' words, out of the trash", async () => {
  const [one, two] = [await open(), await open()];
  one.update(put("a", "words"));
  await vi.waitFor(() => expect(text(two, "a")).toBe("words"));
  two.isOnline = false;
  const more = (workspace: Workspace) =>
    withPage(workspace, {
      ...(workspace.pages.a as Page),
      blocks: [...(workspace.pages.a as Page).blocks, paragraph("a2", "last words")],
    });
  two.update(more);
  two.update((workspace) => moveToTrash(workspace, "a"));
  one.update(put("a", "better words"));
  await inState(one, "synced");
  two.isOnline = true;
  await vi.waitFor(() => {
    for (const { workspace } of [one, two]) {
      expect(workspace.pages.a?.blocks.map((block) => "content" in block && block.content)).toEqual([
        "better words",
        "last words",
      ]);
      expect([workspace.rootPageIds, workspace.trash]).toEqual([["a"], []]);
    }
  });
});

test("pictures move to the file store once; refused ones stay in the page", async () => {
  const [good, bad] = ["data:image/png;base64,R09PRA==", "data:image/png;base64,QkFE"];
  const hash = "a".repeat(64);
  const uploadDataUrl = vi.fn(async (url: string) => {
    if (url === bad) throw new ApiError(415, "This is not a picture the server accepts.", "not_a_picture");
    return `norvi-file:${hash}`;
  });
  const device = await open({ files: { uploadDataUrl } as unknown as TeamFileStore });
  device.update(put("a", "one", { cover: good, icon: bad }));
  device.update(put("b", "two", { cover: good }));
  await inState(device, "synced");
  await vi.waitFor(() => expect(serverData("a")).toMatchObject({ cover: `norvi-file:${hash}`, icon: bad }));
  expect([serverData("b").cover, uploadDataUrl.mock.calls.length]).toEqual([`norvi-file:${hash}`, 2]);
  expect(world.posted.join()).not.toContain(good);
});

test("a window that closes still sends what it holds", async () => {
  const device = await open();
  await inState(device, "synced");
  device.update(put("a", "last"));
  device.engine.dispose();
  await vi.waitFor(() => expect(serverData("a")?.blocks[0].content).toBe("last"));
});

test("a resumed device sends and loads nothing that both sides have", async () => {
  const device = await open();
  device.update(put("a", "one"));
  await inState(device, "synced");
  const state = JSON.parse(JSON.stringify(device.engine.exportState()));
  const workspace: Workspace = JSON.parse(JSON.stringify(device.workspace));
  device.engine.dispose();
  world.posted.length = 0;
  const engine = device.createEngine();
  device.engine = engine;
  device.workspace = workspace;
  expect(engine.resume(state, workspace)).toBe(true);
  engine.start(workspace);
  expect(engine.hasPending()).toBe(false);
  world.push({ connectionId: null, changes: [{ kind: "page", id: "b", baseVersion: 0, page: page("b") }] });
  await vi.waitFor(() => expect(device.workspace.rootPageIds).toEqual(["a", "b"]));
});

test("a device that is told of what it knows already asks for nothing", async () => {
  const device = await open();
  device.update(put("a", "one"));
  await inState(device, "synced");
  const pull = vi.spyOn(world, "pull");
  const { cursor } = device.engine.exportState();
  for (let time = 0; time < 5; time++) {
    world.tell("changed", { seq: cursor });
    await new Promise((resolve) => setTimeout(resolve));
  }
  world.push({ connectionId: null, changes: [{ kind: "page", id: "b", baseVersion: 0, page: page("b") }] });
  await vi.waitFor(() => expect(device.workspace.pages.b).toBeDefined());
  expect(pull).toHaveBeenCalledTimes(1);
});

test("one page that does not open keeps back neither the others nor the state of the rest", async () => {
  world = new SyncWorld({ encrypted: true });
  const key = await newKey();
  const device = await open({ key });
  device.update(put("a", "fine"));
  await inState(device, "synced");
  const sealed = async (id: string, by: CryptoKey) => ({
    kind: "page",
    id,
    baseVersion: 0,
    page: { id, enc: await encryptJson(by, page(id), `ruvel/doc/team_test/page/${id}`) },
  });
  const other = await importNotesKey(new Uint8Array(32).fill(1));
  world.push({
    connectionId: null,
    changes: [await sealed("before", key), await sealed("broken", other), await sealed("after", key)],
  });
  await vi.waitFor(() => expect(Object.keys(device.workspace.pages)).toEqual(["a", "before", "after"]));
  await vi.waitFor(() =>
    expect([device.state, device.detail]).toEqual(["error", "A page could not be synced"]),
  );
  world.push({ connectionId: null, changes: [{ ...(await sealed("broken", key)), baseVersion: 1 }] });
  await inState(device, "synced");
  expect(Object.keys(device.workspace.pages)).toContain("broken");
});

test("a workspace that becomes private is sealed to the last page, also by a device closed half way", async () => {
  const before = await open();
  for (const id of ["a", "b", "c", "thrown"]) before.update(put(id, `secret ${id}`));
  before.update((workspace) => moveToTrash(workspace, "thrown"));
  await inState(before, "synced");
  before.engine.dispose();
  world.db.prepare("UPDATE teams SET encrypted = 1").run();

  const key = await newKey();
  const half = await open({ key, timing: { pushDebounce: 10_000 } });
  const enc = await encryptJson(key, half.workspace.pages.a, "ruvel/doc/team_test/page/a");
  world.push({
    connectionId: null,
    changes: [{ kind: "page", id: "a", baseVersion: 1, page: { id: "a", enc } }],
  });
  half.engine = half.createEngine();
  expect(entries.get("norvi-sealed:team_test")).toBe("sealing");

  const device = await open({ key });
  await vi.waitFor(() => expect(entries.get("norvi-sealed:team_test")).toBe("1"));
  expect(Object.keys(device.workspace.pages)).toEqual(expect.arrayContaining(["a", "b", "c"]));
  expect(device.workspace.trash).toMatchObject([{ page: { id: "thrown" } }]);
  expect(JSON.stringify(world.pull(0))).not.toContain("secret");

  // From now on only somebody without the key can have put a readable page there.
  world.db.prepare("UPDATE teams SET encrypted = 0").run();
  world.push({ connectionId: null, changes: [{ kind: "page", id: "b", baseVersion: 9, page: page("b") }] });
  world.db.prepare("UPDATE teams SET encrypted = 1").run();
  await new Promise((resolve) => setTimeout(resolve, 40));
  expect(text(device, "b")).toBe("secret b");
  device.update(put("b", "still secret"));
  await vi.waitFor(() => expect(serverData("b").enc).toBeTypeOf("string"));
});

test("in private notes the seal alone says what is in the trash or gone, and long pages are packed in it", async () => {
  world = new SyncWorld({ encrypted: true });
  const key = await newKey();
  const [one, two] = [await open({ key }), await open({ key })];
  one.update(writeRow(0, "first"));
  one.update(put("a", "words"));
  await vi.waitFor(() => expect(Object.keys(two.workspace.pages)).toEqual(["table", "a"]));
  expect(Math.max(...world.posted.map((body) => body.length))).toBeLessThan(JSON.stringify(table).length / 4);

  // Whoever keeps the server can call a page deleted, or one in the trash live.
  const isDeleted = (id: string) =>
    world.db.prepare("SELECT deleted FROM docs WHERE doc_id = ?").pluck().get(id);
  world.db.prepare("UPDATE docs SET deleted = 1 WHERE doc_id = 'a'").run();
  expect((await open({ key })).workspace).toMatchObject({ pages: { a: {} }, trash: [] });
  two.update((workspace) => moveToTrash(workspace, "a"));
  await vi.waitFor(() => expect(one.workspace.trash).toHaveLength(1));
  world.db.prepare("UPDATE docs SET deleted = 0 WHERE doc_id = 'a'").run();
  expect((await open({ key })).workspace).toMatchObject({
    pages: { table: {} },
    trash: [{ page: { id: "a" } }],
  });

  two.update(emptyTrash);
  await vi.waitFor(() => expect(one.workspace.trash).toEqual([]));
  expect([isDeleted("a"), serverData("a").enc]).toEqual([1, expect.any(String)]);
  expect((await open({ key })).workspace.trash).toEqual([]);
});

test("a page that speaks an older form than the server says so, asks no more, and keeps what was typed", async () => {
  const device = await open();
  await inState(device, "synced");
  const refuse = vi.fn((): never => {
    throw new ApiError(426, "Ruvel was updated. Reload to go on.", "outdated");
  });
  Object.assign(world, { push: refuse, pull: refuse });
  device.update(put("a", "typed"));
  await inState(device, "error");
  expect(device.detail).toBe("Ruvel was updated. Reload to go on.");
  await new Promise((resolve) => setTimeout(resolve, 60));
  expect(refuse.mock.calls.length).toBeLessThan(3);
  await vi.waitFor(() => expect(device.drafts).toMatchObject([{ page: { id: "a" } }, {}]));
});

test("without the notes key a private workspace says that it is locked", async () => {
  world = new SyncWorld({ encrypted: true });
  const owner = await open({ key: await newKey() });
  owner.update(put("a", "x"));
  await inState(owner, "synced");
  await expect(new TestDevice(world).open()).rejects.toThrow(
    "This workspace is encrypted and is not unlocked",
  );
});

test("a page that the notes key does not open is not forgotten by the next start", async () => {
  world = new SyncWorld({ encrypted: true });
  const device = await open({ key: await newKey() });
  device.update(put("a", "x"));
  await inState(device, "synced");
  const enc = await encryptJson(await newKey(), page("b"), "ruvel/doc/team_test/page/another");
  const sealed = { id: "b", parentId: null, title: "", blocks: [], enc };
  world.push({ connectionId: null, changes: [{ kind: "page", id: "b", baseVersion: 0, page: sealed }] });
  await inState(device, "error");
  device.update(put("a", "y"));
  await vi.waitFor(() => expect(device.engine.hasPending()).toBe(false));
  device.states.length = 0;
  await device.reopenStored();
  await inState(device, "error");
  expect(device.states).not.toContain("synced");
});

test("what somebody has not sent before logging out is not sent by whoever logs in next", async () => {
  keptTeams.allow("ann", []);
  try {
    const device = await open();
    await inState(device, "synced");
    device.update(put("a", "Ann's words"));
    keptTeams.allow("ben", []);
    device.engine.dispose();
    await vi.waitFor(() => expect(device.drafts).not.toEqual([]));
    await device.engine.flush();
    expect(world.posted).toEqual([]);
    expect(waitingWorkspaces("ben")).toEqual([]);
    expect(waitingWorkspaces("ann")).toEqual([testTeamId]);
  } finally {
    keptTeams.allow(undefined, []);
  }
});
