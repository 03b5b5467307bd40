/*
 * Checks how ages round at the borders between the steps, against a fixed noon in June, so that
 * the oldest case still falls in 2027.
 */
import { expect, test } from "vitest";
import { editedAgo } from "./editedAgo.ts";

const minute = 60_000;

test.each([
  [29_000, "Edited just now"],
  [59 * minute + 20_000, "Edited 59m ago"],
  [59 * minute + 40_000, "Edited 1h ago"],
  [23 * 60 * minute + 20 * minute, "Edited 23h ago"],
  [23 * 60 * minute + 30 * minute, expect.stringMatching(/^Edited .*2027/)],
])("%i ms ago reads %s", (age, text) => {
  const now = new Date(2027, 5, 12, 12).getTime();
  expect(editedAgo(now - age, now)).toEqual(text);
});
