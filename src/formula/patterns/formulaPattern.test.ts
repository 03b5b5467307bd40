import fc from "fast-check";
import { describe, expect, test } from "vitest";
import { FormulaBudget } from "../formulaBudget.ts";
import { FormulaError } from "../formulaValue.ts";
import { matches, readPattern } from "./formulaPattern.ts";
import { replaceMatches } from "./replaceMatches.ts";

const allMatches = (source: string, text: string) => {
  const budget = new FormulaBudget();
  return Array.from(matches(readPattern(source, budget), text, budget), ({ start, groups }) => [
    start,
    ...groups,
  ]);
};

const platformMatches = (source: string, text: string) =>
  Array.from(text.matchAll(new RegExp(source, "g")), (match) => [match.index, ...match]);

describe("patterns mean what they mean to the platform's own engine", () => {
  test.each([
    [String.raw`(\w+)@(\w+\.)+com`, "write to ann@mail.example.com or bob@x.com"],
    [String.raw`^\s*(?<key>[^=]+?)\s*=\s*(.*)$`, "  size = 12 = 13"],
    [String.raw`(?<=\$)\d+(?:\.\d\d)?(?!\d)`, "$12.50, $7, 8"],
    [String.raw`(?<=(\d+)(\d+))$`, "1053"],
    ["(?<!a(b)?)c", "abc ac c"],
    [String.raw`(?=(a+))a*b\1`, "baaabac"],
    ["(?:(a)|(b)|(c))*", "abcab"],
    ["(z)((a+)?(b+)?(c))*", "zaacbbbcac"],
    ["(a*)*", "b"],
    ["(?:a?){3}b", "aab"],
    ["(?:)+?|x{0}y", "xy"],
    [String.raw`\b\w+?\b|\Bx`, "ab cd x"],
    [String.raw`(["'])(.*?)\1`, `say "it's" or 'so'`],
    [String.raw`(?<q>['"]).\k<q>`, `'a' "b" 'c"`],
    [String.raw`\k<a>`, "k<a>"],
    [String.raw`{a}{,2}]\8\101\x4\u0041`, "{a}{,2}]8Ax4A"],
    [String.raw`\ca\c1[\c]`, "\u0001\\c1c"],
    [String.raw`[]|[^]|[\]\-a]`, "a]-\n"],
    [".+", "one\ntwo\u2028three"],
    ["(?=a)*a", "aa"],
    ["س+", "سسلام"],
  ])("%s in %s", (source, text) => expect(allMatches(source, text)).toEqual(platformMatches(source, text)));

  const atom = fc.constantFrom(
    "a",
    "b",
    "c",
    ".",
    "[ab]",
    "[^a]",
    String.raw`\w`,
    "^",
    "$",
    String.raw`\b`,
    String.raw`\1`,
  );
  const quantifiers = ["", "", "*", "+", "?", "*?", "+?", "??", "{2}", "{1,2}", "{0,2}?", "{2,}"];
  const { pattern } = fc.letrec<{ pattern: string; term: string }>((tie) => ({
    pattern: fc.array(tie("term"), { minLength: 1, maxLength: 4 }).map((terms) => terms.join("")),
    term: fc.oneof(
      { maxDepth: 4, withCrossShrink: true },
      atom,
      fc
        .tuple(fc.constantFrom("a", "b", "[ab]", "."), fc.constantFrom(...quantifiers))
        .map((pair) => pair.join("")),
      fc
        .tuple(
          fc.constantFrom("(", "(?:", "(?=", "(?!"),
          tie("pattern"),
          fc.constantFrom("", "|", "|a", "|bc"),
          fc.constantFrom(...quantifiers),
        )
        .map(([opening, inner, other, quantifier]) => `${opening}${inner}${other})${quantifier}`),
      fc
        .tuple(fc.constantFrom("(?<=", "(?<!"), tie("pattern"))
        .map(([opening, inner]) => `${opening}${inner})`),
    ),
  }));

  test("whatever the pattern", () => {
    const text = fc
      .array(fc.constantFrom("a", "b", "c", " "), { maxLength: 8 })
      .map((letters) => letters.join(""));
    fc.assert(
      fc.property(pattern, text, (source, searched) => {
        let found: unknown;
        try {
          found = allMatches(source, searched);
        } catch (error) {
          // Repetitions within repetitions may take too long even for eight letters.
          expect(error).toBeInstanceOf(FormulaError);
          return;
        }
        expect(found).toEqual(platformMatches(source, searched));
      }),
      { numRuns: 1500 },
    );
  });
});

test.each([
  ["2024-01-05", String.raw`(\d+)-(?<month>\d+)`, "$<month>/$1/$2$3$01$10$0 $<day>$$$&$x$"],
  ["2024-01-05", "(-)", "[$`|$'|$<month>|$2]"],
  ["abc", "", "-"],
  ["aXbX", "X|(Y)", "<$1>"],
])("%s with /%s/ replaced by %s", (text, source, replacement) => {
  const budget = new FormulaBudget();
  const replace = (all: boolean) =>
    replaceMatches(text, readPattern(source, budget), replacement, budget, all);
  expect(replace(false)).toBe(text.replace(new RegExp(source), replacement));
  expect(replace(true)).toBe(text.replace(new RegExp(source, "g"), replacement));
});
