/*
 * Checks the limits on what an archive may unpack to and how many entries it may have. The counts
 * belong to the Unpacking object, so the packed bytes go through it before the unpacked ones.
 */
import { expect, test } from "vitest";
import type { Bytes } from "../../../model/bytes.ts";
import { ArchiveError } from "./archiveReport.ts";
import { Unpacking } from "./unpacking.ts";

async function* repeat(piece: Bytes, times: number): AsyncGenerator<Bytes> {
  for (let index = 0; index < times; index++) yield piece;
}

async function countPieces(pieces: AsyncIterable<Bytes>): Promise<number> {
  let count = 0;
  for await (const _piece of pieces) count++;
  return count;
}

const megabytes = (count: number) => new Uint8Array(count * 1024 * 1024);

test("an archive that explodes ends, a large one does not", async () => {
  let pauses = 0;
  const unpacking = new Unpacking(() => {
    pauses++;
    return undefined;
  });
  // The same array is yielded each time, so gigabytes are counted without being held.
  const huge = megabytes(64);
  await countPieces(unpacking.countPacked(repeat(megabytes(1), 100)));
  // 100 MB may become 4 GB and 200 times as much: 24,000 MB.
  expect(await countPieces(unpacking.countUnpacked(repeat(huge, 370)))).toBe(370);
  // The count continues: 370 pieces made 23,680 MB, just below the limit, and up to 6,400 MB more
  // go past it.
  await expect(countPieces(unpacking.countUnpacked(repeat(huge, 100)))).rejects.toThrow(ArchiveError);
  expect(pauses).toBeGreaterThan(370);
});

test("an archive with more entries than any export ends", () => {
  const unpacking = new Unpacking(() => undefined);
  expect(() => {
    for (let count = 0; count < 1_000_000; count++) unpacking.countEntry();
  }).toThrow(ArchiveError);
});
