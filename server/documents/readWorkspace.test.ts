import { expect, test } from "vitest";
import { weightOf } from "./readWorkspace.ts";

/** What V8 needs for each of them, measured with many. */
test.each([
  ["empty lists", "[],", 39],
  ["empty objects", "{},", 64],
  ["numbers under names of their own", '"1a2x":1,', 65],
  ["short texts", '"k3x",', 32],
])("pages made of %s weigh what they take of the memory", (_, piece, bytes) => {
  expect(weightOf(Buffer.from(piece.repeat(100))) / 100).toBeGreaterThanOrEqual(bytes);
});
