/** Finds the Arabic form of an English interface text, or nothing. */
export type Lookup = (text: string) => string | undefined;

const placeholder = /\{\d\}/;
const bracketTail = /^(.+?)(\s*\([^()]*\))$/;

/**
 * Compiles a dictionary into a lookup. Exact keys are found by hashing, keys with placeholders are
 * tried in order, and every answer is remembered: the whole interface passes through here.
 */
export function compileDictionary(dictionary: Record<string, string>): Lookup {
  const exact = new Map<string, string>();
  const patterns: [RegExp, string][] = [];
  for (const [key, value] of Object.entries(dictionary)) {
    if (!placeholder.test(key)) {
      exact.set(key, value);
      continue;
    }
    const source = key.replace(/[.*+?^$()|[\]\\]/g, "\\$&").replace(/\{\d\}/g, "(.+?)");
    patterns.push([new RegExp(`^${source}$`), value]);
  }

  const remembered = new Map<string, string | undefined>();

  function translateWhole(text: string): string | undefined {
    const known = exact.get(text);
    if (known !== undefined) return known;
    for (const [pattern, template] of patterns) {
      const pieces = pattern.exec(text);
      if (!pieces) continue;
      return template.replace(/\{(\d)\}/g, (_match, index: string) => {
        const piece = pieces[Number(index) + 1] ?? "";
        return exact.get(piece) ?? piece;
      });
    }
    const [, head, tail] = bracketTail.exec(text) ?? [];
    const translatedHead = head && lookup(head);
    return translatedHead ? translatedHead + tail : undefined;
  }

  function lookup(text: string): string | undefined {
    const trimmed = text.trim();
    if (!/[A-Za-z]/.test(trimmed)) return undefined;
    if (!remembered.has(trimmed)) remembered.set(trimmed, translateWhole(trimmed));
    const translation = remembered.get(trimmed);
    // "And" is the first letter of the next word, not a word.
    if (translation === "و") return text.replace(/\S+\s*$/, translation);
    // The replacement is a function, so that a "$" in a translation stays a "$".
    return translation === undefined ? undefined : text.replace(trimmed, () => translation);
  }

  return lookup;
}
