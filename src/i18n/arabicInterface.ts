import { Dictionary, type Lookup } from "./dictionary.ts";
import { documentTranslator } from "./documentTranslator.ts";
import { setTextSource } from "./lateTexts.ts";
import { setTranslation } from "./localize.ts";
import { firstTables, roomsFor, type TextRoom, textRooms } from "./textRooms.ts";

type MessageBox = (message?: string, ...rest: never[]) => unknown;

function translateMessageBox(name: "alert" | "confirm" | "prompt", lookup: Lookup): void {
  const original = window[name].bind(window) as MessageBox;
  const translated: MessageBox = (message, ...rest) =>
    original(typeof message === "string" ? (lookup(message) ?? message) : message, ...rest);
  Object.assign(window, { [name]: translated });
}

/**
 * Dates that name no locale follow the interface, in Arabic words with Latin digits: every date the interface
 * shows goes through these three.
 */
function formatDatesInArabic(): void {
  for (const name of ["toLocaleString", "toLocaleDateString", "toLocaleTimeString"] as const) {
    const original = Date.prototype[name];
    Date.prototype[name] = function (this: Date, locale?: Intl.LocalesArgument, options?: object) {
      return original.call(this, locale ?? "ar-u-nu-latn", options);
    } as Date[typeof name];
  }
}

/** Numbers that name no locale keep the signs of the device's region, but have the digits of the dates beside them. */
function formatNumbersInLatinDigits(): void {
  const device = new Intl.NumberFormat().resolvedOptions().locale;
  const latin = new Intl.Locale(device, { numberingSystem: "latn" }).toString();
  const original = Number.prototype.toLocaleString;
  Number.prototype.toLocaleString = function (this: number, locale, options) {
    return original.call(this, locale ?? latin, options);
  };
  const NumberFormat = new Proxy(Intl.NumberFormat, {
    construct: (Format, [locale, options]) => new Format(locale ?? latin, options),
  });
  Object.assign(Intl, { NumberFormat });
}

/** Adds the texts of rooms to a dictionary, each once; after a failure the next request tries again. */
function fetchingInto(dictionary: Dictionary) {
  const coming = new Map<TextRoom, Promise<void>>();
  const fetchRoom = (room: TextRoom) => {
    const known = coming.get(room);
    if (known) return known;
    const fetched = textRooms[room]().then(
      (tables) => dictionary.add(...tables),
      (error) => {
        coming.delete(room);
        throw error;
      },
    );
    coming.set(room, fetched);
    return fetched;
  };
  return (rooms: readonly TextRoom[]) => Promise.all(rooms.map(fetchRoom));
}

/** Keeps the document and every message box in Arabic from now on; `room` is what it shows beyond the first screen. */
export async function startArabic(root: HTMLElement, room?: TextRoom): Promise<void> {
  const dictionary = new Dictionary(...firstTables);
  const { lookup } = dictionary;
  setTranslation(lookup);
  const fetchRooms = fetchingInto(dictionary);
  setTextSource((wish) => fetchRooms(roomsFor(wish)));
  for (const name of ["alert", "confirm", "prompt"] as const) translateMessageBox(name, lookup);
  formatDatesInArabic();
  formatNumbersInLatinDigits();
  if (room) await fetchRooms([room]);
  documentTranslator(lookup).follow(root);
}
