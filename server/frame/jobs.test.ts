/*
 * Plays wrong and jumping clocks to `Jobs` without real waiting: advancing the fake timers moves
 * date and interval together, while setting the system time shifts the date alone, as a clock that
 * jumps does.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { Clock, day, hour, minute, second } from "./clock.ts";
import { Jobs } from "./jobs.ts";
import { ServerLog } from "./serverLog.ts";

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date", "performance", "setInterval", "clearInterval"] });
});
afterEach(() => {
  vi.useRealTimers();
});

test("what deletes waits until the clock has run evenly, and begins anew when that jumps", async () => {
  const clock = new Clock();
  const jobs = new Jobs(clock, new ServerLog({ print: false, keep: false }));
  const [cleanUp, mails] = [vi.fn(), vi.fn()];
  jobs.addCleanUp("clean-up", hour, cleanUp);
  jobs.add("mails", second, mails);
  jobs.start();

  const rightTime = Date.now();
  vi.setSystemTime(rightTime + 400 * day);
  await vi.advanceTimersByTimeAsync(3 * second);
  expect([cleanUp.mock.calls.length, mails.mock.calls.length > 0]).toEqual([0, true]);
  // After the return, 9 minutes of even running are too few for a clean-up, and 11 are enough.
  vi.setSystemTime(rightTime + 3 * second);
  await vi.advanceTimersByTimeAsync(9 * minute);
  expect(cleanUp).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(2 * minute);
  expect(cleanUp).toHaveBeenCalledOnce();

  // By this date the hourly clean-up is long overdue, so only the lost trust holds it back.
  vi.setSystemTime(Date.now() + 400 * day);
  expect(clock.isTrusted()).toBe(false);
  await vi.advanceTimersByTimeAsync(minute);
  expect(cleanUp).toHaveBeenCalledOnce();
  await jobs.stop();
});
