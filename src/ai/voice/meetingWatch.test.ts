/*
 * Feeds a MeetingWatch a series of events, each written as a second and a word, and compares the
 * countdown after every one with the expected text. The clock is a plain number handed in, so
 * minutes of silence pass without waiting.
 */
import { expect, test } from "vitest";
import { MeetingWatch } from "./meetingWatch.ts";

const minute = 60_000;

/** What happens at which second, and what is counted down after it. */
test.each([
  ["nobody speaks", ["299 quiet", "301 quiet", "302 quiet"], [null, "quiet 59", "quiet 58"]],
  ["somebody speaks again", ["301 quiet", "310 loud", "320 quiet"], ["quiet 59", null, null]],
  ["the call ends", ["10 ended", "11 loud", "40 loud"], ["ended 30", "ended 29", "ended 0"]],
  ["the call goes on", ["10 ended", "12 active", "13 loud"], ["ended 30", null, null]],
  ["it is quiet, and then the call ends", ["301 quiet", "305 ended"], ["quiet 59", "quiet 55"]],
  [
    "the person stays",
    ["301 quiet", "305 keep", "306 quiet", "606 quiet"],
    ["quiet 59", null, null, "quiet 59"],
  ],
])("a countdown runs when %s", (_case, events, expected) => {
  const watch = new MeetingWatch(0);
  const seen = events.map((event) => {
    const [second, what] = event.split(" ");
    const now = Number(second) * 1000;
    // Exactly 0.01 still counts as silence, so 0.01 and 0.011 lie on either side of the limit.
    if (what === "keep") watch.keep(now);
    else if (what === "ended" || what === "active") watch.followCall(what === "active", now);
    else watch.hear(what === "loud" ? 0.011 : 0.01, now);
    const countdown = watch.countdown(now);
    return countdown && `${countdown.reason} ${countdown.left}`;
  });
  expect(seen).toEqual(expected);
  // Long after its end a countdown stays at 0 and does not go negative.
  expect(watch.countdown(100 * minute)?.left ?? 0).toBe(0);
});
