import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { outcome } from "../formulaFixture.ts";
import { addToDate, dateDifference, monthsBetween } from "./dateArithmetic.ts";
import { formatDatePattern } from "./formatDatePattern.ts";
import { parseDateText } from "./parseDateText.ts";

const afternoon = new Date(2024, 2, 5, 14, 7, 9);

test.each([
  ["dddd, MMMM D", "Tuesday, March 5"],
  ["DD/MM/YY hh:mm a", "05/03/24 02:07 pm"],
  ["[Day] D", "Day 5"],
  ["YYYY-MM-DD HH:mm:ss", "2024-03-05 14:07:09"],
  ["ddd MMM Do", "Tue Mar 5o"],
  ["dd m s Y yyyy", "dd m s Y yyyy"],
  ["YYY DDD", "24Y 055"],
  ["Month", "3ont2"],
  ["[] [[a] [h", " [a [2"],
])("%s writes %s", (pattern, text) => expect(formatDatePattern(afternoon, pattern)).toBe(text));

test("midnight and noon are 12", () => {
  expect(formatDatePattern(new Date(2024, 0, 1, 0, 30), "h A")).toBe("12 AM");
  expect(formatDatePattern(new Date(2024, 0, 1, 12, 30), "hh a")).toBe("12 pm");
});

test.each<[Date, number, string, Date]>([
  [new Date(2024, 0, 31), 1, "month", new Date(2024, 2, 2)],
  [new Date(2024, 1, 29), 1, "years", new Date(2025, 2, 1)],
  [new Date(2024, 0, 15), 0.5, "MONTHS", new Date(2024, 0, 15)],
  [new Date(2024, 5, 1), -0.5, "year", new Date(2023, 5, 1)],
  [new Date(2024, 10, 30, 9), 1, "quarters", new Date(2025, 2, 2, 9)],
  [new Date(2024, 11, 31, 9), 1, "day", new Date(2025, 0, 1, 9)],
  [new Date(2024, 0, 1), 1.5, "hours", new Date(2024, 0, 1, 1, 30)],
  [new Date(2024, 0, 1), -1, "milliseconds", new Date(2023, 11, 31, 23, 59, 59, 999)],
])("%s and %d %s", (date, amount, unit, later) => expect(addToDate(date, amount, unit)).toEqual(later));

test.each(["fortnight", "dayss", "s", "", "constructor"])("“%s” is no unit", (unit) => {
  expect(() => addToDate(afternoon, 1, unit)).toThrow(`Unknown date unit “${unit}”`);
  expect(() => dateDifference(afternoon, afternoon, unit)).toThrow(`Unknown date unit “${unit}”`);
});

test("differences count whole units", () => {
  const march = new Date(2023, 2, 15);
  const january = new Date(2023, 0, 20);
  expect(dateDifference(march, january, "months")).toBe(1);
  expect(dateDifference(january, march, "months")).toBe(-1);
  expect(dateDifference(january, march, "years")).toBe(0);
  expect(dateDifference(new Date(2024, 0, 31), new Date(2022, 1, 1), "quarters")).toBe(7);
  expect(dateDifference(new Date(5000), new Date(3500), "seconds")).toBe(1);
  expect(monthsBetween(new Date(2023, 1, 28), new Date(2023, 0, 31))).toBe(0);
  expect(monthsBetween(march, new Date(2023, 0, 15))).toBe(2);
  expect(monthsBetween(new Date(2023, 0, 15), march)).toBe(-2);
});

describe.each(["America/New_York", "Europe/Berlin", "Asia/Kolkata", "Australia/Lord_Howe"])(
  "in %s",
  (zone) => {
    beforeEach(() => void vi.stubEnv("TZ", zone));
    afterEach(() => void vi.unstubAllEnvs());

    test.each<[string, unknown]>([
      ["dateBetween('2026-04-04', '2026-03-01', 'days')", 34],
      ["dateBetween('2026-03-01', '2026-04-04', 'days')", -34],
      ["dateBetween('2026-04-05', '2026-03-01', 'weeks')", 5],
      ["dateBetween('2026-11-15', '2026-10-11', 'weeks')", 5],
      ["dateBetween('2026-04-04T09:00', '2026-03-01T10:00', 'days')", 33],
      ["formatDate(dateAdd('2026-10-21', 1, 'week'), 'MMM D H:mm')", "Oct 28 0:00"],
      ["formatDate(dateSubtract('2026-04-07T08:30', 5, 'weeks'), 'MMM D H:mm')", "Mar 3 8:30"],
      ["timestamp(dateAdd('2026-10-24', 0.5, 'weeks')) - timestamp('2026-10-24')", 84 * 3_600_000],
      ["timestamp(dateAdd('2026-06-01', 2.3, 'weeks')) - timestamp('2026-06-01')", 2.3 * 604_800_000],
      ["week('2026-01-01') * 100 + week('2025-12-28')", 152],
      ["week('2026-01-04') * 100 + week('2026-01-05')", 102],
    ])("%s", (formula, result) => expect(outcome(formula)).toEqual(result));
  },
);

test("a day that begins at 1:00 is a whole one", () => {
  vi.stubEnv("TZ", "Africa/Cairo");
  expect(new Date(2026, 3, 24).getHours()).toBe(1);
  expect(outcome("dateBetween('2026-04-25', '2026-04-24', 'days')")).toBe(1);
  expect(outcome("dateBetween('2026-04-24', '2026-04-23', 'days')")).toBe(1);
  vi.unstubAllEnvs();
});

test.each<[string, Date | null]>([
  ["2024-01-05", new Date(2024, 0, 5)],
  [" 2024-01-05T10:00_2024-01-07|r=-15 ", new Date(2024, 0, 5, 10)],
  ["2024-02-30", new Date(2024, 2, 1)],
  ["2024", new Date(Date.UTC(2024, 0))],
  ["2024-05", new Date(Date.UTC(2024, 4))],
  ["2024-05-01T10:00:30", new Date(2024, 4, 1, 10, 0, 30)],
  ["2024-05-01 10:00:30.5", new Date(2024, 4, 1, 10, 0, 30, 500)],
  ["2024-05-01T10:00Z", new Date(Date.UTC(2024, 4, 1, 10))],
  ["2024-05-01T10:00+02:00", new Date(Date.UTC(2024, 4, 1, 8))],
  ["Jan 5, 2024", new Date(2024, 0, 5)],
  ["september 5 2024, 12:30 AM", new Date(2024, 8, 5, 0, 30)],
  ["5 Sept. 2024 at 9:05 pm", new Date(2024, 8, 5, 21, 5)],
  ["3/5/2024", new Date(2024, 2, 5)],
  ["31/12/99", new Date(1999, 11, 31)],
  ["05.03.2024 14:07:09", afternoon],
  ["2024-13", null],
  ["13/13/2024", null],
  ["31.02.2024", null],
  ["ma 5, 2024 or so", null],
  ["Version 2", null],
  ["soon", null],
  [`2024-01-05|${";".repeat(200)}`, null],
  ["", null],
])("“%s” is read as a date", (text, date) => expect(parseDateText(text)).toEqual(date));

describe("date functions", () => {
  test.each<[string, unknown]>([
    ["dateBetween(today(), today(), 'days')", 0],
    ["dateBetween('2024-12-31', '2024-01-01', 'years')", 0],
    ["day('2024-03-10')", 7],
    ["day('2024-03-11')", 1],
    ["week('2021-01-01')", 53],
    ["week('2021-01-04')", 1],
    ["week('2024-12-30')", 1],
    ["date('2024-07-01') + month('2024-07-01') + year('2024-07-01')", 2032],
    ["hour('2024-07-01T10:45') * 100 + minute('2024-07-01T10:45')", 1045],
    ["parseDate('2024-01-05T10:00')", new Date(2024, 0, 5, 10)],
    ["1 + parseDate('soon')", "! “soon” is not a date @4"],
    ["parseDate(repeat('x', 200))", `! “${"x".repeat(100)}…” is not a date @0`],
    ["year(true)", "! Expected a date"],
    ["year('')", "! Expected a date"],
    ["timestamp(fromTimestamp(1000))", 1000],
    ["dateSubtract('2024-01-05', 1, 'week')", new Date(2023, 11, 29)],
    ["dateEnd(dateStart(dateRange('2024-01-05')))", new Date(2024, 0, 5)],
    ["formatDate('2024-01-05', '[Week of] MMM D')", "Week of Jan 5"],
    ["formatDate(dateAdd(now(), 1e20, 'years'), 'D')", "Invalid date"],
    ["week(fromTimestamp(0 % 0))", Number.NaN],
    ["today() <= now() and now() < dateAdd(today(), 1, 'day')", true],
  ])("%s", (formula, result) => expect(outcome(formula)).toEqual(result));
});
