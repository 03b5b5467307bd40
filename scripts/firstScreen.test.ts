/*
 * Adds up the gzipped scripts that the built index.html names and fails at 240 KB or more, so the
 * interface has to be built before the test can read it.
 */
import { readFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { gzipSync } from "node:zlib";
import { expect, test } from "vitest";

const web = resolve(import.meta.dirname, "../web");
const limit = 240;

/** Kilobytes of a script as it travels. */
const sizeOf = (address: string) => gzipSync(readFileSync(join(web, address))).length / 1024;

test.each([
  ["English", /(?:src|href)="(\/assets\/[^"]+\.js)"/g],
  ["Arabic", /(?:src|href|data-arabic)="(\/assets\/[^"]+\.js)"/g],
])("the script that the first screen in %s begins with stays small", (_language, scripts) => {
  const page = readFileSync(join(web, "index.html"), "utf8");
  const sizes = Array.from(page.matchAll(scripts), ([, address = ""]) => [address, sizeOf(address)] as const);
  const total = sizes.reduce((sum, [, size]) => sum + size, 0);
  // Guards the patterns: if they matched nothing, the total would be 0 and pass the limit.
  expect(sizes.length).toBeGreaterThan(1);
  expect(total, sizes.map(([address, size]) => `${address}: ${size.toFixed(1)} KB`).join("\n")).toBeLessThan(
    limit,
  );
});
