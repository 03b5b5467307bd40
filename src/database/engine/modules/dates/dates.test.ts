/*
 * Checks the calendar arithmetic behind dated tiles and the words that they show for it. Dates are
 * written as local text in tables, parsed, put through the code and turned back into text or
 * compared directly. The first tables cover day counts, repeats and date ranges; the later ones
 * cover wording and share a fixed present and a builder of due items, so that no result depends on
 * the day of the run.
 */
import { describe, expect, test } from "vitest";
import { formatLocalDateTime, parseLocalDateTime } from "../../../../model/dateValues.ts";
import type { DueItem } from "../moduleResult.ts";
import { relativeDateRange } from "../rows/moduleFilter.ts";
import { parseCadence, rollForwardRepeat } from "./cadence.ts";
import { dayDifference, periodRange } from "./calendarDays.ts";
import { cadenceShare, dueText, relativeDueText, splitCountdown, urgencyTone } from "./dueText.ts";

const at = parseLocalDateTime;
/**
 * Midnight is printed as a bare date, so a whole-day result compares with "2026-04-30" and a timed
 * one with "2026-02-28T08:15".
 */
const text = (date: Date) => formatLocalDateTime(date, date.getHours() + date.getMinutes() > 0);

// Only the calendar day counts: noon on 3 November to midnight on the 5th is about a day and a
// half, yet gives 2.
test.each([
  ["2026-01-01T23:59", "2026-01-02T00:01", 1],
  ["2026-01-02T00:01", "2026-01-01T23:59", -1],
  // Clocks change in between: in March and October in Europe, in November in America.
  ["2026-03-01", "2026-11-30", 274],
  ["2018-11-03T12:00", "2018-11-05", 2],
])("from %s to %s it is %i days", (from, to, days) => {
  expect(dayDifference(at(from), at(to))).toBe(days);
});

// The number in "Every two weeks" is not taken into account. The Arabic for quarterly contains the
// word for yearly, so the quarterly reading has to win there.
test.each([
  ["Every week", "weekly"],
  ["Every two weeks", "weekly"],
  ["Annual", "yearly"],
  ["DAILY", "daily"],
  ["ربع سنوي", "quarterly"],
  ["سنوي", "yearly"],
  ["شهري", "monthly"],
  ["Never", undefined],
  ["  ", undefined],
])("%j comes back %s", (words, cadence) => {
  expect(parseCadence(words)).toBe(cadence);
});

// A short month must not shift later dates: 31 January gives 30 April, but still 31 March when
// February lies between. The bound is inclusive, as 8 January shows, and a date that is still to
// come stays as it is.
test.each([
  ["2026-01-31", "monthly", "2026-04-15", "2026-04-30"],
  ["2026-01-31", "monthly", "2026-03-05", "2026-03-31"],
  ["2024-02-29", "yearly", "2026-01-01", "2026-02-28"],
  ["2024-02-29", "yearly", "2027-03-01", "2028-02-29"],
  ["2025-11-30T08:15", "quarterly", "2026-02-28", "2026-02-28T08:15"],
  ["2024-01-01", "weekly", "2024-01-10", "2024-01-15"],
  ["2024-01-01", "weekly", "2024-01-08", "2024-01-08"],
  ["2026-03-20T09:30", "daily", "2026-04-02", "2026-04-02T09:30"],
  ["2026-05-01", "weekly", "2026-04-01", "2026-05-01"],
] as const)("%s, %s, comes on or after %s at %s", (date, cadence, day, next) => {
  expect(text(rollForwardRepeat(at(date), cadence, at(day)))).toBe(next);
});

// The first is a Sunday.
test.each([
  ["@this-week", "2026-06-14", "2026-06-08", "2026-06-15"],
  ["@this-month", "2026-12-31", "2026-12-01", "2027-01-01"],
  ["@today", "2026-10-25", "2026-10-25", "2026-10-26"],
])("%s on %s is from %s to %s", (value, now, start, end) => {
  // The afternoon hour proves that ranges begin at midnight and not at the present moment.
  const range = relativeDateRange(value, at(`${now}T15:00`));
  expect([text(range.start), text(range.end)]).toEqual([start, end]);
});

// 17 June is a Wednesday, two days after Monday, so one week back starts 2 + 7 = 9 days earlier,
// on the 8th. The end is the first day that no longer belongs.
test.each([
  ["week", "2026-06-08", "2026-06-15"],
  ["month", "2026-05-01", "2026-06-01"],
  ["year", "2025-01-01", "2026-01-01"],
])("the %s before 17 June 2026 is from %s to %s", (unit, start, end) => {
  const range = periodRange(at("2026-06-17T15:00"), unit, 1);
  expect([text(range.start), text(range.end)]).toEqual([start, end]);
});

const now = at("2026-06-15T10:00");

// A time that has passed today falls back to "Today". From 100 days on, weeks are rounded down
// (120 / 7 gives 17), and from 182 on, months are rounded to the nearest (200 / 30.44 gives 7).
test.each([
  [0, "2026-06-15T11:30", "1 h 30 min"],
  [0, "2026-06-15T12:00", "2 h"],
  [0, "2026-06-15T10:05", "5 min"],
  [0, "2026-06-15T09:00", "Today"],
  [1, "2026-06-16", "Tomorrow"],
  [-1, "2026-06-14", "1 day overdue"],
  [-12, "2026-06-03", "12 days overdue"],
  [99, "2026-09-22", "99 days"],
  [120, "2026-10-13", "17 weeks"],
  [200, "2027-01-01", "7 months"],
])("what is %i days away, on %s, is due in %s", (days, when, expected) => {
  expect(relativeDueText(days, now, at(when), when.includes("T"))).toBe(expected);
});

/**
 * The days are handed in and not worked out from the date, so each row has to keep the two in step
 * with the shared present.
 */
const item = (status: DueItem["status"], days: number, when: string, end?: string): DueItem => ({
  ...{ rowId: "r", databaseId: "d", pageId: "p", name: "Trip", status, days },
  when: at(when),
  timed: when.includes("T"),
  ...(end && { end: at(end) }),
});

test.each<[DueItem, string]>([
  [item("in-progress", 0, "2026-06-13", "2026-06-15"), "In progress · ends today"],
  [item("in-progress", 1, "2026-06-13T08:00", "2026-06-16"), "In progress · ends tomorrow"],
  [item("in-progress", 3, "2026-06-13", "2026-06-18"), "In progress · ends in 3 days"],
  [item("in-progress", 0, "2026-06-15T09:00", "2026-06-15T12:00"), "In progress · ends in 2 h"],
  // By the day it has begun, and by the clock it has not.
  [item("in-progress", 0, "2026-06-15T13:00", "2026-06-15T14:00"), "Starts in 3 h"],
  [item("upcoming", 1, "2026-06-16", "2026-06-18"), "Starts tomorrow"],
  [item("upcoming", 5, "2026-06-20", "2026-06-21"), "Starts in 5 days"],
  [item("upcoming", 5, "2026-06-20"), "5 days"],
  [item("ended", -1, "2026-06-12", "2026-06-14"), "Ended"],
])("a date reads as people say it: %#", (due, expected) => {
  expect(dueText(due, now)).toBe(expected);
});

const minute = 60_000;
// Leading zeros are dropped and later ones stay. 1625 minutes are 1440 + 180 + 5; when every count
// is zero the last unit remains, as "0m". Minus 90 in hours alone gives 1, and the other 30
// minutes are left out.
test.each([
  ["dhm", 27 * 60 + 5, "1d 3h 5m"],
  ["dh", 5 * 60, "5h"],
  ["dhm", 59 / 60, "0m"],
  ["dhm", 24 * 60, "1d 0h 0m"],
  ["h", -90, "1h"],
  ["x", 90, ""],
])("%s of %i minutes: %s", (units, minutes, expected) => {
  const parts = splitCountdown(minutes * minute, units);
  expect(parts.map(({ unit, count }) => `${count}${unit}`).join(" ")).toBe(expected);
});

describe("what a date looks like", () => {
  test("the ring of what comes back fills up", () => {
    expect(cadenceShare({ ...item("today", 0, "2026-06-15"), cadence: "weekly" })).toBe(1);
    expect(cadenceShare({ ...item("upcoming", 7, "2026-06-22"), cadence: "weekly" })).toBe(0);
    expect(cadenceShare(item("today", 0, "2026-06-15"))).toBeUndefined();
  });

  // Both limits are inclusive, 2 and 7 days by default, and either can be changed alone.
  test.each([
    [2, {}, "urgent"],
    [3, {}, "warn"],
    [8, {}, undefined],
    [3, { urgentDays: 5 }, "urgent"],
    [8, { warnDays: 10 }, "warn"],
  ])("%i days with %j: %s", (days, options, tone) => {
    expect(urgencyTone(item("upcoming", days, "2026-06-20"), { options })).toBe(tone);
  });
});
