/*
 * Checks how English texts find their Arabic form, first against small hand-made tables and then
 * against the full set. The small tables pin down the matching rules, such as exact keys, patterns
 * and quoted names. The full set is then tried with sentences that carry roles and names, and
 * finally read as plain data, so a malformed entry in a text table fails here too.
 */
import { expect, test } from "vitest";
import { arabicDictionary, arabicTables, inArabic } from "./arabicDictionary.ts";
import { Dictionary } from "./dictionary.ts";

const { lookup } = new Dictionary({
  Save: "حفظ",
  Inbox: "الوارد",
  Untitled: "بلا عنوان",
  "Close (Esc)": "إغلاق بمفتاح Esc",
  "Moved “{0}” to “{1}”": "نُقلت «{0}» إلى «{1}»",
  "{0} of {1}": "{0} من {1}",
  "{0} · {1} member": "{0} · عضو واحد",
  "Costs {0}": "بسعر $& {0}",
  "Reorder {0}": "تغيير ترتيب «{0}»",
});

// In "Moved “Inbox” to “Untitled”", the quotation marks keep "Inbox" as a name although it is a
// key, while "Untitled" is a placeholder word and is translated. "a of b of c" splits at the first
// "of" because the groups match lazily.
test.each([
  ["  Save ", "  حفظ "],
  ["12 · 34", undefined],
  ["حفظ", undefined],
  ["Unknown", undefined],
  ["Moved “Inbox” to “Untitled”", "نُقلت «Inbox» إلى «بلا عنوان»"],
  ["Inbox of Plans", "الوارد من Plans"],
  ["Reorder Inbox", "تغيير ترتيب «Inbox»"],
  ["a of b of c", "a من b of c"],
  ["Ruvel · 1 member", "Ruvel · عضو واحد"],
  ["Save (Ctrl S)", "حفظ (Ctrl S)"],
  ["Save (a (b))", undefined],
  ["Close (Esc)", "إغلاق بمفتاح Esc"],
  ["Costs 5", "بسعر $& 5"],
])("%s → %s", (text, translation) => expect(lookup(text)).toBe(translation));

test("of keys that fit one text the one that says the most counts, also when it comes late", () => {
  const dictionary = new Dictionary({
    "{0} of {1}": "{0} من {1}",
    "{0}m ago": "قبل {0} د",
    "by {0}": "بقلم {0}",
  });
  const { lookup } = dictionary;
  expect([lookup("7 of 9 items"), lookup("by Joan of Arc")]).toEqual(["7 من 9 items", "بقلم Joan of Arc"]);
  // The longer key has 7 letters of its own against 2, so it now wins. "7 of 9 items" was already
  // answered above, so this also needs `add` to forget remembered answers.
  dictionary.add({ "{0} of {1} items": "{0} من {1} عنصراً", "Edited {0}m ago": "عُدّلت قبل {0} د" });
  expect([lookup("7 of 9 items"), lookup("Edited 5m ago")]).toEqual(["7 من 9 عنصراً", "عُدّلت قبل 5 د"]);
});

test.each([
  "admin — manages members and the workspace",
  "member — can edit every page",
  "viewer — can read every page",
])("an invitation as %s reads in Arabic throughout", (role) => {
  expect(inArabic(`نور invited you as ${role}.`)).not.toMatch(/[a-z]/);
  expect(inArabic(`You were invited as ${role}.`)).not.toMatch(/[a-z]/);
});

test.each([
  ["Join Projects", "Projects"],
  ["You joined Projects", "Projects"],
  ["Admin invited you as member — can edit every page.", "Admin"],
  ["Joining as Admin", "Admin"],
  ["Shared from Projects", "Projects"],
  ["Role for Admin", "Admin"],
])("%s keeps the name that people gave", (text, name) => {
  expect(inArabic(text)).toMatch(new RegExp(`[\\u0600-\\u06ff].*${name}`));
});

// The document translator also observes its own writes, so a translation that had a translation
// itself would be rewritten on screen.
test("the dictionary settles: no translation is translated again", () => {
  const restless = Object.values(arabicDictionary).filter((value) => (inArabic(value) ?? value) !== value);
  expect(restless).toEqual([]);
});

test("no text has two wordings", () => {
  // The separate tables are read because the merged dictionary has already dropped repeated keys.
  const keys = arabicTables.flatMap((table) => Object.keys(table));
  expect(keys.filter((key, index) => keys.indexOf(key) !== index)).toEqual([]);
});

test("every key can be found, and its placeholders run from {0} upwards", () => {
  const faulty = Object.entries(arabicDictionary).filter(([key, value]) => {
    const placeholders: string[] = key.match(/\{\d\}/g) ?? [];
    // A placeholder's number picks the capture group by position, so a key such as "{1} of {0}"
    // would swap its pieces.
    const inOrder = placeholders.every((found, index) => found === `{${index}}`);
    const known = (value.replaceAll("{=", "{").match(/\{\d\}/g) ?? []).every((found) =>
      placeholders.includes(found),
    );
    return key !== key.trim() || !/[A-Za-z]/.test(key) || !inOrder || !known || value === "";
  });
  expect(faulty).toEqual([]);
});
