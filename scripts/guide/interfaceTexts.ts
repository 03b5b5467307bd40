import { readdirSync, readFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { inArabic } from "../../src/i18n/arabicDictionary.ts";
import type { Language } from "../../src/i18n/language.ts";

const sources = resolve(import.meta.dirname, "../../src");
const isSource = (name: string) =>
  /\.tsx?$|manifest\.json$/.test(name) &&
  !/\.test\.|^i18n|(?<!addons[\\/])gallery|testing[\\/]|Fixture/.test(name);

/**
 * Texts in quotation marks, and those between the tags of a component. Each is looked for by itself: what lies
 * between two templates would look like a third one, and hide the texts in it.
 */
const literals = [/"((?:[^"\\\n]|\\.)+)"/g, /`([^`$]+)`/g, />\s*([^<>{}]*[^<>{}\s])\s*(?:\{" "\}\s*)?</g];
const comments = /^\s*(\/\/|\/?\*).*$/gm;

/** Whatever stands in the sources of the interface as a text. */
function readTexts(): Set<string> {
  const texts = new Set<string>();
  for (const name of readdirSync(sources, { recursive: true, encoding: "utf8" })) {
    if (!isSource(name)) continue;
    const source = readFileSync(join(sources, name), "utf8").replace(comments, "");
    for (const literal of literals)
      for (const [, text = ""] of source.matchAll(literal)) texts.add(text.replace(/\s+/g, " "));
  }
  return texts;
}

let texts: Set<string> | undefined;

/** A button, menu or heading as the interface writes it in a language; null when it has no such text any more. */
export function interfaceName(english: string, language: Language): string | null {
  texts ??= readTexts();
  const arabic = inArabic(english);
  if (!texts.has(english) || arabic === undefined) return null;
  return language === "ar" ? arabic : english;
}
