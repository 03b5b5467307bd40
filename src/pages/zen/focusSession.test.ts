/*
 * Drives a focus session through its phases on a faked clock that starts at 0. The two callbacks
 * record what the session reports in `told` and `chimes`, both emptied before each test. Time
 * moves only through `pass`, so a phase changes at its tick or by a direct call.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { FocusSessionSummary } from "../../seams/focusSession.ts";
import { FocusSession } from "./focusSession.ts";
import { shareLeft, timeLeft } from "./focusTimer.ts";

const minute = 60_000;
let told: FocusSessionSummary[];
let chimes: number;

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  told = [];
  chimes = 0;
});
afterEach(() => vi.useRealTimers());

const begin = (minutes: number) =>
  new FocusSession("a", minutes, {
    onPhaseEnd: () => chimes++,
    onFocusEnd: (summary) => told.push(summary),
  });

/**
 * Setting the system time fires no timers, hence the tick by hand. One tick advances by one phase
 * at most, so a stretch and its break need separate calls.
 */
function pass(session: FocusSession, minutes: number): void {
  vi.setSystemTime(Date.now() + minutes * minute);
  session.tick();
}

test("a stretch that runs out tells what was written where, and leads to a break and the next round", () => {
  const session = begin(25);
  session.noteEdit("one");
  session.noteEdit("one");
  session.moveTo("b");
  pass(session, 24.9);
  // 24.9 of 25 minutes leave 0.1 minutes, which is six seconds.
  expect([told, chimes, timeLeft(session.timer())]).toEqual([[], 0, "0:06"]);
  pass(session, 0.1);
  expect(told).toEqual([{ minutes: 25, completed: true, pages: { a: ["one"], b: [] } }]);
  expect([session.timer().phase, timeLeft(session.timer())]).toEqual(["break", "5:00"]);
  pass(session, 2.5);
  expect(shareLeft(session.timer())).toBe(0.5);
  pass(session, 2.5);
  expect([session.timer().phase, chimes]).toEqual(["done", 2]);
  session.restart(25);
  session.noteEdit("two");
  pass(session, 3.2);
  session.end();
  // The 3.2 minutes are rounded down to 3. Page "a" is missing because the restart forgot the
  // earlier edits and kept only the current page.
  expect(told.at(-1)).toEqual({ minutes: 3, completed: false, pages: { b: ["two"] } });
});

test("the timer button makes the running stretch longer until it ends it", () => {
  const session = begin(0);
  const press = () => {
    session.press();
    return timeLeft(session.timer());
  };
  press();
  pass(session, 10);
  // Ten minutes in, the stretch grows to 50 and then 90 minutes, still counted from its start: 40
  // and 80 remain.
  expect([press(), press()]).toEqual(["40:00", "80:00"]);
  press();
  expect([session.timer().phase, told]).toEqual([
    "off",
    [{ minutes: 10, completed: false, pages: { a: [] } }],
  ]);
});

test("an odd length is turned off by the button, and less than a minute is not worth a word", () => {
  const session = begin(30);
  pass(session, 0.7);
  session.press();
  expect([session.timer().phase, told]).toEqual(["off", []]);
  session.restart(30);
  pass(session, 30);
  // The break is a fifth of the stretch, 30 / 5 = 6, above the minimum of five.
  expect(timeLeft(session.timer())).toBe("6:00");
  session.press();
  expect(session.timer()).toMatchObject({ phase: "focus", minutes: 25 });
});
