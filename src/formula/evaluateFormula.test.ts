import { describe, expect, test } from "vitest";
import { evaluateFormula } from "./evaluateFormula.ts";
import { outcome } from "./formulaFixture.ts";
import { formulaResultType } from "./formulaValue.ts";
import { valueToText } from "./values/valueToText.ts";

const noNumber = (what = "value") => `! Expected a number for ${what}`;

describe("operators", () => {
  test.each<[string, unknown]>([
    ["1 + 2 * 3", 7],
    ["2 ^ 3 ^ 2", 512],
    ["-2 ^ 2", -4],
    ["2 ^ -1", 0.5],
    [".5 + 1.5e1", 15.5],
    ["7 % -4", 3],
    ["5 % 0", Number.NaN],
    ["1 ^ (0 % 0)", Number.NaN],
    ["1 / 0", null],
    ["'abc' / 0", null],
    ["0 / 'abc'", noNumber()],
    ["'a' + 1", "a1"],
    ["1 + true", 2],
    ["[1] + [2]", [1, 2]],
    ["[1] + 2", noNumber()],
    ["'1,000' * 2", 2000],
    ["'-1,234,567.5' * 2", -2469135],
    ["'12,34,567' * 1", 1234567],
    ["'12,50' * 2", noNumber()],
    ["'0,500' * 2", noNumber()],
    ["'1.234,50' * 2", noNumber()],
    ["'1,2345' * 2", noNumber()],
    ["toNumber('12,50')", null],
    ["' ' * 1", 0],
    ["+'0x1F'", 31],
    ["-'- 5'", noNumber()],
    ["prop('Empty') + 1", 1],
    ["1 == '1'", false],
    ["0/0 == 0/0", true],
    ["0 % 0 == 0 % 0", false],
    ["[1, [2]] == [1, [2]]", true],
    ["[1, 2] != [1]", true],
    ["'b' > 'a'", true],
    ["'a' < 'B'", true],
    ["'10' < '9'", true],
    ["10 < '9'", false],
    ["0 % 0 >= 0 % 0", false],
    ["1 < 2 == 3 < 4", true],
    ["false && x", false],
    ["1 || x", true],
    ["'a' && [1]", true],
    ["not [] and !''", true],
    ["1 > 2 ? 'a' : 2 > 1 ? 'b' : 'c'", "b"],
    ["1 + 0 ? 'a' : 'b'", "a"],
    ["parseDate('2024-01-02') - parseDate('2024-01-01')", 86_400_000],
  ])("%s", (formula, result) => expect(outcome(formula)).toEqual(result));
});

describe("names, properties and calls", () => {
  const unknownName = (name: string) =>
    `! Unknown name “${name}”. Wrap text in quotes, or use prop("${name}")`;

  test.each<[string, unknown]>([
    ["x", `${unknownName("x")} @0`],
    ["1 + constructor", `${unknownName("constructor")} @4`],
    ["foo(x)", "! Unknown function “foo()” @0"],
    ["1 + IF(1, 2, 3)", "! Unknown function “IF()” @4"],
    ["toString(1)", "! Unknown function “toString()” @0"],
    ["round()", "! round() needs 1 argument @0"],
    ["dateAdd(now(), 1)", "! dateAdd() needs 3 arguments @0"],
    ["round('abc')", noNumber("round()")],
    ["prop('Price') * 2", 25],
    ["'Price'.prop()", 12.5],
    ["let(p, 'Price', prop(p))", 12.5],
    ["prop(1)", "! prop() needs the property name in quotes @0"],
    ["prop('A', 'B')", '! prop() takes one property name, like prop("Price") @0'],
    ["map([1], current.prop('Price'))", '! prop() takes one property name, like prop("Price") @17'],
    ["id()", "row_1"],
  ])("%s", (formula, result) => expect(outcome(formula)).toEqual(result));

  test("a row without an id has the empty one", () => {
    expect(evaluateFormula("id()", { prop: () => null })).toBe("");
  });
});

describe("functions that evaluate their arguments on demand", () => {
  const pairs = (name: string) => `! ${name}() takes name, value pairs and then an expression @0`;

  test.each<[string, unknown]>([
    ["if(1 > 0, 'yes', x)", "yes"],
    ["if(true, 1)", "! if() takes a condition, a value if true, and a value if false @0"],
    ["ifs(false, 1)", null],
    ["ifs(false, 1, 2)", 2],
    ["ifs(false, x, true, 3, x)", 3],
    ["ifs()", null],
    ["and()", true],
    ["or()", false],
    ["and(false, x)", false],
    ["or(1, x)", true],
    ["let(x, 1, y, x + 1, y * 2)", 4],
    ["lets(x, 1, x, x + 1, x)", 2],
    ["let(x, 1, let(x, 2, x) + x)", 3],
    ["let(x, prop('Empty'), x)", null],
    ["let(x, 1)", pairs("let")],
    ["lets(x, 1, y, 2)", pairs("lets")],
    ["let('x', 1, x)", "! let() needs a plain name to assign @0"],
    ["map([1, 2, 3], current * index)", [0, 2, 6]],
    ["map([[1, 2], [3]], map(current, current * 10))", [[10, 20], [30]]],
    ["map([1], let(current, 5, current))", [5]],
    ["filter([1, 0, 'a', ''], current)", [1, "a"]],
    ["find([1, 5, 9], current > 3)", 5],
    ["find([1, 'a'], current == 1 or x)", 1],
    ["find([1], false)", null],
    ["findIndex([1, 4], current > 3)", 1],
    ["findIndex([1], current > 3)", -1],
    ["every([], false)", true],
    ["every([1, 2], current > 1)", false],
    ["some(5, current == 5)", true],
    ["some('', x)", false],
    ["map([])", []],
    ["map()", "! map() needs a list @0"],
    ["sort([3, 1, 2])", [1, 2, 3]],
    ["sort(['b', 'a', 'C'])", ["a", "b", "C"]],
    ["sort([1, 'a'])", noNumber()],
    ["sort([1, 2, 3], 0 - current)", [3, 2, 1]],
    [
      "sort([[2, 'a'], [1, 'b'], [1, 'c']], first(current))",
      [
        [1, "b"],
        [1, "c"],
        [2, "a"],
      ],
    ],
  ])("%s", (formula, result) => expect(outcome(formula)).toEqual(result));
});

test.each([
  ["0.1 + 0.2", "0.3", "number"],
  ["1 / 3", "0.333333333333", "number"],
  ["2 ^ 70", "1.18059162072e+21", "number"],
  ["10 ^ -7", "1e-7", "number"],
  ["123456789012345", "123456789012345", "number"],
  ["0 * -1", "0", "number"],
  ["ln(0)", "-∞", "number"],
  ["5 % 0", "NaN", "number"],
  ["1 / 0", "", "empty"],
  ["1 > 0", "true", "checkbox"],
  ["[1, prop('Empty'), [2, 'x']]", "1, , 2, x", "list"],
  ["parseDate('2024-01-05T10:00')", "Jan 5, 2024", "date"],
  ["fromTimestamp(0 % 0)", "Invalid date", "date"],
  ["'x'", "x", "text"],
])("%s shows %s", (formula, text, type) => {
  const value = evaluateFormula(formula, { prop: () => null });
  expect([valueToText(value), formulaResultType(value)]).toEqual([text, type]);
});
