/** Finds the Arabic form of an English interface text, or nothing. */
export type Lookup = (text: string) => string | undefined;

const placeholder = /\{\d\}/g;
/** A place in a translation: "{=0}" is a name that people gave, which is never translated. */
const writtenPlace = /\{(=?)(\d)\}/g;
const bracketTail = /^(.+?)(\s*\([^()]*\))$/;

/** What the interface says in place of an empty title. */
export const placeholderWords = new Set([
  "Untitled",
  "Untitled button",
  "Untitled database",
  "Untitled view",
  "New page",
]);

/** A key with placeholders. */
interface Pattern {
  key: string;
  expression: RegExp;
  template: string;
  /** How many letters of its own it has, and how many places for others. */
  letters: number;
  places: number;
}

function compilePattern(key: string, template: string): Pattern {
  const source = key.replace(/[.*+?^$()|[\]\\]/g, "\\$&").replace(placeholder, "(.+?)");
  return {
    key,
    expression: new RegExp(`^${source}$`),
    template,
    letters: key.replace(placeholder, "").replace(/\s/g, "").length,
    places: key.match(placeholder)?.length ?? 0,
  };
}

/**
 * Translates texts by the tables that it has been given so far. Exact keys are found by hashing. Of keys with
 * placeholders that fit one text the one that says the most by itself counts, whichever came first. Every answer
 * is remembered: the whole interface passes through here.
 */
export class Dictionary {
  readonly #exact = new Map<string, string>();
  #patterns: Pattern[] = [];
  #remembered = new Map<string, string | undefined>();

  constructor(...tables: readonly Readonly<Record<string, string>>[]) {
    this.add(...tables);
  }

  add(...tables: readonly Readonly<Record<string, string>>[]): void {
    const patterns = [...this.#patterns];
    for (const [key, value] of tables.flatMap((table) => Object.entries(table))) {
      if (key.search(placeholder) === -1) this.#exact.set(key, value);
      else patterns.push(compilePattern(key, value));
    }
    this.#patterns = patterns.sort((a, b) => b.letters - a.letters || a.places - b.places);
    this.#remembered = new Map();
  }

  readonly lookup: Lookup = (text) => {
    const trimmed = text.trim();
    if (!/[A-Za-z]/.test(trimmed)) return undefined;
    if (!this.#remembered.has(trimmed)) this.#remembered.set(trimmed, this.#translateWhole(trimmed));
    const translation = this.#remembered.get(trimmed);
    // "And" is the first letter of the next word, not a word.
    if (translation === "و") return text.replace(/\S+\s*$/, translation);
    // The replacement is a function, so that a "$" in a translation stays a "$".
    return translation === undefined ? undefined : text.replace(trimmed, () => translation);
  };

  #translateWhole(text: string): string | undefined {
    const known = this.#exact.get(text);
    if (known !== undefined) return known;
    for (const { key, expression, template } of this.#patterns) {
      const pieces = expression.exec(text);
      if (!pieces) continue;
      return template.replace(writtenPlace, (_match, name: string, index: string) => {
        const piece = pieces[Number(index) + 1] ?? "";
        // What stands in quotation marks, here or there, was written by people.
        const isQuoted = key.includes(`“{${index}}”`) || template.includes(`«{${index}}»`);
        const isWritten = (name || isQuoted) && !placeholderWords.has(piece);
        return (isWritten ? undefined : this.#exact.get(piece)) ?? piece;
      });
    }
    const [, head, tail] = bracketTail.exec(text) ?? [];
    const translatedHead = head && this.lookup(head);
    return translatedHead ? translatedHead + tail : undefined;
  }
}
