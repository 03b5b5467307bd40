/*
 * Checks in a real browser that `gatherFile` collects a large file in the private file system and
 * leaves nothing behind. The pieces are generated, and the "import" folder is listed to see what
 * is on the disk.
 */
import { expect, test } from "vitest";
import { gatherFile } from "./readPieces.ts";

/**
 * Creates the folder if need be, so that it can be listed before any file was written.
 */
async function namesOnDisk(): Promise<string[]> {
  const root = await navigator.storage.getDirectory();
  const folder = await root.getDirectoryHandle("import", { create: true });
  const names: string[] = [];
  for await (const name of folder.keys()) names.push(name);
  return names;
}

/**
 * Each piece is 1 MB filled with its own index, so a single byte per megabyte proves the order.
 */
async function* pieces(count: number) {
  for (let index = 0; index < count; index++) yield new Uint8Array(1024 * 1024).fill(index);
}

test("a large file waits on the disk until it is stored", async () => {
  const file = await gatherFile(pieces(10), "image/png", 1e9);
  if ("skipped" in file) throw new Error(file.skipped);
  expect([file.content.size, file.content.type]).toEqual([10 * 1024 * 1024, "image/png"]);
  const bytes = new Uint8Array(await file.content.arrayBuffer());
  expect(Array.from({ length: 10 }, (_, index) => bytes[index * 1024 * 1024 + 5])).toEqual([
    0, 1, 2, 3, 4, 5, 6, 7, 8, 9,
  ]);
  expect(await namesOnDisk()).toHaveLength(1);
  await file.discard();
  expect(await namesOnDisk()).toEqual([]);
});

test("nothing stays of what is too large or breaks off", async () => {
  // Ten pieces make 10,485,760 bytes, more than the limit of 6,000,000.
  expect(await gatherFile(pieces(10), "", 6e6)).toHaveProperty("skipped");
  async function* broken() {
    yield* pieces(5);
    throw new Error("cut");
  }
  // The source fails after five good pieces; the error must come through and the part already
  // written must go.
  await expect(gatherFile(broken(), "", 1e9)).rejects.toThrow("cut");
  expect(await namesOnDisk()).toEqual([]);
});
