/*
 * Checks the figures drawn from the counts of each day: streak, focus minutes of a week, grid and
 * labels. Days are looked up by local date, so the cases sit close to midnight and to clock
 * changes, where adding or taking 24 hours would land on a wrong date.
 */
import { afterEach, expect, test, vi } from "vitest";
import { examLabel, nextReviewLabel } from "./studyDays.ts";
import { heatmapCells, studyStreak, weekFocusMinutes } from "./studyFigures.ts";

afterEach(() => vi.unstubAllEnvs());

const at = (text: string) => new Date(text).getTime();

test("today adds to a streak and does not break it", () => {
  // The day with 25 minutes and no reviews still counts as active, while the missing 27 February
  // ends the streak at two.
  const days = {
    "2026-03-01": { n: 3, fresh: 0 },
    "2026-02-28": { n: 0, fresh: 0, min: 25 },
    "2026-02-26": { n: 1, fresh: 1 },
  };
  const now = at("2026-03-02T09:00");
  expect(studyStreak(days, now)).toBe(2);
  expect(studyStreak({ ...days, "2026-03-02": { n: 1, fresh: 0 } }, now)).toBe(3);
  expect([studyStreak({}, now), weekFocusMinutes(days, now)]).toEqual([0, 25]);
});

/** Late on the days after clocks change, 24 hours ago can be the day before yesterday, or still today. */
test.each(["2026-03-30", "2026-10-26", "2018-11-05", "2018-02-18"])(
  "each day counts once around %s",
  (last) => {
    // Counting back in UTC keeps the expected dates free of the clock changes that are being
    // tested.
    const key = (back: number) => {
      const [year = 0, month = 0, day = 0] = last.split("-").map(Number);
      return new Date(Date.UTC(year, month - 1, day - back)).toISOString().slice(0, 10);
    };
    // Seven different powers of ten add up to 1,111,111, so a day that is skipped, doubled or too
    // many shows in its digit.
    const days = Object.fromEntries(
      Array.from({ length: 10 }, (_, back) => [key(back), { n: 1, fresh: 0, min: 10 ** (back % 7) }]),
    );
    for (const time of ["00:10", "12:00", "23:50"]) {
      const now = at(`${last}T${time}`);
      expect([studyStreak(days, now), weekFocusMinutes(days, now)]).toEqual([10, 1_111_111]);
      const cells = heatmapCells(days, now);
      // Fifteen weeks are 105 cells; a date that came twice would make the set smaller.
      expect(new Set(cells.map(({ date }) => date)).size).toBe(105);
    }
  },
);

test("the grid ends with this week, and says what happened on each day", () => {
  const days = {
    "2026-03-07": { n: 12, fresh: 0, min: 25 },
    "2026-03-06": { n: 1, fresh: 1 },
    "2026-03-05": { n: 70, fresh: 0 },
  };
  // Saturday fills the last column, so no cell is in the future. Level 3 comes from reviews plus
  // minutes: 12 + 25 = 37, which is below 60.
  const saturday = heatmapCells(days, at("2026-03-07T12:00"));
  expect(saturday.slice(-4)).toEqual([
    { date: "2026-03-04", level: "0", tooltip: "2026-03-04: 0 reviews" },
    { date: "2026-03-05", level: "4", tooltip: "2026-03-05: 70 reviews" },
    { date: "2026-03-06", level: "1", tooltip: "2026-03-06: 1 review" },
    { date: "2026-03-07", level: "3", tooltip: "2026-03-07: 12 reviews · 25 min focus" },
  ]);
  // Sunday opens a new column: six cells are still to come, and the first one lies 98 days back.
  const sunday = heatmapCells(days, at("2026-03-08T12:00"));
  expect([sunday.filter(({ level }) => level === "future").length, sunday[0]?.date]).toEqual([
    6,
    "2025-11-30",
  ]);
});

test("how far away something is", () => {
  const now = at("2026-10-24T23:30");
  // Calendar days decide, not hours: midnight is only half an hour away and yet reads as tomorrow.
  const labels = ["2026-10-24T08:00", "2026-10-24T23:59", "2026-10-25T00:00", "2026-10-26T00:00"].map((due) =>
    nextReviewLabel(at(due), now),
  );
  expect(labels).toEqual([
    "Next review later today",
    "Next review later today",
    "Next review tomorrow",
    "Next review in 2 days",
  ]);
  expect([1, 9].map(examLabel)).toEqual(["Exam tomorrow", "Exam in 9 days"]);
});
