/*
 * Holds `scanJson` and `readOuterJson` to what `JSON.parse` does, mostly on random texts. Both are
 * generators that pause, so `atOnce` runs them to their end. For texts read only in part, `whole`
 * parses each `JsonText` that was left, which makes the result comparable with the full value.
 */
import fc from "fast-check";
import { expect, test } from "vitest";
import { atOnce } from "../turns.ts";
import { JsonText, readOuterJson } from "./outerJson.ts";
import { scanJson } from "./scanJson.ts";

const accepts = (text: string) => {
  try {
    atOnce(scanJson(Buffer.from(text), () => {}));
    return true;
  } catch {
    return false;
  }
};
const parses = (text: string) => {
  try {
    JSON.parse(text);
    return true;
  } catch {
    return false;
  }
};

/** JSON as anybody may send it, broken in one place or another. */
const damagedJson = fc
  .tuple(
    fc.json({ noUnicodeString: false }),
    fc.array(fc.tuple(fc.nat(), fc.nat(2), fc.nat()), { maxLength: 3 }),
  )
  .map(([json, damages]) => {
    let text = json;
    for (const [place, removed, letter] of damages) {
      // One past the last sign is a place too, so damage can also be appended.
      const at = place % (text.length + 1);
      text = text.slice(0, at) + letters[letter % letters.length] + text.slice(at + removed);
    }
    return text;
  });
/**
 * Read only when samples are made, so it may stand below. The empty entry makes a damage remove
 * without inserting.
 */
const letters = [...'[]{}",:\\ \n\t-+.0123eEtruefalsn\u0001é', "", "\\u00e9", "\\ud800", "1e9", "null"];

test("takes exactly the texts that JSON.parse takes", () => {
  fc.assert(
    fc.property(damagedJson, (text) => {
      expect([text, accepts(text)]).toEqual([text, parses(text)]);
    }),
    { numRuns: 5000 },
  );
  for (const text of [
    "",
    " ",
    "01",
    "-",
    "1.",
    "1e",
    ".5",
    "tru",
    "nulll",
    '"\n"',
    '"\\x"',
    "[1,]",
    '{"a":1,}',
    "{1:2}",
  ])
    expect([text, accepts(text)]).toEqual([text, false]);
  expect(() => atOnce(scanJson(Buffer.from([0x22, 0xff, 0x22]), () => {}))).toThrow("bad_request");
  // The brackets match, but 200,000 levels are more than the 100,000 that `scanJson` goes down.
  expect(accepts("[".repeat(200_000) + "]".repeat(200_000))).toBe(false);
});

/** Puts back together what was left as text. */
function whole(value: unknown): unknown {
  if (value instanceof JsonText) {
    const parsed = JSON.parse(value.text.toString());
    const members = Array.from(value.members, ([name, text]) => [name, JSON.parse(text.toString())]);
    if (!Array.isArray(parsed)) expect(Object.fromEntries(members)).toEqual(parsed);
    return parsed;
  }
  if (typeof value !== "object" || value === null) return value;
  if (Array.isArray(value)) return value.map(whole);
  return Object.fromEntries(Object.entries(value).map(([name, inner]) => [name, whole(inner)]));
}

test("reads the outer levels and leaves the rest as it came", () => {
  fc.assert(
    fc.property(fc.json(), fc.nat(4), (text, levels) => {
      expect(whole(atOnce(readOuterJson(Buffer.from(text), levels)))).toEqual(JSON.parse(text));
    }),
    { numRuns: 2000 },
  );
  const page = '{ "id" : "a", "blocks": [[[]]], "\\u0069d": "b" }';
  const read = atOnce(readOuterJson(Buffer.from(`{"pages":[${page},7]}`), 2)) as { pages: unknown[] };
  const [left, number] = read.pages;
  // With two levels read, the object and its list are built and the page stays text. Its innermost
  // list lies inside level 5, and 5 - 2 gives the depth 3. The escaped name also reads "id", so
  // its later "b" wins.
  expect(
    left instanceof JsonText && [left.text.toString(), left.depth, String(left.members.get("id"))],
  ).toEqual([page, 3, '"b"']);
  expect(number).toBe(7);
});

test("long texts are read in pieces, wherever these end", () => {
  // These signs take 18 bytes, and the shifts run from 0 to 20, so a cut between pieces meets
  // every byte of them, inside escapes and letters too.
  const signs = "\\\\\\u00e9é😀\\n\\\\";
  for (let shift = 0; shift < signs.length + 6; shift++) {
    const long = `"${"x".repeat(shift)}${signs.repeat(30_000)}"`;
    // The second "c" replaces a long text that was still waiting to be read.
    const text = `{"a":${long},"b":[1,${long}],"c":${long},"c":2}`;
    expect(atOnce(readOuterJson(Buffer.from(text), 9))).toEqual(JSON.parse(text));
  }
  expect(accepts(`"${"x".repeat(200_000)}\n"`)).toBe(false);
});

test("a request of nothing but little things is given up early", () => {
  // The limit of 250,000 outer values is passed long before the five million zeros are through.
  const flood = Buffer.from(`[${"0,".repeat(5_000_000)}0]`);
  expect(() => atOnce(readOuterJson(flood, 1))).toThrow("too_large");
});
