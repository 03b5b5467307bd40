import type { FormulaBudget } from "../formulaBudget.ts";
import { tooComplex } from "../formulaValue.ts";
import { largestValue } from "../values/valueSize.ts";
import { type FormulaPattern, matches } from "./formulaPattern.ts";
import type { PatternMatch } from "./matchPattern.ts";

/** "$$", the match, the text before or behind it, a numbered group, a named one. */
const insertion = /\$(?:([$&`'])|(\d\d?)|<([^>]{0,100})>)/g;

/** A piece of a replacement: a text, or what is taken from each match. */
type Piece = string | ((match: PatternMatch, text: string) => string);

const signs = new Map<string, Piece>([
  ["$", "$"],
  ["&", ({ groups }) => groups[0] ?? ""],
  ["`", ({ start }, text) => text.slice(0, start)],
  ["'", ({ end }, text) => text.slice(end)],
]);

const group = (number: number) => (match: PatternMatch) => match.groups[number] ?? "";

function numberedGroup(digits: string, groups: number): readonly Piece[] | undefined {
  const isGroup = (number: string) => Number(number) > 0 && Number(number) <= groups;
  if (isGroup(digits)) return [group(Number(digits))];
  // Where there is no twelfth group, "$12" is the first one and a "2".
  const [first = "", second = ""] = digits;
  return isGroup(first) ? [group(Number(first)), second] : undefined;
}

function namedGroup(name: string, names: FormulaPattern["names"]): readonly Piece[] | undefined {
  return names.size > 0 ? (names.get(name) ?? []).map(group) : undefined;
}

function readReplacement(replacement: string, { program, names }: FormulaPattern): Piece[] {
  const pieces: Piece[] = [];
  let done = 0;
  for (const { 0: written, 1: sign, 2: digits, 3: name, index } of replacement.matchAll(insertion)) {
    const inserted = sign
      ? [signs.get(sign) ?? sign]
      : digits
        ? numberedGroup(digits, program.groups)
        : namedGroup(name ?? "", names);
    pieces.push(replacement.slice(done, index), ...(inserted ?? [written]));
    done = index + written.length;
  }
  pieces.push(replacement.slice(done));
  return pieces.filter((piece) => piece !== "");
}

/** The text with its first match, or every one, replaced; `$…` in the replacement inserts parts of the match. */
export function replaceMatches(
  text: string,
  pattern: FormulaPattern,
  replacement: string,
  budget: FormulaBudget,
  all: boolean,
): string {
  budget.spendOnPieces(replacement.length);
  const pieces = readReplacement(replacement, pattern);
  let replaced = "";
  let done = 0;
  for (const match of matches(pattern, text, budget)) {
    replaced += text.slice(done, match.start);
    budget.spend(pieces.length);
    for (const piece of pieces) {
      replaced += typeof piece === "string" ? piece : piece(match, text);
      if (replaced.length > largestValue) throw tooComplex();
    }
    done = match.end;
    if (!all) break;
  }
  return replaced + text.slice(done);
}
