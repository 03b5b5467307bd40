/*
 * Checks which days the grid of a month covers and on which day a row lands. Both are compared as
 * local day strings, so the time zone of the machine does not matter.
 */
import { expect, test } from "vitest";
import { formatLocalDay } from "../../../model/dateValues.ts";
import type { Column, Row } from "../../../model/records.ts";
import { calendarDays, monthFrom, rowsByDay } from "./calendarDays.ts";

test.each([
  ["a month of 31 days that begins on a Saturday", new Date(2025, 2, 1), "2025-02-23", "2025-04-05"],
  ["a month whose last day begins a sixth week", new Date(2025, 10, 1), "2025-10-26", "2025-12-06"],
  ["a February that fills four weeks", new Date(2026, 1, 1), "2026-02-01", "2026-03-07"],
  ["a December", monthFrom(new Date(2025, 0, 1), -1), "2024-12-01", "2025-01-04"],
])("the weeks of %s", (_what, month, first, last) => {
  const days = calendarDays(month).map(formatLocalDay);
  // March 2025 begins on a Saturday, so the grid starts at 1 - 6 = -5, which is 23 February, and
  // its 42 days end on 5 April.
  expect([days[0], days.at(-1), days.length % 7]).toEqual([first, last, 0]);
  // A day that came twice would make the set smaller than the list.
  expect(new Set(days).size).toBe(days.length);
});

test("a row stands on the local day on which it begins", () => {
  const due: Column = { id: "due", name: "Due", type: "date" };
  // A time and a span both count for their first day; the empty cell and the word that is no date
  // are left out.
  const dates = ["2025-03-03", "2025-03-03T23:59", "2025-03-03_2025-03-05", "", "soon"];
  const rows = dates.map((date, index): Row => ({ id: `${index}`, cells: { due: date } }));
  const days = rowsByDay(rows, due);
  expect([...days.keys()]).toEqual(["2025-03-03"]);
  expect(days.get("2025-03-03")?.map(({ id }) => id)).toEqual(["0", "1", "2"]);
});
