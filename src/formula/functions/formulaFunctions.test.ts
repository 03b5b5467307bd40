/*
 * Checks the eager functions group by group, each row of a table pairing a formula with what
 * `outcome()` gives for it. That is the plain value, or a text beginning with "!" where the
 * formula fails, so both kinds fit in one table.
 */
import { describe, expect, test } from "vitest";
import { outcome } from "../formulaFixture.ts";

const noNumber = (what = "value") => `! Expected a number for ${what}`;
const empty = "prop('Empty')";

describe("general", () => {
  // An emoji has length 2 because UTF-16 units are counted, not visible characters. Only the list
  // itself decides whether it is empty, so `['']` is not.
  test.each<[string, unknown]>([
    ["not(1)", false],
    ["empty()", true],
    ["empty(' ')", false],
    ["empty([''])", false],
    ["empty(false)", true],
    ["length([1, 2])", 2],
    ["length(12.5)", 4],
    [`length(${empty})`, 0],
    ["length('😀')", 2],
    ["format([1, true])", "1, true"],
    ["toText(0.1 + 0.2)", "0.3"],
    ["equal([1], [1])", true],
    ["unequal(1, '1')", true],
  ])("%s", (formula, result) => expect(outcome(formula)).toEqual(result));
});

describe("text", () => {
  const noPattern = (text: string) => `! “${text}” is not a valid pattern`;

  // `substring` swaps bounds that are in the wrong order, so 4 and 1 give the characters from 1 up
  // to 4. `x*` matches nothing before "a", before "b" and at the end, hence three empty texts.
  // `repeat` stops at 10,000 times instead of failing, and `$$` in a replacement stands for one
  // dollar sign.
  test.each<[string, unknown]>([
    ["concat('a', 1, true)", "a1true"],
    ["concat([1], [2, [3]])", [1, 2, [3]]],
    ["concat()", []],
    ["concat([1], 'x')", "1x"],
    [`join(['a', ${empty}, 'b'], '-')`, "a--b"],
    ["join('x')", "x"],
    ["split('a,b,', ',')", ["a", "b", ""]],
    ["split('', ',')", [""]],
    ["split('', '')", []],
    ["split('abc', '')", ["a", "b", "c"]],
    ["split('abc', '.')", ["abc"]],
    ["substring('abcdef', 4, 1)", "bcd"],
    ["substring('abc', -5)", "abc"],
    ["contains('abc', '')", true],
    ["test('Ab', 'a')", false],
    ["test('x', '(')", noPattern("(")],
    ["match('a1b22', '[0-9]+')", ["1", "22"]],
    ["match('ab', 'x*')", ["", "", ""]],
    ["match('ab', 'x')", []],
    ["replace('a-b-c', '-', '+')", "a+b-c"],
    ["replaceAll('a-b-c', '-', '$$')", "a$b$c"],
    ["replace('2024', '([0-9][0-9])$', '[$1]')", "20[24]"],
    ["upper('straße')", "STRASSE"],
    ["lower('ÀB')", "àb"],
    ["trim('\\n a ')", "a"],
    ["repeat('ab', 3)", "ababab"],
    ["length(repeat('x', 1e9))", 10_000],
    ["repeat('x', -1)", ""],
    ["repeat('x', 0 % 0)", ""],
    ["padStart('7', 3, '0')", "007"],
    ["padStart('abc', 2, '0')", "abc"],
    ["padStart('a', 3)", "  a"],
    ["padStart('a', 3, '')", "a"],
    ["padEnd('ab', 5, 'xy')", "abxyx"],
    ["link('Home', 'https://example.com')", "Home"],
    ["style(5, 'b', 'red')", "5"],
  ])("%s", (formula, result) => expect(outcome(formula)).toEqual(result));
});

describe("numbers", () => {
  // Halves round up, so -2.5 becomes -2, while 1.005 is stored slightly below its written value
  // and rounds to 1. `median(10, 9, 1)` would give 10 if the numbers were sorted as texts. `mod`
  // keeps the sign of the number divided. The format 'constructor' must count as unknown, and 1e21
  // is where `toFixed` would begin to write an exponent.
  test.each<[string, unknown]>([
    ["add('a', [1, 2])", "a1, 2"],
    ["add([1], [2])", noNumber("add()")],
    ["subtract(5, 7)", -2],
    ["divide('x', 0)", null],
    ["divide(1, 'x')", noNumber("divide()")],
    ["mod(-7, 4)", -3],
    ["pow(2, 10)", 1024],
    ["min()", null],
    ["min([3, 1], 2)", 1],
    ["max(1, 0 % 0)", Number.NaN],
    ["sum()", 0],
    [`sum([1, 2], 3, ${empty}, '')`, 6],
    ["sum([[1]])", noNumber()],
    ["median(4, 1, 3, 2)", 2.5],
    ["median(10, 9, 1)", 9],
    ["median(1, 2, 0 % 0)", Number.NaN],
    ["mean(true, false)", 0.5],
    ["mean([])", null],
    ["round(2.5)", 3],
    ["round(-2.5)", -2],
    ["round(1.234, 1)", 1.2],
    ["round(1.005, 2)", 1],
    ["round(1234, -2)", 1200],
    ["ceil(1.2) + floor(-1.2)", 0],
    ["sqrt(-1)", Number.NaN],
    ["cbrt(27) + log10(1000) + log2(8) + ln(1) + exp(0)", 10],
    ["sign(-3)", -1],
    ["round(pi() + e(), 3)", 5.86],
    ["toNumber('12abc')", null],
    ["toNumber([1])", null],
    ["toNumber('0x1F')", 31],
    ["toNumber('1,200')", 1200],
    ["formatNumber(1234.5, 'number', 2)", "1234.50"],
    ["formatNumber(1234.5)", "1234.5"],
    ["formatNumber(1e21, 'constructor', 1)", "1000000000000000000000.0"],
    ["formatNumber(1, 'euro', 101)", "! formatNumber() takes 0 to 100 decimal places"],
  ])("%s", (formula, result) => expect(outcome(formula)).toEqual(result));

  test.each<[string, number, Intl.NumberFormatOptions]>([
    ["formatNumber(0.256, 'percent', 1)", 0.256, { style: "percent", minimumFractionDigits: 1 }],
    ["formatNumber(0.25, 'Percent')", 0.25, { style: "percent" }],
    ["formatNumber(1234.5, 'dollar')", 1234.5, { style: "currency", currency: "USD" }],
    ["formatNumber(1234.5, 'yen')", 1234.5, { style: "currency", currency: "JPY" }],
    ["formatNumber(1234.56789, 'commas')", 1234.56789, {}],
  ])("%s as the device writes it", (formula, number, style) => {
    // The expected text is made with the same options and the device's own region, so the test
    // holds wherever it runs.
    expect(outcome(formula)).toBe(number.toLocaleString(undefined, style));
  });
});

describe("lists", () => {
  // Unlike `substring`, `slice` does not swap its bounds and gives an empty list for 2 and 1.
  // `at`, `slice` and `reverse` take a text by its characters, but `first` treats it as a single
  // item. Positions are cut toward zero, so 1.9 reads index 1, and `flat` opens just one level.
  test.each<[string, unknown]>([
    ["at([1, 2, 3], -1)", 3],
    ["at('abc', 5)", null],
    ["at('abc', 1.9)", "b"],
    ["first('abc')", "abc"],
    ["last([1, 2])", 2],
    ["first([])", null],
    ["slice([1, 2, 3, 4], 1, 3)", [2, 3]],
    ["slice('hello', -3)", "llo"],
    ["slice([1, 2], 2, 1)", []],
    ["reverse([1, 2])", [2, 1]],
    ["reverse('abc')", "cba"],
    ["unique([1, '1', 1, [2], [2]])", [1, "1", [2]]],
    ["length(unique([0 % 0, 0 % 0, true, 1, parseDate('2024-01-05'), parseDate('2024-01-05')]))", 5],
    ["includes([[1]], [1])", true],
    ["includes('abc', 'b')", true],
    ["includes([1], '1')", false],
    ["flat([[1, [2]], 3])", [1, [2], 3]],
    ["count('') + count(5)", 1],
  ])("%s", (formula, result) => expect(outcome(formula)).toEqual(result));
});
