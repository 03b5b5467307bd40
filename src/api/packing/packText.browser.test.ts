/*
 * Checks `packText` with a worker that packs and with one that cannot start, by unpacking the
 * result and comparing it with the text.
 */
import { afterEach, expect, test, vi } from "vitest";
import { packText } from "./packText.ts";

const text = "A row, صف, 行 ".repeat(100_000);
const unpack = (packed: Blob) =>
  new Response(packed.stream().pipeThrough(new DecompressionStream("gzip"))).text();

afterEach(() => {
  vi.unstubAllGlobals();
});

test("a long text is packed on another thread", async () => {
  // Here there is nothing to pack with.
  vi.stubGlobal("CompressionStream", undefined);
  // Only the page has lost `CompressionStream`; the worker has globals of its own, so packing on
  // the page would throw here.
  const packed = await packText(text);
  expect(packed.size).toBeLessThan(text.length / 50);
  expect(await unpack(packed)).toBe(text);
});

test("when the code of that thread is missing, it is packed all the same", async () => {
  const Thread = Worker;
  vi.stubGlobal("Worker", function startMissing() {
    return new Thread("/no-such-file.js", { type: "module" });
  });
  expect(await unpack(await packText(text))).toBe(text);
});
