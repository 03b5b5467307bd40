import { expect, test } from "vitest";
import { idList } from "../../../model/databaseIndex.ts";
import type { CellValue, ColumnType } from "../../../model/records.ts";
import { property } from "../databaseFixture.ts";
import { acceptCellValue, isEmptyCell, plainCellText, tagList, valueList } from "./cellValues.ts";
import { parseCellText } from "./parseCellText.ts";

test("cells are read whatever their form", () => {
  expect([valueList(5), valueList("a, ,b"), valueList(""), valueList(null)]).toEqual([
    ["5"],
    ["a", "b"],
    [],
    [],
  ]);
  expect([idList(5), idList("a, ,b"), idList("")]).toEqual([[], ["a", "b"], []]);
  expect([plainCellText(["a", "b"]), plainCellText(undefined), plainCellText(false)]).toEqual([
    "a, b",
    "",
    "false",
  ]);
  expect([isEmptyCell(false), isEmptyCell(0), isEmptyCell([]), isEmptyCell("")]).toEqual([
    false,
    false,
    true,
    true,
  ]);
});

test("a text that is an option as a whole is one tag", () => {
  const city = property("City", "select", { options: ["Paris, France", "Red"] });
  expect(tagList(city, "Paris, France")).toEqual(["Paris, France"]);
  expect(tagList(city, "Red, Blue")).toEqual(["Red", "Blue"]);
});

const options = ["Red", "Paris, France"];

test.each<[ColumnType, string, CellValue | undefined]>([
  ["number", "$1,234.50", 1234.5],
  ["number", "-3", -3],
  ["number", "(2,000.00)", -2000],
  ["number", "1-2", undefined],
  ["number", "abc", undefined],
  ["number", "1.5E+10", 15_000_000_000],
  ["number", "1e999", undefined],
  ["number", " ", ""],
  ["checkbox", "Yes", true],
  ["checkbox", "☑", true],
  ["checkbox", "no", false],
  ["checkbox", "", false],
  ["date", "2024-03-05T09:30", "2024-03-05T09:30"],
  ["date", "March 5, 2024 9:30", "2024-03-05T09:30"],
  ["date", "soon", undefined],
  ["select", " red ", "Red"],
  ["select", "Blue", "Blue"],
  ["status", "Blue", undefined],
  ["multiselect", "red, Blue,", ["Red", "Blue"]],
  ["multiselect", "paris, france", ["Paris, France"]],
  ["multiselect", "", []],
  ["person", "Ada", undefined],
  ["person", "", ""],
  ["url", " example.org ", "example.org"],
])("the text pasted into a %s cell: %j", (type, text, value) => {
  expect(parseCellText(property("P", type, { options }), text)).toEqual(value);
});

test.each<[ColumnType, unknown, boolean]>([
  ["text", "a", true],
  ["text", { a: 1 }, false],
  ["text", ["a"], false],
  ["number", 5, true],
  ["number", null, false],
  ["checkbox", "true", false],
  ["multiselect", ["a"], true],
  ["multiselect", [["a"]], false],
  ["date", "2024-03-05", true],
  ["date", "soon", false],
  ["files", ["{}"], false],
])("a %s cell takes %j from outside: %s", (type, value, accepted) => {
  expect(acceptCellValue({ type }, value)).toEqual(accepted ? value : undefined);
});
