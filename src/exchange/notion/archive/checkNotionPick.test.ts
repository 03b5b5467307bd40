/*
 * Checks what is said of a pick before its import, mostly on small archives packed in memory.
 * Picked files are built from plain names and contents and go through listPickedFiles into
 * checkNotionPick, as a real pick would. The later tests call the helpers below it directly: the
 * list of entries, the search for gaps, the counting and the sentences.
 */
import { expect, test } from "vitest";
import { joinBytes } from "../../../model/bytes.ts";
import { inPieces, packArchive } from "./archiveFixture.ts";
import { checkNotionPick } from "./checkNotionPick.ts";
import { missingParts, summarizeEntries } from "./entryCensus.ts";
import { archiveStopMessage, formatImportSize } from "./importTexts.ts";
import { listZipEntries } from "./listZipEntries.ts";
import { listPickedFiles } from "./pickedFiles.ts";
import { probeDownloadGaps } from "./probeDownloadGaps.ts";
import { readZipStream } from "./readZipStream.ts";

type Content = string | Uint8Array<ArrayBuffer> | readonly string[];

/** A picked file; a list of names stands for an archive of these entries. */
function picked(path: string, content: Content): File {
  // Text and bytes become the file as they are. Only a list of names is packed, so "Rar!" stays a
  // file that is no archive.
  const isList = typeof content !== "string" && !(content instanceof Uint8Array);
  const bytes = isList ? packArchive(content.map((name) => ({ path: name, content: "text" }))) : content;
  const file = new File([bytes], path.slice(path.lastIndexOf("/") + 1));
  // webkitRelativePath is a getter without a setter on File, so the folder path has to be defined
  // on the object itself. A bare file name leaves it empty, as for a file picked outside a folder.
  return Object.defineProperty(file, "webkitRelativePath", { value: path.includes("/") ? path : "" });
}

/** The name of a page as Notion writes it. */
const md = `a ${"0a".repeat(16)}.md`;

const check = (files: Record<string, Content>) =>
  checkNotionPick(listPickedFiles(Object.entries(files).map(([path, content]) => picked(path, content))));

/**
 * 251 is prime, so the values run through 0 to 250 before they repeat. At most one byte in 251 is
 * zero, and no stretch of it can pass for empty space.
 */
const noise = Uint8Array.from({ length: 400_000 }, (_, index) => (index * 7919) % 251);
/**
 * The picture is stored unpacked, which keeps the archive above 400,000 bytes. A cut at 300,000
 * therefore falls inside the picture and takes the list of entries at the end with it.
 */
const big = packArchive([
  { path: md, content: "# A" },
  { path: "b.png", content: noise, isStored: true },
]);

test.each<[string, Record<string, Content>, string[]]>([
  ["nothing", {}, ["block: Nothing picked"]],
  ["an archive", { "e.zip": [md, "a/b.png"] }, []],
  ["a download under way", { "e.zip.crdownload": [md] }, ["block: Still downloading"]],
  ["an empty file", { "e.zip": "" }, ["block: The file is empty"]],
  ["an error page", { "e.zip": "\n <!DOCTYPE html>" }, ["block: This is a web page, not an export"]],
  ["an archive of nothing", { "e.zip": [] }, ["block: The zip is empty"]],
  ["another file", { "e.zip": "Rar!" }, ["block: Not a .zip file"]],
  ["an HTML export", { "e.zip": ["a.html", "a.png"] }, ["block: This is an HTML export"]],
  ["plain Markdown", { "f/a.md": "# A", "f/b/c.md": "" }, ["warn: This does not look like a Notion export"]],
  ["a table that nobody exported", { "e.zip": ["bank.csv"] }, ["block: No Notion pages inside"]],
  ["a database alone", { "e.zip": [md.replace("md", "csv")] }, []],
  ["pictures", { "e.zip": ["a.png"] }, ["block: No Notion pages inside"]],
  ["a database without its plain file", { "e.zip": ["T_all.csv"] }, ["block: No Notion pages inside"]],
  ["a cut archive", { "e.zip": big.slice(0, 300_000) }, ["warn: The end of the file is missing"]],
  ["an archive packed again", { "e.zip": ["Export.zip"] }, []],
  ["inner parts without one", { "e.zip": ["x-Part-1.zip", "x-Part-3.zip"] }, ["warn: Parts are missing"]],
  ["the first part alone", { "e-Part-1.zip": [md] }, ["warn: Only one part"]],
  ["the second part alone", { "e-Part-2.zip": [md] }, ["warn: Parts are missing"]],
  ["parts, one with pictures only", { "e-Part-1.zip": ["a.png"], "e-Part-2.zip": [md] }, []],
  ["a folder without pages", { "f/a.html": "", "f/a.png": "" }, ["block: No Notion pages in this folder"]],
  [
    "a folder with attached files",
    { [`f/${md}`]: "# A", "f/a/b.zip": ["c.js"], "f/a/c.tmp": "", "f/.DS_Store": "" },
    [],
  ],
])("picking %s", async (_, files, issues) => {
  const result = await check(files);
  // The whole list is compared in order, so an empty one means that the pick raises no issue.
  expect(result.issues.map(({ level, title }) => `${level}: ${title}`)).toEqual(issues);
});

test("a file with empty space tells how much of it arrived, and what it holds", async () => {
  const gap = new Uint8Array(4_000_000);
  // Ten times 400,000 bytes of noise stand before 4,000,000 zeros, so about half of the file holds
  // data. The list of entries follows the zeros and is intact.
  const archive = packArchive([
    { path: md, content: "# A" },
    { path: "b.mp4", content: joinBytes(...Array(10).fill(noise), gap), isStored: true },
  ]);
  const { arrived, contents, issues } = await check({ "e.zip": archive });
  expect(arrived).toBeCloseTo(0.5, 1);
  // The video counts although half of it is empty, since the counts come from the names in the
  // list.
  expect(contents).toEqual({ pages: 1, databases: 0, images: 0, videos: 1, named: 1 });
  expect(issues.map(({ title }) => title)).toEqual(["The download did not finish"]);
  const { firstGap } = await probeDownloadGaps(new Blob([archive]));
  // The gap begins a little after 4,000,000, behind the headers and the first page. The place
  // found may be up to 65,536 bytes before that mark or 1,100,000 after it.
  expect(firstGap - 4_000_000).toBeGreaterThan(-65_536);
  expect(firstGap - 4_000_000).toBeLessThan(1_100_000);
});

test("several archives are counted together", async () => {
  const { contents, parts, totalBytes } = await check({
    "e-Part-1.zip": ["a.md", "T.csv", "T_all.csv", "T/r.md"],
    "e-Part-2.zip": ["b.MD", "b/c.JPEG", "b/"],
  });
  // The pages are a.md, T/r.md and b.MD. T_all.csv adds no second database beside T.csv, and the
  // folder b/ counts as nothing.
  expect(contents).toEqual({ pages: 3, databases: 1, images: 1, videos: 0, named: 0 });
  expect(parts).toEqual([1, 2]);
  expect(totalBytes).toBeGreaterThan(400);
});

test("entries are listed behind the longest comment, and by the records of large archives", async () => {
  const archive = packArchive([{ path: "a\\b.md", content: "" }]);
  // Without a comment the end record is 22 bytes long. slice copies them, so end.buffer below
  // begins with the record; subarray would give the buffer of the whole archive.
  const end = archive.slice(-22);
  // The length of a comment is kept in two bytes, so 65,535 is the most it can be. One byte more
  // behind the archive and the end record is no longer found.
  const comment = new Uint8Array(65_535);
  expect(await listZipEntries(new Blob([archive, comment]))).toEqual(["a/b.md"]);
  expect(await listZipEntries(new Blob([archive, comment, "x"]))).toBeNull();
  expect(await listZipEntries(new Blob([archive.slice(0, -1)]))).toBeNull();

  const body = archive.slice(0, -22);
  const [size, offset] = [
    new DataView(end.buffer).getUint32(12, true),
    new DataView(end.buffer).getUint32(16, true),
  ];
  // The 64-bit end record. Only the lower half of each number is written; the upper half stays
  // zero, which is right for little-endian values this small.
  const record = new DataView(new ArrayBuffer(56));
  record.setUint32(0, 0x06064b50, true);
  for (const [at, value] of [
    [32, 1],
    [40, size],
    [48, offset],
  ] as const)
    record.setUint32(at, value, true);
  const locator = new DataView(new ArrayBuffer(20));
  locator.setUint32(0, 0x07064b50, true);
  // The record is joined on right behind the body, so the body's length is where it starts.
  locator.setUint32(8, body.length, true);
  // Counts, size and offset are filled with ones, the ZIP sign that the real values stand in the
  // 64-bit record.
  const unsaid = end.slice().fill(0xff, 8, 20);
  expect(await listZipEntries(new Blob([body, record, locator, unsaid]))).toEqual(["a/b.md"]);
  // Position 0 holds the header of the first entry and not the 64-bit record, so the list is given
  // up.
  locator.setUint32(8, 0, true);
  expect(await listZipEntries(new Blob([body, record, locator, unsaid]))).toBeNull();
});

test("counts, sizes and sentences", async () => {
  // A slash at the end makes a folder, even of a.md/, so the video alone is counted.
  expect(summarizeEntries(["a/", "a.md/", "m.mov"])).toEqual({
    pages: 0,
    databases: 0,
    images: 0,
    videos: 1,
    named: 0,
  });
  // The highest number seen is taken as the last part: of 5 and 2, parts 1, 3 and 4 are missing.
  expect([missingParts([]), missingParts([5, 2])]).toEqual([[], [1, 3, 4]]);
  // Small sizes are raised to 1 MB, and one byte below 1024³ is still told in MB.
  expect([10, 1_073_741_823, 1_073_741_824].map(formatImportSize)).toEqual(["1 MB", "1024 MB", "1.0 GB"]);
  // With a descriptor the header gives zero for the sizes, so the length of this entry is not
  // known in advance.
  const archives = await readZipStream(
    inPieces(packArchive([{ path: "x/c.md", content: "", method: 12, descriptor: "signed" }])),
    async () => {},
  );
  expect(archiveStopMessage({ archives })).toBe("Unknown compression (method 12) while reading “c.md”.");
  expect(
    archiveStopMessage({ archives: await readZipStream(inPieces(new Uint8Array(0)), async () => {}) }),
  ).toBe("The download ends early. Everything before that point came in.");
});
