/*
 * Lists the interface texts that have no Arabic wording, have it by halves, or are shown before it is there, and
 * what is called by another word than elsewhere, here or in the guide: `npm run texts`. With `-- --spelling` it
 * also reads the Arabic of both for misspelt words.
 */
import { existsSync, readdirSync, readFileSync } from "node:fs";
import { arabicDictionary, inArabic } from "../src/i18n/arabicDictionary.ts";
import { Dictionary, type Lookup } from "../src/i18n/dictionary.ts";
import { strayTerms } from "../src/i18n/terms.ts";
import { firstTables, roomsFor, textRooms } from "../src/i18n/textRooms.ts";
import { misspeltWords } from "./misspeltWords.ts";
import { closureOf, readInterface } from "./sourceFiles.ts";

/** Tables of names that the first screen carries; only menus and dialogs show them. */
const carried = ["src/ui/shortcuts/shortcutTable.ts", "src/model/colors.ts"];

const sources = readInterface();
const firstScreen = closureOf("src/shell/main.tsx", sources);
const faults = new Set<string>();

/** What tools say is for models and for apps outside, which read English. */
const forModels = /^src\/ai\/(tools\/|mcp\/|desktopMcp\/serve)/;

/** What stays as it is when the text around it is put together from several entries. */
const names = new Set(["Ruvel", "Google", "Notion", "Esc", "Escape", "Tab", "Enter", "Ctrl", "Shift", "Alt"]);

const textsIn = (file: string): string[] =>
  forModels.test(file) ? [] : (sources.get(file)?.texts.filter((text) => /[A-Za-z]{2}/.test(text)) ?? []);

/** Finds texts as somebody does who has fetched only these rooms. */
async function lookupIn(...wishes: readonly (string | undefined)[]): Promise<Lookup> {
  const rooms = [...new Set(wishes.flatMap((wish) => roomsFor(wish)))];
  const tables = await Promise.all(rooms.map((room) => textRooms[room]()));
  return new Dictionary(...firstTables, ...tables.flat()).lookup;
}

const atFirst = await lookupIn("none");
for (const file of sources.keys()) {
  for (const text of textsIn(file)) {
    const wording = inArabic(text);
    if (wording === undefined) faults.add(`${file}: “${text}” has no entry in src/i18n/arabic/`);
    else if (firstScreen.has(file) && !carried.includes(file) && atFirst(text) !== wording) {
      const first = atFirst(text);
      faults.add(
        first === undefined
          ? `${file}: “${text}” belongs into src/i18n/arabic/firstScreen.ts`
          : `${file}: “${text}” is “${first}” on the first screen and “${wording}” after it`,
      );
    }
    // An entry with places for others, such as "Open {0}", may fit a text of which it knows one word.
    if (wording === undefined || Object.hasOwn(arabicDictionary, text.trim())) continue;
    const left = wording.match(/[A-Za-z]{2,}/g)?.filter((word) => !names.has(word)) ?? [];
    if (left.length > 0) faults.add(`${file}: “${text}” is left half in English: “${wording}”`);
  }
}

/** The pages on terms, privacy and downloads are written in HTML and translated as they stand. */
const onDocuments = await lookupIn("documents");
for (const page of ["terms.html", "privacy.html", "download.html"]) {
  for (const [, text = ""] of readFileSync(page, "utf8").matchAll(
    /<(?:title|h[12]|p|li|a)\b[^>]*>([^<]+)</g,
  )) {
    if (!onDocuments(text.replace("{{operator}}", "7")))
      faults.add(`${page}: “${text}” is not in Arabic there`);
  }
}

/** Names the things that an Arabic text calls by another word than src/i18n/terms.ts, and words spelt otherwise. */
function checkTerms(place: string, english: string, arabic: string): void {
  for (const [word] of arabic.matchAll(/[ء-ْ]*\u064B\u0627/g)) {
    const spelt = word.replace("\u064B\u0627", "\u0627\u064B");
    faults.add(`${place}: the mark of “${spelt}” stands after its alif, not before it as in “${word}”`);
  }
  for (const { thing, word } of strayTerms(english, arabic)) {
    // Entries that count differ in their number alone.
    faults.add(`${place}: ${thing} is “${word}”, not as in “${arabic.replace(/\d+/g, "#").trim()}”`);
  }
}

for (const [english, arabic] of Object.entries(arabicDictionary)) {
  checkTerms("src/i18n/arabic/", english, arabic);
}

/** The sections of an article; names of buttons stand in it in English. */
const sectionsOf = (path: string) => readFileSync(path, "utf8").split(/^(?=## )/m);
for (const name of readdirSync("guide/ar")) {
  const english = `guide/en/${name}`;
  const article = existsSync(english) ? sectionsOf(english) : [];
  for (const [index, section] of sectionsOf(`guide/ar/${name}`).entries()) {
    for (const line of section.split("\n")) checkTerms(`guide/ar/${name}`, article[index] ?? "", line);
  }
}

if (process.argv.includes("--spelling")) {
  const misspelt = await misspeltWords([
    ...Object.values(arabicDictionary).map((text) => ["src/i18n/arabic/", text] as const),
    ...readdirSync("guide/ar").map(
      (name) => [`guide/ar/${name}`, readFileSync(`guide/ar/${name}`, "utf8")] as const,
    ),
  ]);
  if (!misspelt) {
    console.error("Spelling is read with Debian's hunspell and hunspell-ar, which are not installed here.");
    process.exit(1);
  }
  for (const { word, place } of misspelt)
    faults.add(`${place}: “${word}” is misspelt, or a right word that scripts/spelling/ar.txt lacks`);
}

/** Tells what a late part says that it has not waited for. */
async function checkPart(part: string, lookup: Lookup, advice: string): Promise<void> {
  for (const file of closureOf(part, sources)) {
    if (firstScreen.has(file)) continue;
    for (const text of textsIn(file)) {
      const wording = inArabic(text);
      if (wording !== undefined && lookup(text) !== wording) faults.add(`${file}: “${text}” ${advice}`);
    }
  }
}

const addonOf = (file: string) => /^src\/addons\/([\w-]+)\//.exec(file)?.[1] ?? "none";

for (const [from, { lateParts }] of sources) {
  for (const { file, texts } of lateParts) {
    const advice = texts
      ? `is not among the texts that ${from} fetches with it: "${texts}"`
      : "stands in a room of src/i18n/textRooms.ts that only others wait for";
    // What an add-on shows later finds the add-on's own texts there.
    await checkPart(file, await lookupIn(texts, addonOf(from)), advice);
  }
}
// The host starts add-ons once it has fetched everything that the interface says, and their own texts.
for (const file of sources.keys()) {
  const [, addon] = /^src\/addons\/([\w-]+)\/main\.tsx?$/.exec(file) ?? [];
  if (addon)
    await checkPart(file, await lookupIn(undefined, addon), "stands among the texts of another add-on");
}

for (const fault of faults) console.log(fault);
if (faults.size > 0) {
  console.error(
    `${faults.size} texts would not be shown in Arabic, not in the words of all others, or misspelt.`,
  );
  process.exit(1);
}
