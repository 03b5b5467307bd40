/*
 * Checks the scheduler by fixed examples and by random series of grades. Each scenario starts from
 * one local Monday afternoon and feeds the state that scheduleCard returns into the next call, as
 * a real card would go through it. The rest covers the helpers around it: labels, the cap before
 * an exam, and the reading of stored states.
 */
import fc from "fast-check";
import { expect, test } from "vitest";
import { newSpaceData, statesById } from "../cards/spaceData.ts";
import {
  examCap,
  type Grade,
  initialDifficulty,
  intervalLabel,
  intervalPreviews,
  nextInterval,
  retrievability,
  scheduleCard,
} from "./scheduleCard.ts";

const day = 86_400_000;
/**
 * Text without an offset is read as local time, so the midnights expected below hold in whatever
 * zone the tests run.
 */
const at = (text: string) => new Date(text).getTime();
const monday = at("2026-03-02T15:00");
const grades: Grade[] = [1, 2, 3, 4];

test("the first grades, with every retention, and what their buttons say", () => {
  // "Again" is left out because its delay is a fixed five minutes and does not come from
  // nextInterval.
  const intervals = (retention: number) =>
    grades.slice(1).map((grade) => nextInterval(scheduleCard(undefined, "c", grade, monday).s, retention));
  // At 0.9 the interval is the rounded stability: 3.7145 gives 4 days. At 0.8 it is about 2.4
  // times as long: 8.9 gives 9.
  expect([0.9, 0.8, 0.95].map(intervals)).toEqual([
    [1, 4, 14],
    [3, 9, 33],
    [1, 2, 6],
  ]);
  expect(scheduleCard(undefined, "c", 3, monday)).toEqual({
    id: "c",
    version: 1,
    due: at("2026-03-06T00:00"),
    s: 3.7145,
    d: initialDifficulty(3),
    reps: 1,
    lapses: 0,
    last: monday,
  });
  // Due times are midnights, so from 15:00 one day reads as 9h, and four days as 3.4, thus "3d".
  expect(intervalPreviews(undefined, monday).map(intervalLabel)).toEqual(["5m", "9h", "3d", "13d"]);
});

test("Good twice, then forgotten", () => {
  const first = scheduleCard(undefined, "c", 3, monday);
  const second = scheduleCard(first, "c", 3, monday + 4 * day);
  expect(second.s).toBeCloseTo(14.808, 3);
  expect(second.due).toBe(at("2026-03-21T00:00"));
  // The suspended flag has to survive a grade, and only a card with earlier grades gains a lapse.
  const third = scheduleCard({ ...second, suspended: true }, "c", 1, monday + 20 * day);
  expect(third).toMatchObject({
    version: 3,
    reps: 3,
    lapses: 1,
    suspended: true,
    due: monday + 20 * day + 300_000,
  });
  expect(third.s).toBeLessThan(second.s);
  expect(scheduleCard(undefined, "c", 1, monday)).toMatchObject({
    lapses: 0,
    s: 0.4872,
    d: initialDifficulty(1),
  });
});

test("whatever is answered and whenever, numbers stay in their bounds and a day begins with its cards", () => {
  // A negative wait is a clock that was set back; it counts as no time passed, which leaves the
  // stability as it was for the grades above "Again".
  const review = fc.record({
    grade: fc.constantFrom(...grades),
    wait: fc.integer({ min: -2 * day, max: 900 * day }),
  });
  fc.assert(
    fc.property(fc.array(review, { maxLength: 30 }), fc.constantFrom(0.8, 0.95), (reviews, retention) => {
      let now = monday;
      let state = scheduleCard(undefined, "c", 2, now, retention);
      for (const { grade, wait } of reviews) {
        now += wait;
        const next = scheduleCard(state, "c", grade, now, retention);
        expect(next.d).toBeGreaterThanOrEqual(1);
        expect(next.d).toBeLessThanOrEqual(10);
        expect(grade === 1 ? next.s <= state.s : next.s >= state.s).toBe(true);
        const start = new Date(next.due);
        const isStart =
          start.getTime() === new Date(start.getFullYear(), start.getMonth(), start.getDate()).getTime();
        // The longest interval is 36,500 days; the two extra leave room for clock changes.
        expect(grade === 1 || (isStart && next.due > now && next.due < now + 36_502 * day)).toBe(true);
        state = next;
      }
    }),
    { numRuns: 200 },
  );
});

test("a card is remembered by nine in ten when its stability has passed", () => {
  for (const s of [0.5, 4, 900])
    expect([retrievability(0, s), retrievability(s, s)]).toEqual([1, expect.closeTo(0.9)]);
});

// Ten days ahead give 5, three give 1.5 and so 2. The exam day itself, past days and impossible
// dates give no cap.
test.each([
  ["2026-03-12", 5],
  ["2026-03-05", 2],
  ["2026-03-03", 1],
  ["2026-03-02", undefined],
  ["2026-02-01", undefined],
  ["2026-04-31", undefined],
  ["soon", undefined],
  [undefined, undefined],
])("an exam on %s caps intervals at %s days", (exam, cap) =>
  expect(examCap({ ...newSpaceData("course"), exam }, monday)).toBe(cap),
);

test.each([
  [5 / 1440, "5m"],
  [0.5, "12h"],
  [30, "30d"],
  [31, "1mo"],
  [45, "2mo"],
  [400, "1.1y"],
])("%s days read %s", (days, label) => expect(intervalLabel(days * day)).toBe(label));

// Both entries for "a" have version 1, and the one with two reps, listed last, is expected to
// stay.
test("an entry with a missing or endless number counts as none", () => {
  const state = scheduleCard(undefined, "a", 3, monday);
  const odd = { ...state, id: "b", s: Number.POSITIVE_INFINITY };
  const { last: _last, ...rest } = { ...state, id: "c" };
  expect([...statesById([state, odd, rest as typeof state, { ...state, reps: 2 }]).values()]).toEqual([
    { ...state, reps: 2 },
  ]);
});
