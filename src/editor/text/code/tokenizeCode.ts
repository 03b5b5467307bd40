/*
 * Turns code into tokens by running one combined pattern per grammar over the text and filling the
 * gaps between coloured matches with plain tokens. An unknown language or an unreadable pattern
 * gives the whole text as one plain token.
 */
import { type Grammar, highlightGrammars, type TokenKind } from "./highlightGrammars.ts";

export interface CodeToken {
  text: string;
  /** Absent for plain text. */
  kind?: TokenKind;
}

/**
 * A null is kept too, so a pattern that failed is not tried again.
 */
const patterns = new Map<Grammar, RegExp | null>();

/** All rules of a grammar as one pattern, one group each; null where the browser cannot read it. */
function patternOf(grammar: Grammar): RegExp | null {
  let pattern = patterns.get(grammar);
  if (pattern === undefined) {
    try {
      pattern = new RegExp(grammar.rules.map(([, source]) => `(${source})`).join("|"), "g");
    } catch {
      pattern = null;
    }
    patterns.set(grammar, pattern);
  }
  return pattern;
}

function wordKind(grammar: Grammar, text: string, word: string, end: number): TokenKind | undefined {
  if (grammar.keywords.has(grammar.ignoresCase ? word.toLowerCase() : word)) return "keyword";
  // Only the next eight characters are looked at, which bounds the work for each word.
  return /^[ \t]*\(/.test(text.slice(end, end + 8)) ? "function" : undefined;
}

/** Cuts code into coloured tokens; joined, they give the text again. */
export function tokenizeCode(text: string, language: string): CodeToken[] {
  const name = language.toLowerCase();
  // The own-property check keeps inherited names such as "constructor" from passing as languages.
  const grammar = Object.hasOwn(highlightGrammars, name) ? highlightGrammars[name] : undefined;
  const pattern = grammar && patternOf(grammar);
  if (!grammar || !pattern || !text) return [{ text }];

  const tokens: CodeToken[] = [];
  let plainFrom = 0;
  for (const match of text.matchAll(pattern)) {
    const [found] = match;
    // Entry 0 is the whole match, so group 1 belongs to rule 0.
    const rule = grammar.rules[match.findIndex((group, index) => index > 0 && group !== undefined) - 1]?.[0];
    const end = match.index + found.length;
    const kind = rule === "word" ? wordKind(grammar, text, found, end) : rule;
    // A plain word leaves plainFrom where it is and joins the next gap: "if (x) print(x)" becomes
    // "if", " (x) ", "print", "(x)".
    if (!found || !kind) continue;
    if (match.index > plainFrom) tokens.push({ text: text.slice(plainFrom, match.index) });
    tokens.push({ text: found, kind });
    plainFrom = end;
  }
  if (plainFrom < text.length) tokens.push({ text: text.slice(plainFrom) });
  return tokens;
}
