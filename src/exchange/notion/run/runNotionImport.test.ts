/*
 * Runs whole imports on small archives and folders made in memory, and compares the pages, counts
 * and report with what went in. Files pass through `picked` and `run`, whose stores put a file's
 * content into the reference they return, so a test can tell from the result which bytes arrived.
 * Tests replace single options to make stores fail, hang or count. The last test calls the
 * gathering functions directly, with limits of about a hundred bytes.
 */
import fc from "fast-check";
import { expect, test } from "vitest";
import type { Bytes } from "../../../model/bytes.ts";
import { type PackedEntry, packArchive } from "../archive/archiveFixture.ts";
import { listPickedFiles } from "../archive/pickedFiles.ts";
import { sampleExport, sampleExportParts } from "../sampleExportFixture.ts";
import { gatherBytes, gatherFile } from "./readPieces.ts";
import { type ImportProgress, type RunOptions, runNotionImport } from "./runNotionImport.ts";

const page = (path: string, content = "# Page"): PackedEntry => ({ path, content });

/**
 * A path with a slash passes for a file from a picked folder, one without for a file picked by
 * itself. "Export/Home.md" gets the name "Home.md" and keeps the whole path in
 * `webkitRelativePath`, which the File constructor cannot set; "e.zip" gets an empty one.
 */
function picked(path: string, content: Bytes | string): File {
  const file = new File([content], path.slice(path.lastIndexOf("/") + 1));
  return Object.defineProperty(file, "webkitRelativePath", { value: path.includes("/") ? path : "" });
}

/** Imports files; pictures and files are stored under their own content. */
function run(files: Record<string, Bytes | string>, options: Partial<RunOptions> = {}) {
  return runNotionImport({
    sources: listPickedFiles(Object.entries(files).map(([path, content]) => picked(path, content))),
    storeImage: async (picture) => `data:image/png;base64,${await picture.text()}`,
    storeFile: async (file) => ({ fileId: await file.text(), size: file.size }),
    signal: new AbortController().signal,
    onProgress: () => {},
    ...options,
  });
}

const textOf = (value: unknown) => JSON.stringify(value);

test("an archive, its parts and the unzipped folder give the same pages", async () => {
  const entries = sampleExport();
  const folder = Object.fromEntries(
    entries.map(({ path, content }) => [`Export/${path}`, content as Bytes | string]),
  );
  const imports = await Promise.all([
    run({ "e.zip": packArchive(entries) }),
    run({ "e.zip": packArchive(sampleExportParts()) }),
    run(folder),
  ]);
  const summaries = imports.map(({ result, report }) => ({
    titles: Object.values(result.pages)
      .map(({ title }) => title)
      .sort(),
    counts: [result.databases, result.records, result.images, result.files],
    left: [report.skipped, report.notStored, report.unplaced],
  }));
  // Three equally empty imports would pass the comparisons below, so the first is checked by
  // itself.
  expect(summaries[0]?.titles.length).toBeGreaterThan(3);
  expect(summaries[0]?.left).toEqual([[], [], 0]);
  expect(summaries[1]).toEqual(summaries[0]);
  expect(summaries[2]).toEqual(summaries[0]);
});

test("every file is on a page or in the report", async () => {
  const { result, report } = await run(
    {
      "e.zip": packArchive([
        page("Home.md"),
        { path: "Home/a.png", content: "cat" },
        { path: "Home/b.png", content: "no picture" },
        { path: "Home/c.mp4", content: "film" },
        { path: "Home/d.mp4", content: "fails" },
        { path: "Home/e.mp4", content: "odd", method: 12, isStored: true },
        { path: "Home/.DS_Store", content: "view" },
        { path: "Home/f.HEIC", content: "fails" },
        { path: "Home/long.md", content: "x".repeat(17_000_000) },
      ]),
    },
    {
      storeImage: async (picture) =>
        (await picture.text()) === "cat" ? "data:image/png;base64,Y2F0" : { skipped: "Not a picture" },
      storeFile: async (file) => {
        // A store that throws does not end the import: the file is reported as one that could not
        // be saved.
        if ((await file.text()) === "fails") throw new Error("broken");
        return { fileId: "film", size: file.size };
      },
    },
  );
  expect([result.images, result.files]).toEqual([1, 1]);
  // The order counts: groups stand as they first occurred, and unreadable entries are added only
  // after all sources are read, so the second video group comes last. `long.md` has 17,000,000
  // bytes, above the 16,777,216 allowed for one text. `.DS_Store` is in no group, and one more
  // group would fail the match.
  expect(report).toMatchObject({
    notStored: [{ reason: "Not a picture", count: 1 }],
    skipped: [
      { kind: "video", reason: "Could not be saved", count: 1 },
      { kind: "picture in a format browsers cannot show", reason: "Could not be saved", count: 1 },
      { kind: "page", reason: "More text than Ruvel can bring in at once", count: 1 },
      { kinds: "videos", reason: "Packed in a way Ruvel cannot read", count: 1 },
    ],
    incomplete: false,
  });
});

test("a table that somebody attached stays a file, byte for byte, and a database is told by its rows", async () => {
  // A lone 0xfc is not valid UTF-8, so decoding this table and encoding it again would change it.
  // Only untouched bytes pass the comparison below.
  const bank = Uint8Array.from([...new TextEncoder().encode("01.02.2024;REWE;-12,50\n"), 0xfc]);
  const own = "f/Home/Konto-550e8400-e29b-41d4-a716-446655440000.csv";
  const stored: Record<string, Bytes> = {};
  const files = {
    "f/Home.md": "# Home\n\n[bank](Home/bank.csv)",
    "f/Home/bank.csv": bank,
    [own]: "a;b",
    "f/Home/Log.csv": "Name\nDay",
    "f/Home/Log/Day.md": "# Day",
    "f/Home/Plan.csv": "Name\na",
    "f/Home/Plan_all.csv": "Name\na\nb",
    [`f/Home/Tasks ${"0a".repeat(16)}.csv`]: "Name\nx",
  };
  const storeFile: RunOptions["storeFile"] = async (file, path) => {
    stored[path] = new Uint8Array(await file.arrayBuffer());
    return { fileId: path, size: file.size };
  };
  const { result, report } = await run(files, { storeFile });
  expect(stored).toEqual({ "f/Home/bank.csv": bank, [own]: new TextEncoder().encode("a;b") });
  // The databases are Log with the row Day, Plan with a and b, and Tasks with x: three, with four
  // records. The other two tables are the files.
  expect(result).toMatchObject({ databases: 3, records: 4, files: 2 });
  expect(result.pages[result.rootPageId]?.blocks[0]).toMatchObject({ type: "file", name: "bank.csv" });
  expect(report.skipped).toEqual([]);
  // `run` spreads the options last, so an explicit undefined removes its default store. Both
  // attached tables are then left out for the same reason, and share one group with a count of 2.
  const without = await run(files, { storeFile: undefined });
  expect(without.report.skipped).toMatchObject([{ kind: "document", count: 2 }]);
});

test("a cut archive gives what came before, and names what was cut", async () => {
  // Stored without compression, the 1000 bytes reach well past the cut at 500, so the cut falls
  // inside the PDF and after the page.
  const archive = packArchive([page("A.md"), { path: "A/b.pdf", content: "x".repeat(1000), isStored: true }]);
  const { result, report } = await run({ "e.zip": archive.slice(0, 500) });
  // The title comes from the heading "# Page", not from the name `A.md`.
  expect(Object.values(result.pages).map(({ title }) => title)).toEqual(["Page"]);
  expect(report).toMatchObject({
    incomplete: true,
    skipped: [{ kind: "document", reason: "Only a part of it was in the download", count: 1 }],
  });
});

test("whatever is missing or damaged, what came before is imported", async () => {
  const pages = Array.from({ length: 12 }, (_, index): PackedEntry => {
    const inner = { path: `Page ${index}.md`, content: `# Page ${index}\n${"text ".repeat(index * 30)}` };
    // Entries 0, 4 and 8 are archives within the archive, and of these only 4 is stored
    // uncompressed. Damage thus also meets nested parts of both sorts.
    return index % 4 ? inner : { path: `x-Part-${index + 1}.zip`, content: [inner], isStored: index % 8 > 0 };
  });
  const whole = packArchive(pages);
  /** Where the entries end, one after the other: there the list begins of an archive with no more than these. */
  const ends = pages.map((_, index) => {
    const part = packArchive(pages.slice(0, index + 1));
    // A ZIP archive without a comment closes with a record of 22 bytes, and the offset of its list
    // is the little-endian number 6 bytes before the end. This holds only while `part` fills its
    // whole buffer.
    return new DataView(part.buffer).getUint32(part.length - 6, true);
  });
  // Null cuts the archive at `at`; otherwise up to 40 bytes are overwritten from there.
  const damage = fc.record({
    at: fc.nat(whole.length - 1),
    bytes: fc.oneof(fc.uint8Array({ minLength: 1, maxLength: 40 }), fc.constant(null)),
  });
  await fc.assert(
    fc.asyncProperty(damage, async ({ at, bytes }) => {
      const archive = bytes ? whole.slice() : whole.slice(0, at);
      // `set` throws when the bytes would run past the end, so they are shortened: at the last
      // position only one is written.
      if (bytes) archive.set(bytes.subarray(0, whole.length - at), at);
      // `end` is the first byte after an entry, so an entry ending exactly at the damage is still
      // whole.
      const before = ends.filter((end) => end <= at).length;
      const titles = await run({ "e.zip": archive }).then(
        ({ result }) => Object.values(result.pages).map(({ title }) => title),
        (error: Error) => {
          // Refusing is right only when no page came through. The empty list then fails below if a
          // whole entry lay before the damage.
          expect(error.message).toMatch(/^No Notion pages or databases found\./);
          return [];
        },
      );
      // Pages after the damage may survive as well, so more titles than these are allowed.
      expect(titles).toEqual(
        expect.arrayContaining(pages.slice(0, before).map((_, index) => `Page ${index}`)),
      );
    }),
    { numRuns: 150 },
  );
});

test("files of one path in two archives are both kept, the same file once", async () => {
  const one = [page("A.md", "# One"), { path: "A/x.png", content: "1" }];
  const two = [page("a.md", "# Two"), { path: "A/x.png", content: "2" }];
  const { result } = await run({
    "1.zip": packArchive(one),
    "2.zip": packArchive(two),
    "3.zip": packArchive(one),
  });
  const titles = Object.values(result.pages).map(({ title }) => title);
  expect(titles.sort()).toEqual(["Notion import", "One", "Two"]);
  // The pictures are "1", "2" and "1" again under one path: the repeated one is not counted.
  expect(result.images).toBe(2);
  expect(textOf(result.pages)).toContain("base64,2");
});

test("names that objects have by themselves are ordinary names", async () => {
  // On a plain object, assigning to `__proto__` sets the prototype and adds no entry, and
  // `constructor` is found without being added.
  const { result } = await run({
    "e.zip": packArchive([page("__proto__.md", "Text"), { path: "__proto__/constructor", content: "c" }]),
  });
  expect([Object.values(result.pages).map(({ title }) => title), result.files]).toEqual([["__proto__"], 1]);
});

test("four are stored at once, and progress says how far it is", async () => {
  let [running, most] = [0, 0];
  const steps: ImportProgress[] = [];
  const pictures = Array.from({ length: 20 }, (_, index) => ({
    path: `A/${index}.png`,
    content: `${index}`,
  }));
  const archive = packArchive([page("A.md"), ...pictures]);
  const { result } = await run(
    { "e.zip": archive },
    {
      storeImage: async (picture, path) => {
        most = Math.max(most, ++running);
        // "A/0.png" has 7 characters and takes 10 ms, "A/10.png" has 8 and takes 1 ms. Later
        // pictures overtake earlier ones, so the order checked below cannot come from the order of
        // storing.
        await new Promise((resolve) => setTimeout(resolve, path.length % 2 ? 10 : 1));
        running--;
        return `data:image/png;base64,${await picture.text()}`;
      },
      onProgress: (progress) => steps.push(progress),
    },
  );
  expect(most).toBe(4);
  const [first] = Object.values(result.pages);
  const names = first?.blocks.map((block) => (block.type === "image" ? block.fileName : ""));
  expect(names).toEqual(pictures.map((_, index) => `${index}.png`));
  expect(steps[0]).toMatchObject({ phase: "reading", totalBytes: archive.length });
  // The step to building is reported even within the interval that holds back other reports, and
  // only once nothing is being stored, so its counts are final.
  expect(steps.at(-1)).toMatchObject({ phase: "building", pages: 1, images: 20, files: 0 });
});

test("cancelling ends the import at once, also while uploads hang", async () => {
  const cancelling = new AbortController();
  const pictures = Array.from({ length: 9 }, (_, index) => ({ path: `A/${index}.png`, content: "" }));
  const importing = run(
    { "e.zip": packArchive([page("A.md"), ...pictures]) },
    {
      signal: cancelling.signal,
      storeImage: () => {
        setTimeout(() => cancelling.abort(), 20);
        // This never settles. Four such uploads fill all places and the fifth picture waits for
        // room, so only the signal can end the import.
        return new Promise(() => {});
      },
    },
  );
  await expect(importing).rejects.toMatchObject({ name: "AbortError" });
});

test("an export without pages is refused in a sentence", async () => {
  await expect(run({ "e.zip": packArchive([{ path: "a.png", content: "" }]) })).rejects.toThrow(
    "No Notion pages or databases found.",
  );
});

test("what is too large is read to its end, and not kept", async () => {
  let read = 0;
  // The counter lives outside the generator and goes up only when the reader asks for more after a
  // piece. Stopping at the tenth piece, where 100 bytes pass the limit of 99, would leave it at 9.
  async function* pieces() {
    for (; read < 10; read++) yield new Uint8Array(10);
  }
  expect(await gatherFile(pieces(), "", 99)).toMatchObject({ skipped: expect.stringContaining("512 MB") });
  expect(read).toBe(10);
  read = 0;
  // The limit itself is still allowed: 100 bytes fit into 100.
  expect(await gatherFile(pieces(), "image/png", 100)).toMatchObject({
    content: { size: 100, type: "image/png" },
  });
  read = 0;
  expect(await gatherBytes(pieces(), 99)).toBeNull();
  expect(read).toBe(10);
});
