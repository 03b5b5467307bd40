/*
 * Checks the wording of `countdownFigures` against one fixed moment. The helpers build items
 * relative to that moment, the table pairs each with a choice of units and the expected text, and
 * the test joins figures, units and closing word into one line to compare.
 */
import { expect, test } from "vitest";
import type { DueItem } from "../../../database/engine/modules/moduleResult.ts";
import { countdownFigures } from "./countdownFigures.ts";

/**
 * Months count from 0, so this is 10 March, local time. The 11 hours 40 min left until midnight
 * are part of several expected texts.
 */
const now = new Date(2027, 2, 10, 12, 20);

/** Something due on a day of March, or over several days. */
const due = (day: number, more: Partial<DueItem> = {}): DueItem => ({
  rowId: "row",
  databaseId: "database",
  pageId: "page",
  name: "Rent",
  when: new Date(2027, 2, day),
  timed: false,
  status: day < 10 ? "overdue" : day === 10 ? "today" : "upcoming",
  days: day - 10,
  ...more,
});
/**
 * Only the moment is replaced; status and days still follow from the day, so a time on the 9th is
 * overdue by one day.
 */
const timed = (day: number, hour: number, minute = 0) =>
  due(day, { when: new Date(2027, 2, day, hour, minute), timed: true });
/**
 * Starts on the 9th and counts days to the end's day of the month, so the end has to lie in March:
 * the 13th gives 3.
 */
const running = (end: Date, more: Partial<DueItem> = {}) =>
  due(9, { status: "in-progress", end, days: end.getDate() - 10, ...more });

// Each row holds a name, an item, the chosen units and the text. From the 9th at 10:20 until now
// are 26 hours, hence 1 day 2 hours 0 min: a zero at the end stays, while leading zeros are
// dropped.
test.each<[string, DueItem, string | undefined, string]>([
  ["days", due(22), undefined, "12 days"],
  ["the next day", due(11), undefined, "Tomorrow"],
  ["a date that has passed", due(9), undefined, "1 day overdue"],
  ["a range", running(new Date(2027, 2, 13)), undefined, "3 days left"],
  ["a chosen row that is over", due(8, { status: "ended", days: -2 }), "dhm", "Ended"],
  ["a time later today", timed(10, 15, 40), undefined, "3 h 20 min"],
  ["a time of the next morning", timed(11, 9), "", "20 h 40 min"],
  ["days only", timed(10, 15, 40), "d", "Today"],
  ["hours until a whole day", due(13), "hm", "59 hours 40 min"],
  ["leading units that are nothing", timed(10, 15, 40), "dhm", "3 hours 20 min"],
  ["a time that has passed", timed(9, 10, 20), "dhm", "1 day 2 hours 0 min overdue"],
  ["the end of a range's last day", running(new Date(2027, 2, 10)), "hm", "11 hours 40 min left"],
  ["the hour at which a range ends", running(new Date(2027, 2, 10, 14, 20)), "h", "2 hours left"],
  ["a unit that there is not", due(22), "weeks", "12 days"],
  [
    "a row behind the notes password",
    due(10, { locked: true, when: now, status: "upcoming" }),
    "dhm",
    "Today",
  ],
])("counts %s", (_, item, units, text) => {
  const { figures, word } = countdownFigures(item, now, units);
  // Units and word may be missing and are filtered out before joining. A figure of "0" survives,
  // since it is a string that is not empty.
  const shown = [...figures.flatMap(({ figure, unit }) => [figure, unit]), word];
  expect(shown.filter(Boolean).join(" ")).toBe(text);
});
