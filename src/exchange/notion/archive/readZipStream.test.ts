/*
 * Packs small archives in memory, feeds them to readZipStream in pieces of a chosen length, and
 * compares the files handed out and the reports with what went in. The first half covers the ways
 * to write an entry and archives within archives. The second half cuts, blanks or falsifies
 * archives, to make sure that files before the damage still arrive and that the report names the
 * reason. Most page texts repeat their path, so a mix-up of names and contents shows.
 */
import { expect, test } from "vitest";
import { type Bytes, joinBytes } from "../../../model/bytes.ts";
import { inPieces, type PackedEntry, packArchive } from "./archiveFixture.ts";
import type { ArchiveReport } from "./archiveReport.ts";
import { crc32 } from "./crc32.ts";
import { readZipStream } from "./readZipStream.ts";

const page = (path: string, content = `# ${path}`): PackedEntry => ({ path, content });
/**
 * Repeatable bytes that hardly compress, so that a cut at 100,000 still falls inside the packed
 * entry. The array keeps the lowest eight bits of each number: the first seed is 48,271, which
 * shifted by 8 gives the byte 188.
 */
const noise = (length: number): Bytes => {
  let seed = 1;
  return Uint8Array.from({ length }, () => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed >> 8;
  });
};

/** Reads an archive: its files in order with their texts, and its reports. */
async function read(archive: Bytes, { name = "export.zip", pieceLength = 65_536 } = {}) {
  const files: [string, string][] = [];
  const reports = await readZipStream(
    inPieces(archive, pieceLength),
    async ({ path, data }) => {
      const pieces: Bytes[] = [];
      for await (const piece of data) pieces.push(piece);
      files.push([path, new TextDecoder().decode(joinBytes(...pieces))]);
    },
    name,
  );
  // The outer archive's report comes first, because the reader adds it before it opens any archive
  // within.
  return { files, paths: files.map(([path]) => path), reports, report: reports[0] as ArchiveReport };
}

test("the checksum is that of ZIP archives, whole or in pieces", () => {
  // Nine bytes take both loops of crc32: two rounds of four and a single byte. Split after three,
  // the first call uses only the byte loop, and the second continues from its result.
  const bytes = new TextEncoder().encode("123456789");
  expect(crc32(bytes)).toBe(0xcbf43926);
  expect(crc32(bytes.subarray(3), crc32(bytes.subarray(0, 3)))).toBe(0xcbf43926);
});

// Pieces of 1 and 7 bytes cut through headers, names and descriptors, so the queue has to join
// them again.
test.each([1, 7, 65_536])(
  "every way to write an entry is read, in pieces of %i bytes",
  async (pieceLength) => {
    // A ZIP64 record with the number 1 and a length of 0. It holds no size, but its presence alone
    // marks the entry as ZIP64, which lets readDataDescriptor expect sizes of eight bytes.
    const sizes64 = new Uint8Array([1, 0, 0, 0]);
    const archive = packArchive([
      page("packed.md"),
      { ...page("stored.md"), isStored: true },
      { ...page("signed.md"), descriptor: "signed" },
      { ...page("bare.md"), descriptor: "bare" },
      { ...page("long.md"), descriptor: "long", extra: sizes64 },
      { ...page("empty.md", "") },
      { path: "folder/", content: "" },
      { path: "__MACOSX/._x-Part-1.zip", content: "no archive" },
      { path: "a\\b.md", content: "# a/b.md" },
      { path: "كتاب/日本.md", content: "# كتاب/日本.md", flags: 0 },
      { path: new Uint8Array([0xe9, 0x2e, 0x6d, 0x64]), content: "# é.md", flags: 0 },
    ]);
    const { files, reports } = await read(archive, { pieceLength });
    // A match becomes true, and anything else shows its path and text. The folder and the file
    // under __MACOSX are missing here since they are never handed out, though the report counts
    // them among its 11 entries.
    expect(files.map(([path, text]) => text === `# ${path}` || `${path}: ${text}`)).toEqual([
      ...Array(5).fill(true),
      "empty.md: ",
      ...Array(3).fill(true),
    ]);
    expect(reports).toEqual([
      {
        name: "export.zip",
        complete: true,
        entries: 11,
        checksumFailures: [],
        unreadable: [],
      },
    ]);
  },
);

test("parts and an archive at the top are read as archives, attached ones are files", async () => {
  const inner = [page("Inner.md"), { path: "Inner/source.zip", content: [page("lib.md")] }];
  const archive = packArchive([
    { path: "x/Export-Part-2.zip", content: inner },
    { path: "Packed again.zip", content: [page("Again.md")], isStored: true },
  ]);
  // The folder of the archive's own name goes before every path, and an inner archive adds its
  // own: x/Export-Part-2.zip puts its files under mine/x/. Inner/source.zip is neither at the top
  // nor a numbered part, so it stays a file.
  const { paths, reports } = await read(archive, { name: "mine/export.zip" });
  expect(paths).toEqual(["mine/x/Inner.md", "mine/x/Inner/source.zip", "mine/Again.md"]);
  expect(reports.map(({ name, entries }) => [name, entries])).toEqual([
    ["mine/export.zip", 2],
    ["mine/x/Export-Part-2.zip", 2],
    ["mine/Packed again.zip", 1],
  ]);
});

test("archives within archives are opened down to the fourth, the next is a file", async () => {
  let content: readonly PackedEntry[] = [page("Deepest.md")];
  // The last round is the outermost, so the archive holds 5.zip, that one 4.zip, and so on. With
  // the archive itself as the first level, 3.zip is the fourth, and 2.zip comes out as a file.
  for (let depth = 0; depth < 6; depth++) content = [{ path: `${depth}.zip`, content }];
  const { paths, reports } = await read(packArchive(content));
  expect([paths, reports.length]).toEqual([["2.zip"], 4]);
});

test("what nobody reads is read all the same, so that the next entry is found", async () => {
  const archive = packArchive([{ ...page("a.md"), crc: 1 }, page("b.md"), page("c.md")]);
  const seen: string[] = [];
  const [report] = await readZipStream(inPieces(archive, 10), async ({ path, data }) => {
    seen.push(path);
    // Leaving the loop early must not close the entry's stream. The reader drains the rest, which
    // also completes the checksum, so the wrong one of a.md is still noticed.
    for await (const _piece of data) break;
  });
  expect(seen).toEqual(["a.md", "b.md", "c.md"]);
  expect(report).toMatchObject({ complete: true, entries: 3, checksumFailures: ["a.md"] });
});

test("a fault of the reader's own passes through", async () => {
  const reading = readZipStream(inPieces(packArchive([page("a.md")])), async () => {
    throw new Error("cancelled");
  });
  await expect(reading).rejects.toThrow("cancelled");
});

const big = noise(200_000);
const [first, second] = [page("first.md"), { path: "x/second.png", content: big }];
const whole = packArchive([first, second, page("third.md")]);
const cutInSecond = whole.slice(0, 100_000);
/** Where the list of entries begins. */
const directoryAt = (archive: Bytes) => new DataView(archive.buffer).getUint32(archive.length - 6, true);
/**
 * An archive of the first entry alone has its directory exactly where that entry ends, which gives
 * the place to cut the larger one.
 */
const gapAfterFirst = joinBytes(whole.slice(0, directoryAt(packArchive([first]))), new Uint8Array(200_000));
const gapInSecond = whole.slice().fill(0, 50_000, 200_000);

// Each row holds a name, the archive, the paths that still arrive and the expected stop. A place
// is reported only if the damage lies within an entry whose header was read; a failure in the
// header itself, as with the password, has none. The archive inside is cut together with the outer
// one, so the outer report names Part-1.zip.
test.each<[string, Bytes, string[], ArchiveReport["stopped"]]>([
  ["cut within an entry", cutInSecond, ["first.md"], { reason: "truncated", at: "x/second.png" }],
  [
    "cut within an archive inside",
    packArchive([{ path: "Part-1.zip", content: [first, second] }]).slice(0, 30_000),
    ["first.md"],
    { reason: "truncated", at: "Part-1.zip" },
  ],
  [
    "without its list of entries",
    whole.slice(0, directoryAt(whole)),
    ["first.md", "x/second.png", "third.md"],
    { reason: "truncated" },
  ],
  [
    "empty behind an entry",
    gapAfterFirst,
    ["first.md"],
    { reason: "truncated", detail: "No file header where one was expected" },
  ],
  [
    "with a gap inside an entry",
    gapInSecond,
    ["first.md"],
    { reason: "truncated", at: "x/second.png", detail: "The download has an empty gap here" },
  ],
  [
    "that is none",
    new TextEncoder().encode("<html>The link has expired, ask for another one</html>"),
    [],
    { reason: "damaged", detail: "No file header where one was expected" },
  ],
  [
    "with a password",
    packArchive([first, { ...page("secret.md"), flags: 1 }]),
    ["first.md"],
    { reason: "unsupported", detail: "This archive is password-protected" },
  ],
  [
    "packed in an unknown way without sizes",
    packArchive([first, { ...page("c.md"), method: 12, descriptor: "signed" }]),
    ["first.md"],
    { reason: "unsupported", at: "c.md", detail: "Unknown compression (method 12)" },
  ],
])("an archive %s gives what came before, and says where it stopped", async (_, archive, paths, stopped) => {
  const { report, ...found } = await read(archive);
  expect(found.paths).toEqual(paths);
  // Only the fields given in a row are compared; a place or detail that a row leaves out is not
  // checked.
  expect(report).toMatchObject({ complete: false, stopped });
});

test("damage of an archive inside ends only that one", async () => {
  const part = packArchive([page("a.md"), page("b.md")]);
  // The shortened part is packed whole into a sound outer archive. Its reader keeps the failure in
  // its own report, and the outer one goes on to the second part.
  const archive = packArchive([
    { path: "Export-Part-1.zip", content: part.slice(0, 60) },
    { path: "Export-Part-2.zip", content: [page("c.md")] },
  ]);
  const { paths, reports } = await read(archive);
  expect(paths).toEqual(["a.md", "c.md"]);
  expect(reports.map(({ complete }) => complete)).toEqual([true, false, true]);
  expect(reports[1]?.stopped).toMatchObject({ reason: "truncated" });
});

test("zeros behind the end of an entry belong to the next one", async () => {
  const silence = new Uint8Array(400_000);
  const archive = packArchive([page("a.md"), { path: "x/silence.wav", content: silence, isStored: true }]);
  // One piece holds the entire archive, so the packed bytes of a.md arrive together with the
  // silence behind them. Looking for gaps before the end of a.md is found would take those zeros
  // for a broken download.
  const { report, paths } = await read(archive, { pieceLength: 1_000_000 });
  expect([report.complete, paths]).toEqual([true, ["a.md", "x/silence.wav"]]);
});

test("an entry packed in an unknown way is passed over and reported", async () => {
  const archive = packArchive([{ ...page("x/a.md"), method: 12, isStored: true }, page("b.md")]);
  // The entry has a known size, so its bytes can be skipped. It is listed as unreadable and not
  // counted in the entries.
  const { paths, report } = await read(archive, { name: "in/export.zip" });
  expect(paths).toEqual(["in/b.md"]);
  expect(report).toMatchObject({ complete: true, entries: 1, unreadable: ["in/x/a.md"] });
});
