import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { becomeOnlyProgram } from "./onlyProgram.ts";

test("a second start hands its link to the first, waits for one that ends, and takes the place of a killed one", async () => {
  const folder = await mkdtemp(join(tmpdir(), "ruvel-only-"));
  const before = process.cwd();
  process.chdir(folder);
  onTestFinished(async () => {
    process.chdir(before);
    await rm(folder, { recursive: true });
  });
  // What a killed program leaves: a name that nobody answers to.
  await writeFile("program.sock", "");

  const takeLink = vi.fn((_link: string) => true);
  const starts = await Promise.all(["a", "b", "c"].map((link) => becomeOnlyProgram(folder, link, takeLink)));
  const [first, ...others] = starts.filter((server) => server !== null);
  expect(others).toEqual([]);
  expect(takeLink).toHaveBeenCalledTimes(2);

  takeLink.mockReturnValue(false);
  const next = becomeOnlyProgram(folder, "norvi://", takeLink);
  await vi.waitFor(() => expect(takeLink).toHaveBeenCalledWith("norvi://"));
  first?.close();
  const server = await next;
  expect(server).not.toBeNull();
  server?.close();
});
