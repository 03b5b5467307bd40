/*
 * Compares signs only, as differences may exceed 1; 1.10.0 is above 1.9.0 because parts are
 * numbers.
 */
import { expect, test } from "vitest";
import { compareVersions } from "./appVersion.ts";

test.each([
  ["1.88.1", "1.88.1", 0],
  ["1.89", "1.88.1", 1],
  ["1.88.1.7", "1.88.1", 0],
  ["1.9.0", "1.10.0", -1],
  ["2.x", "2.0.0", 0],
])("%s against %s", (one, other, order) => {
  expect(Math.sign(compareVersions(one, other))).toBe(order);
});
