import { arabicDictionary } from "./arabicDictionary.ts";
import { documentTranslator } from "./documentTranslator.ts";
import { setTranslation } from "./localize.ts";
import { compileDictionary, type Lookup } from "./translation.ts";

type MessageBox = (message?: string, ...rest: never[]) => unknown;

function translateMessageBox(name: "alert" | "confirm" | "prompt", lookup: Lookup): void {
  const original = window[name].bind(window) as MessageBox;
  const translated: MessageBox = (message, ...rest) =>
    original(typeof message === "string" ? (lookup(message) ?? message) : message, ...rest);
  Object.assign(window, { [name]: translated });
}

/** Dates that name no locale follow the interface, in Arabic words with Latin digits: every date the
 * interface shows goes through these three. */
function formatDatesInArabic(): void {
  for (const name of ["toLocaleString", "toLocaleDateString", "toLocaleTimeString"] as const) {
    const original = Date.prototype[name];
    Date.prototype[name] = function (this: Date, locale?: Intl.LocalesArgument, options?: object) {
      return original.call(this, locale ?? "ar-u-nu-latn", options);
    } as Date[typeof name];
  }
}

/** Keeps the document and every message box in Arabic from now on. */
export function startArabic(root: HTMLElement): void {
  const lookup = compileDictionary(arabicDictionary);
  setTranslation(lookup);
  for (const name of ["alert", "confirm", "prompt"] as const) translateMessageBox(name, lookup);
  formatDatesInArabic();
  documentTranslator(lookup).follow(root);
}
