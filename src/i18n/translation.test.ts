/*
 * Tests the compiled lookup on a small dictionary, then holds the real Arabic dictionary to rules
 * that its entries must keep.
 */
import { expect, test } from "vitest";
import { arabicDictionary, arabicTables } from "./arabicDictionary.ts";
import { compileDictionary } from "./translation.ts";

const lookup = compileDictionary({
  Save: "حفظ",
  Inbox: "الوارد",
  "Close (Esc)": "إغلاق بمفتاح Esc",
  "Moved “{0}” to “{1}”": "نُقلت «{0}» إلى «{1}»",
  "{0} of {1}": "{0} من {1}",
  "{0} · {1} member": "{0} · عضو واحد",
  "Costs {0}": "بسعر $& {0}",
});

// The first place takes as little as it can: "a of b of c" splits into "a" and "b of c". A key
// with brackets of its own wins over translating the part before them, and "$&" must come out as
// written.
test.each([
  ["  Save ", "  حفظ "],
  ["12 · 34", undefined],
  ["حفظ", undefined],
  ["Unknown", undefined],
  ["Moved “Inbox” to “Plans”", "نُقلت «الوارد» إلى «Plans»"],
  ["a of b of c", "a من b of c"],
  ["Ruvel · 1 member", "Ruvel · عضو واحد"],
  ["Save (Ctrl S)", "حفظ (Ctrl S)"],
  ["Save (a (b))", undefined],
  ["Close (Esc)", "إغلاق بمفتاح Esc"],
  ["Costs 5", "بسعر $& 5"],
])("%s → %s", (text, translation) => expect(lookup(text)).toBe(translation));

test("the dictionary settles: no translation is translated again", () => {
  const arabic = compileDictionary(arabicDictionary);
  // A translation passes if the lookup finds nothing for it or gives it back unchanged.
  const restless = Object.values(arabicDictionary).filter((value) => (arabic(value) ?? value) !== value);
  expect(restless).toEqual([]);
});

test("no text has two wordings", () => {
  const keys = arabicTables.flatMap((table) => Object.keys(table));
  // A key counts as repeated from its second occurrence on, even if both wordings agree.
  expect(keys.filter((key, index) => keys.indexOf(key) !== index)).toEqual([]);
});

test("every key can be found, and its placeholders run from {0} upwards", () => {
  const faulty = Object.entries(arabicDictionary).filter(([key, value]) => {
    const placeholders: string[] = key.match(/\{\d\}/g) ?? [];
    // A key with "{1}" before "{0}" fails, as does one that repeats "{0}". The translation may
    // reorder or omit places, but not add one.
    const inOrder = placeholders.every((found, index) => found === `{${index}}`);
    const known = (value.match(/\{\d\}/g) ?? []).every((found) => placeholders.includes(found));
    return key !== key.trim() || !/[A-Za-z]/.test(key) || !inOrder || !known || value === "";
  });
  expect(faulty).toEqual([]);
});
