/*
 * Checks that a step starts from the nearest listed size and stops at either end.
 */
import { expect, test } from "vitest";
import { steppedScale } from "./uiScale.ts";

test.each([
  [1.3, 1, 1.5],
  [1.3, -1, 1.1],
  [0.67, -1, 0.67],
  [1.5, 1, 1.5],
  [1.25, 0, 1],
] as const)("from %f a step of %i leads to %f", (scale, step, expected) => {
  expect(steppedScale(scale, step)).toBe(expected);
});
