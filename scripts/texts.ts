// Lists the interface texts that have no Arabic wording, or are shown before it is there: `npm run texts`.
import { inArabic } from "../src/i18n/arabicDictionary.ts";
import { Dictionary, type Lookup } from "../src/i18n/dictionary.ts";
import { everyRoom, firstTables, roomsFor, type TextRoom, textRooms } from "../src/i18n/textRooms.ts";
import { closureOf, type LatePart, readInterface } from "./sourceFiles.ts";

/** Tables of names that the first screen carries; only menus and dialogs show them. */
const carried = ["src/ui/shortcuts/shortcutTable.ts", "src/model/colors.ts", "src/model/dateValues.ts"];

const sources = readInterface();
const firstScreen = closureOf("src/shell/main.tsx", sources);
const faults: string[] = [];

const textsIn = (file: string): string[] =>
  sources.get(file)?.texts.filter((text) => /[A-Za-z]{2}/.test(text)) ?? [];

const tables = new Map<TextRoom, Awaited<ReturnType<(typeof textRooms)[TextRoom]>>>();
for (const room of everyRoom) tables.set(room, await textRooms[room]());
const lookups = new Map<string, Lookup>();

/** Finds texts as somebody does who has fetched only these rooms. */
function lookupIn(rooms: readonly TextRoom[]): Lookup {
  const key = rooms.toSorted().join();
  const lookup =
    lookups.get(key) ??
    new Dictionary(...firstTables, ...rooms.flatMap((room) => tables.get(room) ?? [])).lookup;
  lookups.set(key, lookup);
  return lookup;
}

/** The room without which a text does not read as it should; nothing when these are enough. */
function missingRoom(text: string, rooms: readonly TextRoom[]): TextRoom | undefined {
  const wording = inArabic(text);
  if (lookupIn(rooms)(text) === wording) return undefined;
  return everyRoom.find((room) => lookupIn([...rooms, room])(text) === wording) ?? "menus";
}

/** The parts that come late, each with the files that fetch it. */
const lateParts = new Map<string, (LatePart & { from: string })[]>();
for (const [from, { lateParts: parts }] of sources)
  for (const part of parts)
    lateParts.set(part.file, [...(lateParts.get(part.file) ?? []), { ...part, from }]);
// The host starts add-ons, and has fetched these texts before.
for (const file of sources.keys())
  if (/^src\/addons\/[\w-]+\/main\.tsx?$/.test(file))
    lateParts.set(file, [
      { file, rooms: roomsFor({ moreTexts: ["addons"] }), from: "src/addons/host/loadAddon.ts" },
    ]);
const closures = new Map(Array.from(lateParts.keys(), (file) => [file, closureOf(file, sources)]));

/** What has been fetched for certain when a part is shown: its own rooms, and those of whatever shows it. */
const fetched = new Map<string, readonly TextRoom[]>(
  Array.from(lateParts.keys(), (file) => [file, everyRoom]),
);
for (let hasChanged = true; hasChanged; ) {
  hasChanged = false;
  for (const [file, uses] of lateParts) {
    const rooms = everyRoom.filter((room) =>
      uses.every(({ from, rooms: own }) => {
        if (own.includes(room)) return true;
        const around = Array.from(closures).filter(([, closure]) => closure.has(from));
        return (
          !firstScreen.has(from) &&
          around.length > 0 &&
          around.every(([part]) => fetched.get(part)?.includes(room))
        );
      }),
    );
    if (rooms.length < (fetched.get(file)?.length ?? 0)) {
      fetched.set(file, rooms);
      hasChanged = true;
    }
  }
}

for (const file of sources.keys()) {
  for (const text of textsIn(file)) {
    if (inArabic(text) === undefined) faults.push(`${file}: “${text}” has no entry in src/i18n/arabic/`);
    else if (firstScreen.has(file) && !carried.includes(file) && missingRoom(text, []))
      faults.push(`${file}: “${text}” belongs into src/i18n/arabic/firstScreen.ts`);
  }
}
for (const [part, closure] of closures) {
  const lacking = new Map<TextRoom, string>();
  for (const file of closure) {
    if (firstScreen.has(file)) continue;
    for (const text of textsIn(file)) {
      const room = missingRoom(text, fetched.get(part) ?? []);
      if (room) lacking.set(room, text);
    }
  }
  const places = lateParts.get(part)?.map(({ from }) => from);
  for (const [room, text] of lacking)
    faults.push(`${places?.join(", ")}: ${part} needs moreTexts: ["${room}"], for “${text}”`);
}

for (const fault of faults) console.log(fault);
if (faults.length > 0) {
  console.error(`${faults.length} interface texts would not be shown in Arabic.`);
  process.exit(1);
}
