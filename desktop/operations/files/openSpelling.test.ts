/*
 * Tests the spelling room against a small script that stands in for the spelling program and is
 * started as a real process. The tests share one temporary folder, which holds both the script and
 * the list of added words. They cover checking, suggesting and adding, the refusal of other input,
 * and a computer without a fitting dictionary.
 */
import { mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { desktopFailures } from "../../../src/platform/desktopFailures.ts";
import type { Host, HostWindow } from "../hostOperations.ts";
import { openSpelling } from "./openSpelling.ts";

/** Speaks as the spelling program does, and knows two words. */
const speller = `#!${process.execPath}
const input = require("node:fs").readFileSync(0, "utf8");
const lines = input.split("\\n").filter(Boolean);
const known = ["كتاب", "مدرسة"];
if (process.argv.includes("-D")) console.error("AVAILABLE DICTIONARIES:\\n/usr/share/hunspell/" + (process.env.SPELLER_HAS ?? "ar"));
else if (process.argv.includes("-L")) console.log(lines.filter((line) => !known.includes(line)).join("\\n"));
else console.log("@(#) International Ispell\\n" + (known.includes(lines[0].slice(1)) ? "*" : "& " + lines[0].slice(1) + " 2 1: كتاب, كتائب") + "\\n");
`;

const folder = await mkdtemp(join(tmpdir(), "ruvel-spelling-"));
const program = join(folder, "speller");
const host = { folder } as Host;
/**
 * Each call opens a new room with no words in memory, so a second call acts like a new start and
 * has to read the added words from the disk.
 */
const open = async () =>
  (await openSpelling(host, program))?.connect({} as HostWindow) ?? expect.fail("None");

// The script is started directly by its path, so it needs the right to be executed.
beforeAll(() => writeFile(program, speller, { mode: 0o700 }));
afterAll(() => rm(folder, { recursive: true }));

test("misspelled words are found and have suggestions; added ones stay right, with vowel marks and after a new start", async () => {
  const spelling = await open();
  expect(await spelling.check(["كتاب", "كتااب", "مدرثة"])).toEqual(["كتااب", "مدرثة"]);
  expect(await spelling.suggest("كتااب")).toEqual(["كتاب", "كتائب"]);
  expect(await spelling.suggest("كتاب")).toEqual([]);
  // Both are added at once: the writes queue up behind each other, and neither word may be lost.
  await Promise.all([spelling.add("مدرثة"), spelling.add("روڤل")]);
  // The second word carries a vowel mark, which is taken off before the comparison with the added
  // ones.
  for (const again of [spelling, await open()])
    expect(await again.check(["كتااب", "مَدرثة", "روڤل"])).toEqual(["كتااب"]);
  expect(await readFile(join(folder, "spelling/ar.txt"), "utf8")).toBe("مدرثة\nروڤل\n");
});

test("nothing but Arabic words reaches the program or the list of added ones", async () => {
  const spelling = await open();
  expect(await spelling.check(["-D", "كتاب\n!", "*word", ""])).toEqual([]);
  for (const word of ["*word", "كتاب\nكتااب", "ا".repeat(101)]) {
    // `add` throws at once instead of returning a rejected promise; the async function around the
    // call turns that into a rejection.
    await expect((async () => spelling.suggest(word))()).rejects.toThrow(desktopFailures.refused.message);
    await expect((async () => spelling.add(word))()).rejects.toThrow(desktopFailures.refused.message);
  }
});

test("without the program or an Arabic dictionary there is no spelling", async () => {
  expect(await openSpelling(host, join(folder, "none"))).toBeNull();
  // The script inherits this environment and now lists only `en_US`, which does not match the
  // search for `ar`.
  process.env.SPELLER_HAS = "en_US";
  try {
    expect(await openSpelling(host, program)).toBeNull();
  } finally {
    delete process.env.SPELLER_HAS;
  }
});
