// Lists the interface texts that have no Arabic wording, or are shown before it is there: `npm run texts`.
import { inArabic } from "../src/i18n/arabicDictionary.ts";
import { Dictionary, type Lookup } from "../src/i18n/dictionary.ts";
import { firstTables, roomsFor, textRooms } from "../src/i18n/textRooms.ts";
import { closureOf, readInterface } from "./sourceFiles.ts";

/** Tables of names that the first screen carries; only menus and dialogs show them. */
const carried = ["src/ui/shortcuts/shortcutTable.ts", "src/model/colors.ts", "src/model/dateValues.ts"];

const sources = readInterface();
const firstScreen = closureOf("src/shell/main.tsx", sources);
const faults = new Set<string>();

/** What tools say is for models and for apps outside, which read English. */
const forModels = /^src\/ai\/(tools|mcp)\//;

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
    else if (firstScreen.has(file) && !carried.includes(file) && atFirst(text) !== wording)
      faults.add(`${file}: “${text}” belongs into src/i18n/arabic/firstScreen.ts`);
  }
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
  console.error(`${faults.size} interface texts would not be shown in Arabic.`);
  process.exit(1);
}
