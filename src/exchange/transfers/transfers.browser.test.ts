/*
 * Sends pages through the whole way between two workspaces: `transferPage` packs them on this
 * device and trashes the originals, then `takeArrivals` adds them to the target and forgets the
 * package. `open` builds a small stand-alone workspace that can play either end. The two ends
 * share only what the device stores, so most tests finish by checking that the list of arrivals,
 * and often the stored values, are empty again. The failing cases check that a page is never lost
 * and never lives in two places.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { sha256 } from "../../model/bytes.ts";
import { moveToTrash, restoreFromTrash } from "../../model/operations/trash.ts";
import type { Block, Page, Workspace } from "../../model/records.ts";
import { pageMentionToken } from "../../model/text/mentionChips.ts";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { memoryDesktop } from "../../platform/memoryDesktop.ts";
import { openKeyValueDb } from "../../store/device/keyValueDatabase.ts";
import { blobSha256, type TeamFileStore } from "../../store/files/teamFileStore.ts";
import type { WorkspaceStore } from "../../store/workspace/workspaceStore.ts";
import { listArrivals, turnBack } from "./arrivals.ts";
import { callBackRestored, takeArrivals } from "./takeArrivals.ts";
import { transferPage } from "./transferPage.ts";

// Local storage outlives a single test. The offline test ends with a page still waiting for
// "personal", which the test after it would otherwise take in as well.
beforeEach(() => localStorage.removeItem("norvi-arrivals"));
// Puts `navigator.onLine` back; if it stayed false, later transfers to "team_b" would stop as
// offline.
afterEach(() => vi.restoreAllMocks());

const picture = "data:image/png;base64,iVBORw0KGgo=";
const ref = `norvi-file:${"a".repeat(64)}`;
const trip = (): Page[] => [
  page("page_trip", [
    { id: "image_1", type: "image", dataUrl: picture } as Block,
    {
      id: "file_1",
      type: "file",
      fileId: "",
      ref,
      name: "plan.pdf",
      size: 7_000_000,
      accept: "any",
    } as Block,
  ]),
  page("page_list", [paragraph("block_1")], { parentId: "page_trip" }),
];

/** An open workspace as far as pages leave it and arrive in it. */
function open(workspaceId: string, pages: Page[], cloud: Partial<TeamFileStore> | null = null) {
  // Replaced on each update, never changed in place.
  let current = workspace(pages);
  const listeners = new Set<() => void>();
  const store = {
    // A getter, because `transferPage` looks again after trashing whether the page still lives
    // here. A plain property would keep showing the first workspace.
    get workspace() {
      return current;
    },
    status: { readOnly: false },
    // A change answers either a workspace or a pair of workspace and result. The result has to be
    // passed on: `takeArrivals` reads undefined as "not added" and keeps the arrival.
    update: (change: (one: Workspace) => Workspace | [Workspace, unknown]) => {
      const answer = change(current);
      current = Array.isArray(answer) ? answer[0] : answer;
      for (const listener of listeners) listener();
      return Array.isArray(answer) ? answer[1] : undefined;
    },
    saveNow: vi.fn(async () => "saved"),
    subscribe: (listener: () => void) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
  return {
    userId: "usr_1",
    workspaceId,
    store: store as unknown as WorkspaceStore,
    places: { cloud: cloud as TeamFileStore | null, bridge: undefined },
    saveNow: store.saveNow,
    isOpen: () => true,
    showToast: vi.fn(),
    onArrived: vi.fn(),
    onRestore: vi.fn(),
    switchTo: vi.fn(),
    // Goes through `update`, so the page is really gone from `workspace` when `transferPage`
    // checks; otherwise the move would be called off.
    trashPage: (id: string) => void store.update((one) => moveToTrash(one, id)),
    ids: () => Object.keys(current.pages).toSorted(),
  };
}

/**
 * The values run from 0 to 250 and start over at index 251, so pieces joined in the wrong order
 * are very likely to change the hash. The length matches the `size` in `trip`.
 */
const bytes = new Uint8Array(7_000_000).map((_, index) => index % 251);
/**
 * One method is enough: the picture is a data URL and travels inside its page, so only the
 * attached file is fetched.
 */
const sourceFiles = { downloadAttachment: async () => new Blob([bytes]) };
const leave = async (from = open("team_a", trip(), sourceFiles)) => {
  await transferPage("page_trip", "team_b", false, from);
  return from;
};

/**
 * Counts what packages still occupy in the database, beside the list that `listArrivals` gives.
 * Without a database it answers 0.
 */
async function storedValues(): Promise<number> {
  const db = await openKeyValueDb();
  const keys = (await db?.getAllKeys("kv")) ?? [];
  const values = await Promise.all(
    keys.map((key) => (String(key).includes("arrival_") ? db?.get("kv", key) : null)),
  );
  return values.filter((value) => value).length;
}

test("pages arrive with pictures and files in the store of their new workspace, and the device forgets them", async () => {
  const from = await leave();
  // The page below goes along, yet both make up a single entry in the trash.
  expect([from.ids(), from.store.workspace?.trash.length]).toEqual([[], 1]);
  expect(from.switchTo).toHaveBeenCalledExactlyOnceWith("team_b");
  expect(await storedValues()).toBe(4);

  // `takeArrivals` catches what is thrown in here, so a wrong hash shows up as trouble where null
  // is expected.
  const uploadAttachment = vi.fn(async (file: Blob) => {
    expect(await blobSha256(file)).toBe(await sha256(bytes));
    return "norvi-file:new";
  });
  const to = open("team_b", [page("page_home")], {
    upload: async () => "norvi-file:picture",
    uploadAttachment,
  });
  expect(await takeArrivals(to)).toBeNull();
  expect(to.ids()).toEqual(["page_home", "page_list", "page_trip"]);
  expect(to.store.workspace?.pages.page_trip?.blocks).toMatchObject([
    { dataUrl: "norvi-file:picture" },
    { ref: "norvi-file:new", name: "plan.pdf" },
  ]);
  expect([listArrivals(), await storedValues()]).toEqual([[], 0]);
});

test("on the desktop without a cloud, files go to the device's own store", async () => {
  await leave();
  const desktop = memoryDesktop();
  const to = { ...open("team_b", []), places: { cloud: null, bridge: desktop.window() } };
  expect(await takeArrivals(to)).toBeNull();
  const [fileId] = desktop.files.keys();
  // Without a cloud the data URL stays in the page, while the attached file gets a `fileId` from
  // the desktop.
  expect(to.store.workspace?.pages.page_trip?.blocks).toMatchObject([{ dataUrl: picture }, { fileId }]);
});

test("without a place for files nothing arrives; the page can go back, and others wait behind it", async () => {
  const from = await leave();
  const second = open("team_a", [page("page_note")]);
  await transferPage("page_note", "team_b", false, second);
  const to = open("team_b", []);
  // "page_note" has no files and could arrive, but the first trouble ends the round, which keeps
  // the order of sending.
  const trouble = await takeArrivals(to);
  expect(trouble?.reason).toMatch(/need cloud sync or the desktop app/);
  expect(to.ids()).toEqual([]);

  // Turning back clears the way for "page_note" and leaves a return that the old workspace picks
  // up when it next takes arrivals.
  if (trouble) await turnBack(trouble.arrival);
  expect(await takeArrivals(to)).toBeNull();
  expect(to.ids()).toEqual(["page_note"]);
  await takeArrivals(from);
  expect(from.onRestore).toHaveBeenCalledExactlyOnceWith("page_trip");
  expect([listArrivals(), await storedValues()]).toEqual([[], 0]);
});

test("a window that closes after the pages were added neither loses nor doubles them", async () => {
  await leave(open("team_a", [page("page_trip")]));
  const to = open("team_b", []);
  // As long as saving does not answer "saved", the arrival is kept, with the id of the added page
  // noted in it.
  to.saveNow.mockResolvedValue("pending");
  await takeArrivals(to);
  expect(listArrivals()).toHaveLength(1);
  // What was added did not reach the device ...
  const again = open("team_b", []);
  // This window starts without the page, so the noted id is not found and the page is added a
  // second time.
  again.saveNow.mockResolvedValue("pending");
  await takeArrivals(again);
  expect(again.ids()).toEqual(["page_trip"]);
  // ... and now it did.
  again.saveNow.mockResolvedValue("saved");
  // Now the noted id is found in the workspace: nothing is added, and the successful save lets the
  // arrival go.
  await takeArrivals(again);
  expect([again.ids(), listArrivals()]).toEqual([["page_trip"], []]);
});

test("a page that was restored before it arrived stays where it is", async () => {
  const from = await leave();
  // Has to come after the move: with nothing under way, `callBackRestored` does not subscribe at
  // all.
  const stop = callBackRestored(from);
  from.store.update((one) => restoreFromTrash(one, "page_trip"));
  // The listener does not wait for the arrival to be forgotten, hence the polling.
  await expect.poll(listArrivals).toEqual([]);
  stop();
  const to = open("team_b", []);
  await takeArrivals(to);
  expect(to.ids()).toEqual([]);
});

test.each([
  [
    "a file that cannot be fetched",
    { downloadAttachment: () => Promise.reject(new Error("offline")) },
    "moved. Try again",
  ],
  ["a workspace that was left meanwhile", sourceFiles, "because you left its workspace"],
])("%s leaves everything as it was", async (_what, files, said) => {
  const from = open("team_a", trip(), files);
  // A workspace that was left takes no changes, which the idle `trashPage` imitates. By then the
  // package was already sent, so giving up must withdraw it, too.
  await leave(said.includes("left") ? { ...from, trashPage: () => {} } : from);
  expect(from.ids()).toEqual(["page_list", "page_trip"]);
  expect(from.showToast).toHaveBeenLastCalledWith(expect.stringContaining(said), "error");
  expect(from.switchTo).not.toHaveBeenCalled();
  expect([listArrivals(), await storedValues()]).toEqual([[], 0]);
});

test("without a connection a page leaves only for the workspace on this device", async () => {
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  const from = open("team_a", [page("page_note")]);
  await transferPage("page_note", "team_b", false, from);
  expect(from.showToast).toHaveBeenLastCalledWith(expect.stringContaining("You are offline"), "error");
  // The check for a connection comes before packing, so there is nothing to clean up.
  expect([from.ids(), listArrivals()]).toEqual([["page_note"], []]);
  await transferPage("page_note", "personal", false, from);
  expect(from.switchTo).toHaveBeenCalledExactlyOnceWith("personal");
});

test("a locked page that stays behind is not named to those who read the others", async () => {
  // Both pages are locked, but "below" travels along and may keep its name, while "diary" stays
  // behind.
  const said = `${pageMentionToken("diary", "Secret diary")} ${pageMentionToken("below", "Below")}`;
  const pages = () => [
    page("page_trip", [paragraph("said", said)]),
    page("below", [], { parentId: "page_trip", passwordLocked: true }),
    page("diary", [], { passwordLocked: true }),
  ];
  // Names are only replaced on the way to another workspace than the personal one, so "personal"
  // still reads "Secret diary".
  for (const [target, name] of [
    ["team_b", "Locked"],
    ["personal", "Secret diary"],
  ] as const) {
    await transferPage("page_trip", target, false, open("team_a", pages()));
    const to = open(target, [], {});
    await takeArrivals(to);
    expect(to.store.workspace?.pages.page_trip?.blocks).toMatchObject([
      { content: `@[page:diary|${name}] @[page:below|Below]` },
    ]);
  }
});
