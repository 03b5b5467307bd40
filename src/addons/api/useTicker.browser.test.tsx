/*
 * Drives useTicker with a faked clock that starts at 10:15:30.200, and collects in told the time
 * of each draw of a Clock. Timers and time pass within act, so that the draws they cause are done
 * before the next expectation.
 */
import { act } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { type TickerPrecision, useTicker } from "./useTicker.ts";

const told: Date[] = [];

function Clock({ precision }: { precision: TickerPrecision }) {
  const now = useTicker(precision);
  told.push(now);
  return null;
}

let root: Root;
beforeEach(() => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
  vi.useFakeTimers({
    toFake: ["setTimeout", "clearTimeout", "Date"],
    now: new Date(2027, 2, 10, 10, 15, 30, 200),
  });
  told.length = 0;
  root = createRoot(document.createElement("div"));
});
// The ticker's timer and subscribers belong to its module and outlive a test. Unmounting while the
// timers are still faked clears them with the same clock that set them.
afterEach(async () => {
  await act(async () => root.unmount());
  vi.useRealTimers();
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: false });
});

const pass = (milliseconds: number) => act(async () => vi.advanceTimersByTime(milliseconds));

test("one timer tells all tiles the time, as often as one of them needs it", async () => {
  const draw = (...precisions: TickerPrecision[]) =>
    act(async () =>
      root.render(precisions.map((precision) => <Clock key={precision} precision={precision} />)),
    );
  await draw("minute", "day");
  expect(vi.getTimerCount()).toBe(1);
  told.length = 0;

  // The next minute is 29,800 ms away and the ticker adds a margin of 50, so it fires at 29,850:
  // not yet here, but within the next 60.
  await pass(29_800);
  expect(told).toEqual([]);
  await pass(60);
  expect(told).toHaveLength(2);
  expect(told[0]).toBe(told[1]);
  expect(told[0]?.getMinutes()).toBe(16);

  await draw("day");
  told.length = 0;
  // That makes it 23:16, still the 10th. The timer went off every minute without telling anyone;
  // one hour more passes midnight.
  await pass(13 * 3_600_000);
  expect(told).toEqual([]);
  await pass(3_600_000);
  expect(told.map((now) => now.getDate())).toEqual([11]);

  await act(async () => root.render(null));
  expect(vi.getTimerCount()).toBe(0);
});

test("who comes back to a page that slept sees the present at once", async () => {
  await act(async () => root.render(<Clock precision="day" />));
  // This moves the date without running a timer, as sleep does.
  vi.setSystemTime(new Date(2027, 2, 12, 8));
  await act(async () => document.dispatchEvent(new Event("visibilitychange")));
  expect(told.at(-1)?.getDate()).toBe(12);
});
