/*
 * Runs the stored notes against a real temporary folder, from saves and changes to left words,
 * daily copies and pictures. Each `start` opens the same folder with nothing in memory, which
 * stands for a new run of the program, and each `newWindow` is another window of it. Saves are
 * named by short letters. A trail lists them newest first, and its first entry names the state
 * that a window holds.
 */
import { createHash } from "node:crypto";
import { cp, mkdir, mkdtemp, readdir, readFile, rm, utimes, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { beforeEach, expect, test, vi } from "vitest";
import { changesSince, withChanges } from "../../../src/model/merge/patchBeside.ts";
import { desktopFailures } from "../../../src/platform/desktopFailures.ts";
import type { Host, StoredFiles } from "../hostOperations.ts";
import { openNotes } from "./openNotes.ts";

let folder: string;
const showInFolder = vi.fn(async (_path: string) => {});
/**
 * Called again without `end` before it, this is a start after a power cut: only what is on the
 * disk counts.
 */
const start = () =>
  openNotes({ folder, system: { showInFolder } as Partial<Host["system"]>, log: () => {} } as Host);

beforeEach(async () => {
  vi.clearAllMocks();
  folder = await mkdtemp(join(tmpdir(), "ruvel-notes-"));
  // Vitest runs a function that `beforeEach` returns after the test.
  return () => rm(folder, { recursive: true, force: true });
});

/**
 * Each window has a `tell` of its own, so a test can see which of them heard of a save.
 */
function newWindow() {
  const closing = new AbortController();
  return {
    closed: closing.signal,
    frontAt: 0,
    tell: vi.fn(),
    server: async () => null,
    closing,
  };
}

const json = (value: unknown) => Buffer.from(JSON.stringify(value));
const fileOf = (name = "workspace.json", key = "ann") => join(folder, "workspaces", key, name);
const readJson = async (path: string) => JSON.parse(await readFile(path, "utf8")) as unknown;

/** As the page puts it together. */
async function joined({ whole, changes, trail }: StoredFiles): Promise<unknown> {
  // `whole` is null when nothing is stored, and undefined when the window said that it knows the
  // whole already.
  return withChanges(whole ? await readJson(whole.path) : whole, trail[0], changes);
}

const long = Array.from({ length: 50 }, (_, number) => ({ id: `p${number}`, text: "Some words that stay" }));
/**
 * `pages("1")` has 51 entries: the fifty that stay and one with the id "1".
 */
const pages = (...ids: string[]) => ({ pages: [...long, ...ids.map((id) => ({ id }))] });
/**
 * Fails at once when there is no patch, instead of handing nothing on to `saveChanges`.
 */
const patch = (whole: string, save: string, before: unknown, after: unknown) =>
  changesSince({ save: whole, value: before }, save, after) ?? expect.fail("There is no patch");

test("what changed lies beside the whole, outlasts a power cut, and becomes part of it in the end", async () => {
  const notes = (await start()).connect(newWindow());
  expect(await notes.load("ann", [])).toEqual({ trail: [], whole: null, left: [], pictures: {} });
  expect(await notes.save("ann", json(pages()), ["a"])).toBe(true);
  expect(await notes.saveChanges("ann", patch("a", "b", pages(), pages("1")), ["b", "a"])).toBe(true);
  // The whole is untouched so far: the change lies in the file beside it.
  expect(await readJson(fileOf())).toEqual(pages());

  const later = await start();
  const again = later.connect(newWindow());
  const stored = await again.load("ann", []);
  expect([stored.trail[0], await joined(stored)]).toEqual(["b", pages("1")]);
  // "a" is the save of the whole, so a window that knows it gets only the changes.
  expect((await again.load("ann", ["a"])).whole).toBeUndefined();
  // The patch starts from "a" again, not from "b": there is one file of changes, always against
  // the whole, and each save replaces it. Only the trail shows that "c" goes on from "b".
  expect(await again.saveChanges("ann", patch("a", "c", pages(), pages("2")), ["c", "b"])).toBe(true);
  await later.end?.();
  expect(await readJson(fileOf())).toEqual(pages("2"));
  expect(await readdir(join(folder, "workspaces/ann"))).not.toContain("workspace.changes.json");
});

test("changes of another whole are left out: somebody has put a copy back", async () => {
  const notes = (await start()).connect(newWindow());
  await notes.save("ann", json(pages()), ["a"]);
  await notes.saveChanges("ann", patch("a", "b", pages(), pages("1")), ["b", "a"]);
  // Written past the program, so the hash in the file of changes no longer fits this whole.
  await writeFile(fileOf(), json({ pages: ["from a copy"] }));
  const stored = await (await start()).connect(newWindow()).load("ann", []);
  expect(await joined(stored)).toEqual({ pages: ["from a copy"] });
});

test("a copy that is put back while the program runs counts, and nothing older is put into it", async () => {
  const notes = (await start()).connect(newWindow());
  await notes.save("ann", json(pages()), ["a"]);
  await notes.saveChanges("ann", patch("a", "b", pages(), pages("1")), ["b", "a"]);
  // The other size and time give the file another mark, so the next call looks at the disk afresh
  // and gives the whole a new name.
  await writeFile(fileOf(), json(pages("from a copy")));
  // The patch is for "a", which is no longer the name of the whole.
  expect(await notes.saveChanges("ann", patch("a", "c", pages(), pages("2")), ["c", "b"])).toBe(false);
  // The new name is neither "a" nor "b", so the whole is handed out again.
  const stored = await notes.load("ann", ["a", "b"]);
  expect(await joined(stored)).toEqual(pages("from a copy"));
  await notes.reveal("ann");
  expect(await readJson(fileOf())).toEqual(pages("from a copy"));
});

test("notes that vanish while a window shows them are written whole again by its next save", async () => {
  const notes = (await start()).connect(newWindow());
  await notes.save("ann", json(pages()), ["a"]);
  await rm(fileOf());
  // A patch needs a whole to lie beside, and there is none.
  expect(await notes.saveChanges("ann", patch("a", "b", pages(), pages("1")), ["b", "a"])).toBe(false);
  // The trail outlives the file. Without it the window could not prove that its next save goes on
  // from "a".
  expect(await notes.trailOf("ann")).toEqual(["a"]);
  expect(await notes.save("ann", json(pages("1")), ["b", "a"])).toBe(true);
  expect(await readJson(fileOf())).toEqual(pages("1"));
});

test("a save that does not go on from the stored state writes nothing; other windows hear of those that do", async () => {
  const room = await start();
  const [one, other] = [newWindow(), newWindow()];
  const [here, there] = [room.connect(one), room.connect(other)];
  await here.save("ann", json(pages()), ["a"]);
  await Promise.all([here.load("ann", []), there.load("ann", [])]);
  // All three start before any has ended, yet they run one after another. The first makes "b" the
  // stored state, so the other two, written on "a", come too late.
  const saves = [
    here.saveChanges("ann", patch("a", "b", pages(), pages("here")), ["b", "a"]),
    there.saveChanges("ann", patch("a", "c", pages(), pages("there")), ["c", "a"]),
    there.save("ann", json(pages("there")), ["c", "a"]),
  ];
  expect(await Promise.all(saves)).toEqual([true, false, false]);
  // Told once, for the one save that was stored. The window that made it hears nothing.
  expect(other.tell.mock.calls).toEqual([["workspaceChanged", "ann"]]);
  expect(one.tell).not.toHaveBeenCalled();
  expect(await joined(await there.load("ann", []))).toEqual(pages("here"));
});

test("what closing windows leave waits for the next one, which knows what it was written on", async () => {
  const room = await start();
  const [here, there] = [room.connect(newWindow()), room.connect(newWindow())];
  await here.save("ann", json(pages()), ["a"]);
  await there.saveChanges("ann", patch("a", "b", pages(), pages("there")), ["b", "a"]);
  await here.leave("ann", "left_1", "first words");
  await there.leave("ann", "left_2", "last words");
  // The end takes "b" into the whole. As words are still waiting, a file of changes with an empty
  // patch keeps the names, or the next start would invent one and the trail below would be lost.
  await room.end?.();

  const notes = (await start()).connect(newWindow());
  const stored = await notes.load("ann", []);
  expect(stored).toMatchObject({
    trail: ["b", "a"],
    left: [
      { save: "left_1", text: "first words" },
      { save: "left_2", text: "last words" },
    ],
  });
  // Left words come first, the newest in front, although `load` gives the oldest first.
  expect(await notes.trailOf("ann")).toEqual(["left_2", "left_1", "b", "a"]);
  const joined = ["c", "left_1+b", "left_1", "b", "a"];
  // Nobody left "left_3", so this trail does not go on from the stored state, even though it names
  // "b".
  expect(await notes.save("ann", json(pages("joined")), ["c", "left_3", "b"])).toBe(false);
  // Names "left_1" but not "left_2", so only the first is forgotten.
  expect(await notes.save("ann", json(pages("joined")), joined)).toBe(true);
  const next = (await start()).connect(newWindow());
  const { left, trail } = await next.load("ann", []);
  expect(left).toMatchObject([{ save: "left_2" }]);
  // Storing a whole removes the file that held the names, so this start has made up a new one. It
  // must be read from the trail; "c" would not fit.
  const [whole = ""] = trail;
  const changes = patch(whole, "d", pages("joined"), pages("joined", "last"));
  expect(await next.saveChanges("ann", changes, ["d", "left_2", whole])).toBe(true);
  expect((await (await start()).connect(newWindow()).load("ann", [])).left).toEqual([]);
});

test("deleted notes do not come back with a closing window, nor leave anything behind", async () => {
  const notes = (await start()).connect(newWindow());
  await notes.save("ann", json(pages()), ["a"]);
  await notes.save("ann", null);
  // Refused, as is the `saveLast` after it: the window closes with notes that were deleted
  // meanwhile.
  await notes.leave("ann", "b", "{}");
  await notes.saveLast("ann", ["b", "a"], "{}");
  expect(await readdir(join(folder, "workspaces"))).toEqual([]);
  // Loading ends the deleted state, so the `saveLast` below is wanted again and writes.
  expect((await notes.load("ann", [])).whole).toBeNull();
  await notes.saveLast("ann", ["c"], "{}");
  expect(await readJson(fileOf())).toEqual({});
});

test("each day begins with a copy of the notes, and seven of them stay", async () => {
  // Only the date is false. Timers stay real, so the work on the disk goes on as usual.
  vi.useFakeTimers({ toFake: ["Date"] });
  try {
    const room = await start();
    const notes = room.connect(newWindow());
    for (let day = 1; day <= 10; day++) {
      // Months count from 0, so 2 is March. Noon keeps the day the same in local time.
      vi.setSystemTime(new Date(2026, 2, day, 12));
      // Without a trail a save is not compared with the stored state.
      await notes.save("ann", json({ day }));
      await notes.save("ann", json({ day, evening: true }));
      await notes.save("ann-cloud", json({ day }));
    }
    const copies = (await readdir(join(folder, "workspaces/ann"))).filter(
      (name) => name !== "workspace.json",
    );
    // The first day gets its copy at its second save, as nothing was there before the first. On
    // the 10th the copies of the 3rd to the 9th exist; the new one makes eight, so the 3rd goes
    // and the 4th to the 10th stay.
    expect(copies).toEqual(
      Array.from({ length: 7 }, (_, day) => `2026-03-${`${day + 4}`.padStart(2, "0")}.json`),
    );
    // Copied before the first save of the 10th, so it holds the evening of the 9th.
    expect(await readJson(fileOf("2026-03-10.json"))).toEqual({ day: 9, evening: true });
    expect(await readdir(join(folder, "workspaces/ann-cloud"))).toEqual(["workspace.json"]);
  } finally {
    vi.useRealTimers();
  }
});

test("pictures are stored under their own hash, found with the notes, and go once nothing names them", async () => {
  const room = await start();
  const notes = room.connect(newWindow());
  const [used, unused, fresh] = ["used", "unused", "fresh"].map((text) => {
    // The hash is taken of the whole data URL as text, not of the bytes of the picture.
    const dataUrl = `data:image/png;base64,${btoa(text)}`;
    return { dataUrl, hash: createHash("sha256").update(dataUrl).digest("hex") };
  }) as [
    { dataUrl: string; hash: string },
    { dataUrl: string; hash: string },
    { dataUrl: string; hash: string },
  ];
  for (const { hash, dataUrl } of [used, unused, fresh]) await notes.putMedia(hash, Buffer.from(dataUrl));
  // The content must match the hash that it is stored under.
  await expect(notes.putMedia(used.hash, Buffer.from("data:other"))).rejects.toThrow();
  await expect(notes.hasMedia("../../etc/passwd")).rejects.toThrow(desktopFailures.refused.message);

  // Has the form of a hash, but no picture belongs to it, so `load` leaves it out.
  const lost = "1".repeat(64);
  await notes.save("ann", json({ cover: `norvi-media:${used.hash}`, text: `norvi-media:${lost}` }), ["a"]);
  const { pictures } = await notes.load("ann", []);
  expect(Object.keys(pictures)).toEqual([used.hash]);
  expect(await readFile(pictures[used.hash]?.path ?? "", "utf8")).toBe(used.dataUrl);

  // Makes these two look very old. The third keeps its present time, which is why it stays
  // although nothing names it.
  for (const { hash } of [used, unused]) await utimes(join(folder, "media", hash.slice(0, 2), hash), 1, 1);
  await room.end?.();
  expect(await Promise.all([used, unused, fresh].map(({ hash }) => notes.hasMedia(hash)))).toEqual([
    true,
    false,
    true,
  ]);
});

test("notes that cannot be read are an error and stay as they are, and their folder can be shown", async () => {
  const notes = (await start()).connect(newWindow());
  // A folder in place of the file: it is there, but reading it fails.
  await mkdir(fileOf(), { recursive: true });
  await expect(notes.load("ann", [])).rejects.toThrow();
  // The wrapper turns an error thrown at once into a rejection, so both kinds count.
  for (const key of ["../ann", "a/b", "", "a.b"])
    await expect((async () => notes.load(key, []))()).rejects.toThrow();
  await notes.save("Ann", json({}));
  // The capital letter becomes its code, 0x41, so "Ann" and "ann" stay apart even on disks that
  // ignore case.
  expect(await readdir(join(folder, "workspaces"))).toContain("%41nn");
  await cp(fileOf("workspace.json", "%41nn"), fileOf("broken.json", "%41nn"));
  await notes.reveal("Ann");
  expect(showInFolder).toHaveBeenCalledWith(fileOf("workspace.json", "%41nn"));
});
