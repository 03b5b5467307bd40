/*
 * Checks by example how the texts of an exported table become typed values. Texts go through the
 * same steps as in an import: cells are cut out of the CSV, a column's type and date order are
 * settled, and each cell is converted. Most checks are lists of input and expected output, where
 * null means that the text is refused.
 */
import { expect, test } from "vitest";
import { convertCell, optionColorsFor } from "./cellValues.ts";
import { guessColumnType } from "./columnTypes.ts";
import { parseCsvRows } from "./csvRows.ts";
import { dayMonthOrder, parseImportDate, parseImportDateRange, parseImportTime } from "./importDates.ts";

// Rows of blanks and commas alone vanish, but the empty last cell of "c," stays. A quote that is
// never closed takes in the rest of the text.
test.each([
  ['a,"b,c",d', [["a", "b,c", "d"]]],
  ['"say ""hi""",x', [['say "hi"', "x"]]],
  [
    '"two\r\nlines",x\r\nlast,row',
    [
      ["two\r\nlines", "x"],
      ["last", "row"],
    ],
  ],
  [
    "a,b\n,,\n\nc,",
    [
      ["a", "b"],
      ["c", ""],
    ],
  ],
  ['"never closed,\nb', [["never closed,\nb"]]],
  ["", []],
])("the table %j has the cells %j", (text, rows) => expect(parseCsvRows(text)).toEqual(rows));

// An offset such as GMT+2 is dropped, not applied, so 9:30 stays 9:30. Empty text gives an empty
// string and not null, which lets a date without a time through.
test.each([
  ["3:05 PM", "T15:05"],
  ["at 12:00 AM", "T00:00"],
  ["12:30 p.m.", "T12:30"],
  ["15:05:30", "T15:05"],
  ["T15:05:00.000Z", "T15:05"],
  ["9:30 (GMT+2)", "T09:30"],
  ["9:30 GMT+02:00", "T09:30"],
  ["13:00 PM", null],
  ["24:00", null],
  ["noon", null],
  ["", ""],
])("the time %j is %j", (text, time) => expect(parseImportTime(text)).toBe(time));

// Whatever follows the day must read as a time, so "maybe" spoils the whole date.
test.each([
  ["January 5, 2024", "2024-01-05"],
  ["@Jan 5th, 2024 3:05 PM", "2024-01-05T15:05"],
  ["5 Sept 2023", "2023-09-05"],
  ["February 29, 2024", "2024-02-29"],
  ["February 29, 2023", null],
  ["2024-1-5T08:00:00Z", "2024-01-05T08:00"],
  ["2024/01/05", "2024-01-05"],
  ["January 5, 2024 maybe", null],
  ["Ma 5, 2024", null],
])("the date %j is %j", (text, date) => expect(parseImportDate(text, "md")).toBe(date));

test("a range is two dates with an arrow or a dash between blanks", () => {
  expect(parseImportDateRange("January 5, 2024 → January 7, 2024")).toBe("2024-01-05_2024-01-07");
  expect(parseImportDateRange("2024/01/05 – 2024/01/07")).toBe("2024-01-05_2024-01-07");
  // A plain hyphen does not part two dates, and what is left behind the first is no time.
  expect(parseImportDateRange("2024/01/05 - 2024/01/07")).toBeNull();
  expect(parseImportDateRange("2024/01/05 → 2024/01/06 → 2024/01/07")).toBeNull();
  expect(parseImportDateRange("")).toBeNull();
});

test("one day above 12 tells how a whole column is written", () => {
  // The 25 can only be a day, so 03/04 in the same column is read as 3 April.
  const order = dayMonthOrder(["03/04/2024", "25/04/2024"]);
  expect(["03/04/2024", "25/04/2024"].map((date) => convertCell(date, "date", order))).toEqual([
    "2024-04-03",
    "2024-04-25",
  ]);
  // Alone, 03/04 leaves the order open and the device's region decides; March 4 is what a region
  // with the month first gives.
  expect(convertCell("03/04/2024", "date", dayMonthOrder(["03/04/2024"]))).toBe("2024-03-04");
});

// The column index is 1 throughout, because column 0 is text whatever it holds.
test.each([
  ["Paid", ["Yes", "No"], "checkbox"],
  ["Paid", ["No", "No"], "text"],
  ["Paid", Array(6).fill("No"), "select"],
  ["Call", ["0123456789", "0123456780"], "phone"],
  ["Size", ["1123456789", "1123456780"], "number"],
  ["Size", ["-4", "12.5", ""], "number"],
  ["Tags", ["a, b", "c"], "multiselect"],
  ["Made of", ["a, b", "c"], "text"],
  ["Made of", ["a, b", "a, b", "a"], "multiselect"],
  ["الحالة", ["أ", "ب", "ج", "د"], "status"],
  ["Due", [], "date"],
  ["Stage", ["", ""], "status"],
  ["When", ["January 5, 2024", "2024/02/03 → 2024/02/05"], "date"],
  ["Site", ["https://a.example/b"], "url"],
  ["Mail", ["a@b.example"], "email"],
  ["Papers", ["Row/a.pdf, Row/b%20c.png"], "files"],
  ["Thoughts", ["long, and free", "text"], "text"],
])("%s with %j is of type %s", (header, values, type) =>
  expect(guessColumnType(header, values, 1)).toBe(type),
);

test("an empty number stays unknown, and a file is known by its name", () => {
  expect(convertCell(" ", "number")).toBeNull();
  expect(convertCell("0", "number")).toBe(0);
  expect(convertCell("Row%20a/b%20c.png, 100%.txt", "files")).toBe("b c.png, 100%.txt");
  // Text that is no date is kept as it stands.
  expect(convertCell("soon", "date")).toBe("soon");
});

test("options may have any name", () => {
  const colors = optionColorsFor(["__proto__", "constructor"], "status");
  expect(Object.entries(colors)).toEqual([
    ["__proto__", "gray"],
    ["constructor", "blue"],
  ]);
});
