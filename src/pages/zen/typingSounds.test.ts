/*
 * Checks clip, speed and loudness per key, with randomness fixed at 0.
 */
import { expect, test } from "vitest";
import { keySound } from "./typingSounds.ts";

// "a" is 97: 97 % 3 = 1 picks "key2", 97 % 7 = 6 gives 0.95 + 0.09.
test.each([
  ["a", "key2", 1.04],
  ["A", "key3", 0.98],
  [" ", "space", 1.01],
  ["Enter", "heavy", 0.995],
  ["Backspace", "heavy", 0.98],
])("the key %s always has its own sound", (key, clip, rate) => {
  const softest = keySound(key, false, () => 0);
  expect(softest).toEqual({ clip, rate: expect.closeTo(rate, 5), gain: 0.38 });
  expect(keySound(key, true, () => 0)).toEqual({ clip: "release", rate: 1, gain: 0.08 });
});
