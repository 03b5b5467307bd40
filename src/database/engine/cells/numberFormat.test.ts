import { expect, test } from "vitest";
import type { NumberDisplay } from "../../../model/records.ts";
import { formatColumnNumber, hasNumberDisplay, numberFraction } from "./numberFormat.ts";

test.each<[number, NumberDisplay | undefined, string]>([
  [1234.5, undefined, "1234.5"],
  [1234.5, { format: "commas" }, "1,234.5"],
  [3, { decimals: 2 }, "3.00"],
  [1234.567, { decimals: 2 }, "1234.57"],
  [0.25, { format: "percent" }, "0.25%"],
  [1234.5, { format: "JPY" }, "¥1,235"],
  [1.5, { format: "KWD" }, "KWD 1.500"],
  [1.5, { format: "KWD", decimals: 1 }, "KWD 1.5"],
  [1.5, { format: "nonsense" }, "1.5"],
  [1.5, { decimals: 500 }, "1.5"],
])("%d with %j shows as %s", (value, settings, text) => {
  expect(formatColumnNumber(value, settings).replace(/\s/, " ")).toBe(text);
});

test.each<[number, NumberDisplay, number]>([
  [50, {}, 0.5],
  [150, {}, 1],
  [-1, {}, 0],
  [8, { divideBy: 8 }, 1],
  [50, { divideBy: 0 }, 0.5],
  [Number.NaN, {}, 0],
])("%d fills a bar with %j to %d", (value, settings, fraction) => {
  expect(numberFraction(value, settings)).toBe(fraction);
});

test("settings that say what is so anyway are none", () => {
  expect(
    [undefined, { format: "number" }, { showAs: "number" }].map((one) =>
      hasNumberDisplay(one as NumberDisplay),
    ),
  ).toEqual([false, false, false]);
  expect(hasNumberDisplay({ decimals: 0 })).toBe(true);
});
