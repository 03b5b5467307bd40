/*
 * Checks backups both ways: what is exported, with pictures put in as data URLs and a message
 * about what is left out, and what an import accepts, mends or refuses. The tests share one small
 * workspace and a pretended file store, in which one file can be fetched and the other fails. A
 * memory desktop stands in for the bridge, recording what is exported and answering with what is
 * imported.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { fileRef } from "../../model/media/mediaRefs.ts";
import type { Block, Workspace } from "../../model/records.ts";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { memoryDesktop } from "../../platform/memoryDesktop.ts";
import { backupText } from "./backupText.ts";
import { exportBackup } from "./exportBackup.ts";
import { importBackup } from "./importBackup.ts";
import { readBackup } from "./readBackup.ts";

/**
 * `sea` can be fetched from the file store below, `gone` makes it throw.
 */
const [sea, gone] = [fileRef("a".repeat(64)), fileRef("b".repeat(64))];
const file = {
  id: "file",
  type: "file",
  fileId: "",
  ref: sea,
  name: "sea.png",
  size: 3,
  accept: "any",
} as Block;
const picture = (id: string, dataUrl: string) => ({ id, type: "image", dataUrl, caption: "" }) as Block;
/**
 * `sea` is used as a picture, as the cover and as an attached file, which a backup treats
 * differently. The paragraph brings a line break, quotes and a backslash, which have to be escaped
 * in the JSON.
 */
const trip = page("trip", [picture("one", sea), picture("two", gone), file, paragraph('a\n"b" \\')], {
  cover: sea,
});
/**
 * The trash holds a picture as well, to show that the backup reaches pages there.
 */
const notes = workspace([trip, page("plain")], {
  trash: [{ page: page("old", [picture("three", sea)]), descendants: [], rootIndex: 0, trashedAt: 1 }],
});
const files = {
  peek: () => undefined,
  blob: vi.fn(),
  downloadAttachment: vi.fn(async (ref: string) => {
    if (ref === gone) throw new Error("offline");
    return new Blob(["sea"], { type: "image/png" });
  }),
};
/**
 * With neither a `ref` nor a `fileId` there is no file that could be missing.
 */
const emptyFile = { ...file, ref: undefined } as Block;
/**
 * What the three bytes of the file store become as a data URL, with the type of their blob.
 */
const seaUrl = "data:image/png;base64,c2Vh";

test("a backup is the workspace as JSON, with every picture that could be fetched in its place", async () => {
  const plain = await backupText(notes, async () => null);
  // With nothing fetched the pieces must add up to exactly what a single `JSON.stringify` with two
  // spaces gives.
  expect(await plain.text()).toBe(JSON.stringify(notes, null, 2));
  const empty = workspace([]);
  expect(await (await backupText(empty, async () => null)).text()).toBe(JSON.stringify(empty, null, 2));

  const desktop = memoryDesktop();
  const showToast = vi.fn();
  await exportBackup(notes, { files, bridge: desktop.window(), showToast });
  // The two are the picture that could not be fetched and the attached file, which is left out
  // even though its `ref` could be. As both sorts are missing, the message names both.
  expect(showToast).toHaveBeenLastCalledWith(
    "Backup exported, but 2 pictures and attached files are not in it",
    "error",
  );
  // Once for each ref, although `sea` is a picture in three places. The tests share this mock and
  // do not clear it, so a fetch in an earlier test could upset the count.
  expect(files.downloadAttachment).toHaveBeenCalledTimes(2);
  const exported = desktop.calls[0]?.args[0] as Workspace;
  // Only pictures are replaced: the one that failed and the attached file keep their refs. The
  // empty object lets the paragraph pass as it is.
  expect(exported.pages.trip).toMatchObject({
    cover: seaUrl,
    blocks: [{ dataUrl: seaUrl }, { dataUrl: gone }, { ref: sea }, {}],
  });
  expect(exported.trash[0]?.page.blocks[0]).toMatchObject({ dataUrl: seaUrl });

  // The callback answers with a blob whose text is the data URL itself, not the bytes of the
  // picture. Null leaves the ref in place.
  const text = await backupText(notes, async (ref) => (ref === sea ? new Blob([seaUrl]) : null));
  expect(JSON.parse(await text.text())).toEqual(exported);
});

// An empty file block counts for nothing, and the same file in two blocks counts once. In the
// third case one file is named by the JSON in a database cell and the other by a block's `fileId`,
// which makes 2. A missing picture alone has a wording of its own.
test.each([
  ["nothing else", [emptyFile], "Backup exported", "success"],
  ["the same file twice", [file, file], "Backup exported, but 1 attached file is not in it", "error"],
  [
    "a file in a cell, and one on the desktop",
    [
      { id: "d", type: "database", rows: [{ id: "r", cells: { f: ['{"fileId":"f1","name":"a.pdf"}'] } }] },
      { ...file, fileId: "f2", ref: undefined },
    ] as unknown as Block[],
    "Backup exported, but 2 attached files are not in it",
    "error",
  ],
  [
    "a missing picture",
    [picture("two", gone)],
    "Backup exported, but 1 picture could not be included",
    "error",
  ],
])("a backup says what is not in it: %s", async (_what, blocks, said, kind) => {
  const showToast = vi.fn();
  const bridge = memoryDesktop().window();
  await exportBackup(workspace([page("trip", blocks)]), { files, bridge, showToast });
  expect(showToast).toHaveBeenLastCalledWith(said, kind);
});

test("a large workspace with its pictures is written in small pieces and read back whole", async () => {
  // Each 25th of the 5000 pages has a picture with a ref of its own, which makes 200 to fetch.
  const pages = Array.from({ length: 5000 }, (_, index) =>
    page(`page_${index}`, [
      paragraph(`block_${index}`, `Note ${index} `.repeat(100)),
      ...(index % 25 === 0 ? [picture(`image_${index}`, fileRef(index.toString(16).padStart(64, "0")))] : []),
    ]),
  );
  const big = workspace(pages);
  // The spy still calls the real function, and its results show how long each piece of JSON was.
  const longest = vi.spyOn(JSON, "stringify");
  onTestFinished(() => longest.mockRestore());
  let count = 0;
  const photo = new Uint8Array(600_000).fill(65);
  const blob = await backupText(big, async () => {
    count++;
    return new Blob(["data:image/jpeg;base64,", photo]);
  });
  // 200 pictures of 600,000 bytes are 120,000,000 bytes, so a larger blob has room for them all
  // besides the text.
  expect([count, blob.size > 120_000_000]).toEqual([200, true]);
  // A single picture is six times this limit, so none can have gone through `JSON.stringify`, nor
  // the workspace as a whole.
  expect(Math.max(...longest.mock.results.map(({ value }) => value.length))).toBeLessThan(100_000);
  // Restored before reading back; the call at the end of the test is for a failure further up.
  longest.mockRestore();
  const back = readBackup(JSON.parse(await blob.text()));
  expect(Object.keys(back?.pages ?? {})).toHaveLength(5000);
  // The last page shows that nothing was cut off, and page 25 that a picture came back whole.
  expect(back?.pages.page_4999).toEqual(big.pages.page_4999);
  expect(back?.pages.page_25?.blocks[1]).toMatchObject({
    dataUrl: `data:image/jpeg;base64,${"A".repeat(photo.length)}`,
  });
});

/**
 * Imports one answer of the desktop and returns the workspace afterwards, the last message and the
 * mock that hears of a success. An `Error` makes the desktop's call fail; anything else arrives as
 * the content of a chosen file, however odd.
 */
async function restore(answer: unknown, isTeam = false) {
  const desktop = memoryDesktop();
  if (answer instanceof Error) desktop.fail("importWorkspace", answer.message);
  else desktop.answer("importWorkspace", { canceled: false, workspace: answer });
  // Begins as `notes` itself, so a test can tell by identity that nothing was replaced.
  let open = notes;
  const store = {
    update: (change: (current: Workspace) => Workspace) => {
      open = change(open);
    },
  } as unknown as Parameters<typeof importBackup>[0]["store"];
  const [showToast, onImported] = [vi.fn(), vi.fn()];
  vi.spyOn(console, "error").mockImplementation(() => {});
  await importBackup({ store, isTeam, bridge: desktop.window(), showToast, onImported });
  return { open, said: showToast.mock.lastCall?.[0], onImported };
}

// The first four can be read but do not have the form of a workspace: pages need an order, and the
// entries must look like pages. The last fails before there is anything to look at. All end in the
// same message.
test.each([
  ["no workspace", { hello: 1 }],
  ["no order", { pages: notes.pages }],
  ["pages of something else", { pages: { about: { url: "/about" } }, rootPageIds: ["about"] }],
  ["a list", []],
  ["a file cut short", new Error("Unexpected end of JSON input")],
])("a file with %s changes nothing and says so", async (_what, answer) => {
  const { open, said, onImported } = await restore(answer);
  expect(open).toBe(notes);
  expect(said).toBe("That file is not a valid Ruvel backup");
  expect(onImported).not.toHaveBeenCalled();
});

test("a backup in which things are missing or broken is mended, and keeps what is unknown here", async () => {
  // "gone" names no page and 5 is no id, so only "a" stays a root. Page "a" takes its id from its
  // key, its title 7 becomes "7", and the block "x" is dropped. Page "b" names "a" as its parent
  // but has no block there, so one is added at the end.
  const { open, said, onImported } = await restore({
    rootPageIds: ["gone", "a", 5],
    pages: {
      a: { id: "other", title: 7, blocks: [{ type: "hologram", depth: 3 }, "x"], mood: "calm" },
      b: { title: "Below", parentId: "a", blocks: [] },
    },
    favorites: "none",
    settings: { theme: "neon", later: true },
    laterField: [1],
  });
  expect(said).toBe("Workspace imported");
  // The only root page left after mending is handed on.
  expect(onImported).toHaveBeenCalledExactlyOnceWith("a");
  // Known fields with unusable values fall back, such as the theme "neon" to "system" and the
  // favorites to an empty list. Unknown ones, such as `later` and `laterField`, come through
  // unchanged.
  expect(open).toMatchObject({
    name: "Test",
    rootPageIds: ["a"],
    trash: [],
    favorites: [],
    recents: [],
    settings: { theme: "system", later: true },
    laterField: [1],
  });
  expect(open.pages.a).toMatchObject({
    id: "a",
    title: "7",
    mood: "calm",
    blocks: [
      { type: "hologram", depth: 3, content: "" },
      { type: "page", pageId: "b" },
    ],
  });
});

test("a workspace of several people is never replaced", async () => {
  // The answer is a whole workspace, so it is `isTeam` alone that stops the import.
  const { open, said } = await restore(notes, true);
  expect(open).toBe(notes);
  expect(said).toMatch(/only available in your personal workspace/);
});
