import { documentTranslator } from "./documentTranslator.ts";
import { readLanguage } from "./language.ts";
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

/**
 * Chooses the interface's language and, for Arabic, turns the document to right-to-left and keeps it
 * translated. The dictionary is fetched only then, so the English interface never loads it.
 */
export async function startLocalization(): Promise<void> {
  const language = readLanguage();
  window.norvi?.reportLanguage?.(language);
  if (language !== "ar") return;

  const root = document.documentElement;
  root.lang = "ar";
  root.dir = "rtl";
  const { arabicDictionary } = await import("./arabicDictionary.ts");
  const lookup = compileDictionary(arabicDictionary);
  setTranslation(lookup);
  for (const name of ["alert", "confirm", "prompt"] as const) translateMessageBox(name, lookup);
  formatDatesInArabic();
  documentTranslator(lookup).follow(root);
}
