import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { ChangeRelay } from "./changeRelay.ts";
import { Streams } from "./streams.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test("devices hear of one change at once and of many together, and of their own never", async () => {
  const streams = new Streams();
  let told: string[] = [];
  for (const id of ["a", "b", "c"]) {
    const write = (text: string) => void told.push(`${id}${/"seq":(\d+)/.exec(text)?.[1]}`);
    streams.add({ id, teamId: "t", userId: id, sessionId: id, write, end() {}, cut() {} });
  }
  const changes = new ChangeRelay(streams);
  const heard = async (time: number) => {
    await vi.advanceTimersByTimeAsync(time);
    const all = told;
    told = [];
    return all;
  };
  changes.tell("t", 1, "a");
  expect(await heard(0)).toEqual(["b1", "c1"]);
  changes.tell("t", 2, "a");
  changes.tell("t", 3, "a");
  expect(await heard(5)).toEqual([]);
  expect(await heard(1)).toEqual(["b3", "c3"]);
  changes.tell("t", 4, "a");
  changes.tell("t", 5, "b");
  changes.tell("t", 6, "b");
  expect(await heard(6)).toEqual(["a6", "b6", "c6"]);
  expect(await heard(100)).toEqual([]);
  changes.tell("t", 7);
  expect(await heard(0)).toEqual(["a7", "b7", "c7"]);
});
