import { FormulaError } from "./formulaError.ts";

/** One word or sign of a formula; `at` is its offset in UTF-16 code units. */
export type Token =
  | { kind: "number"; value: number; at: number }
  | { kind: "string" | "ident" | "op"; value: string; at: number }
  | { kind: "eof"; at: number };

const whiteSpace = /\s+/y;
const number = /\d*\.?\d+(?:[eE][+-]?\d+)?/y;
/** Longer operators come first, so that ">=" is never read as ">". */
const operator = /[=!<>]=|&&|\|\||[-+*/%^><!()[\],.?:]/y;
/** Every script's letters count, and with them all signs beyond Latin: they are told from letters nowhere else. */
const identifier = /[A-Za-z_\u00c0-\uffff][A-Za-z0-9_\u00c0-\uffff]*/y;

/** What ends a text, by the quote that opened it. Word processors curl quotes, so curly ones pair up too. */
const closingQuotes: Readonly<Record<string, string>> = { "'": "'", '"': '"', "“": '”"', "”": '”"' };
const escapes: Readonly<Record<string, string>> = { n: "\n", t: "\t" };

export function tokenizeFormula(text: string): Token[] {
  const tokens: Token[] = [];
  let at = 0;

  const take = (pattern: RegExp) => {
    pattern.lastIndex = at;
    return pattern.exec(text)?.[0];
  };

  while (at < text.length) {
    const blank = take(whiteSpace);
    if (blank) {
      at += blank.length;
      continue;
    }
    const digits = take(number);
    if (digits) {
      tokens.push({ kind: "number", value: Number(digits), at });
      at += digits.length;
      continue;
    }
    const closing = closingQuotes[text.charAt(at)];
    if (closing) {
      const { value, end } = readText(text, at, closing);
      tokens.push({ kind: "string", value, at });
      at = end;
      continue;
    }
    const name = take(identifier);
    if (name) {
      tokens.push({ kind: "ident", value: name, at });
      at += name.length;
      continue;
    }
    const sign = take(operator);
    if (!sign) throw new FormulaError(`Unexpected “${text.charAt(at)}”`, at);
    tokens.push({ kind: "op", value: sign, at });
    at += sign.length;
  }
  tokens.push({ kind: "eof", at });
  return tokens;
}

/** The text between quotes with its escapes resolved, and the offset behind the closing quote. */
function readText(text: string, start: number, closing: string): { value: string; end: number } {
  let value = "";
  for (let at = start + 1; at < text.length; at++) {
    const character = text.charAt(at);
    if (closing.includes(character)) return { value, end: at + 1 };
    if (character !== "\\") {
      value += character;
      continue;
    }
    at++;
    const escaped = text.charAt(at);
    value += escapes[escaped] ?? escaped;
  }
  throw new FormulaError("This text is missing its closing quote", start);
}
