import { expect, test } from "vitest";
import { PullProgress, type PullReason } from "./pullProgress.ts";

/** A device that has pulled everything up to the tenth change. */
function caughtUp(): PullProgress {
  const progress = new PullProgress();
  progress.resume({ cursor: 10, restored: "first" });
  progress.begin();
  progress.complete();
  return progress;
}

test("a device pulls at first, and after that what it was told of or may have missed", () => {
  const fresh = new PullProgress();
  fresh.resume({ cursor: 10 });
  expect(fresh.isPullNeeded).toBe(true);

  const progress = caughtUp();
  expect(progress.isPullNeeded).toBe(false);
  progress.hearOf(10);
  expect(progress.isPullNeeded).toBe(false);
  progress.hearOf(12);
  progress.hearOf(11);
  progress.advance(11);
  expect(progress.isPullNeeded).toBe(true);
  progress.advance(12);
  expect(progress.isPullNeeded).toBe(false);
  progress.loseTrack();
  expect(progress.isPullNeeded).toBe(true);
});

test("what is told during a pull needs another one, unless that pull brought it", () => {
  const progress = caughtUp();
  progress.loseTrack();
  progress.begin();
  progress.hearOf(12);
  progress.advance(11);
  progress.complete();
  expect(progress.isPullNeeded).toBe(true);
  progress.advance(12);
  expect(progress.isPullNeeded).toBe(false);
});

test("an acknowledged push needs no pull, unless somebody else's change came before it", () => {
  const progress = caughtUp();
  progress.acknowledge({ previousSeq: 10, seq: 12 });
  progress.hearOf(12);
  expect([progress.cursor, progress.isPullNeeded]).toEqual([12, false]);
  progress.acknowledge({ previousSeq: 13, seq: 14 });
  progress.hearOf(14);
  expect([progress.cursor, progress.isPullNeeded]).toEqual([12, true]);
});

test.each<[PullReason, boolean]>([
  ["unsettled merge", true],
  ["uncertain push", false],
  ["missing base", false],
])("%s: pushes wait until everything was pulled", (reason, mustSettle) => {
  const progress = caughtUp();
  progress.note(reason);
  expect([progress.mustPullFirst, progress.isPullNeeded]).toEqual([true, true]);
  expect(progress.complete()).toBe(mustSettle);
  expect([progress.mustPullFirst, progress.isPullNeeded]).toEqual([false, false]);
});

test("a restored server is pulled anew, once, and counts as joined only after that", () => {
  const progress = caughtUp();
  expect(progress.meetsRestore({})).toBe(false);
  expect(progress.meetsRestore({ restored: "first" })).toBe(false);
  expect(progress.meetsRestore({ restored: "second" })).toBe(true);
  expect(progress.meetsRestore({ restored: "second" })).toBe(false);
  expect([progress.cursor, progress.isPullNeeded, progress.restored]).toEqual([0, true, "first"]);
  expect(progress.complete()).toBe(true);
  expect([progress.completeRestore(), progress.completeRestore()]).toEqual([true, false]);
  expect(progress.restored).toBe("second");
});
