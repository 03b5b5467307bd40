/*
 * Checks the pure rules behind Zen's settings: reading stored text, stepping the text size,
 * cycling through a list, and the range of blocks that focus lights.
 */
import { afterEach, expect, test, vi } from "vitest";
import { focusLitRange } from "./focusLighting.ts";
import { loadZenSettings, nextInCycle, stepZenTextSize } from "./zenSettings.ts";

afterEach(() => vi.unstubAllGlobals());

const usual = { focus: "paragraph", theme: "paper", zoom: 1, hints: 0, typing: false };

// A stored value must match an offered one exactly: zoom 1.2 becomes 1 rather than the nearest
// size, and the text "true" does not switch typing on. Valid neighbours of a wrong value are kept.
test.each([
  ["nothing", null, usual],
  ["no JSON", "{", usual],
  ["no record", "null", usual],
  ["values that are not offered", '{"theme":"pink","zoom":1.2,"focus":7,"typing":"true","hints":"x"}', usual],
  [
    "one wrong value among others",
    '{"theme":"dusk","zoom":1.75,"focus":"all","typing":true,"hints":2}',
    { ...usual, theme: "dusk", zoom: 1.75, typing: true, hints: 2 },
  ],
])("settings stored as %s", (_name, stored, expected) => {
  vi.stubGlobal("localStorage", { getItem: () => stored });
  expect(loadZenSettings()).toEqual(expected);
});

// 1.2 is nearest to 1.15, so one step up gives 1.3. Both ends hold, and step 0 leads from 1.75 to
// 1.
test("text grows and shrinks from the nearest size, and no further than the list", () => {
  const steps = [stepZenTextSize(1.2, 1), stepZenTextSize(2.5, 1), stepZenTextSize(1, -1)];
  expect([...steps, stepZenTextSize(1.75, 0)]).toEqual([1.3, 2.5, 1, 1]);
});

// An unknown 30 has index -1, and adding one gives the first item.
test("a cycle begins again after its end, and with what it does not know", () => {
  expect([nextInCycle([0, 25, 50], 25), nextInCycle([0, 25, 50], 50), nextInCycle([0, 25], 30)]).toEqual([
    50, 0, 0,
  ]);
});

test.each([
  // Lit blocks stand in capitals; h is a heading, the caret is in the block with the number.
  ["section", "a b h c d h e", 3, "a b H C D h e"],
  ["section", "a b h c d h e", 2, "a b H C D h e"],
  ["section", "a b h c d h e", 1, "A B h c d h e"],
  ["section", "a b h c d h e", 6, "a b h c d H E"],
  ["paragraph", "a h b", 2, "a h B"],
  ["off", "a h b", 0, "A H B"],
] as const)("%s lights %s, written at %i", (level, page, index, lit) => {
  const types = page.split(" ").map((sign) => (sign === "h" ? "heading2" : "paragraph"));
  const [start, end] = focusLitRange(types, index, level);
  // The end is exclusive: written at 3, the section runs from 2 up to 5, where the next heading
  // stands.
  const shown = page.split(" ").map((sign, at) => (at >= start && at < end ? sign.toUpperCase() : sign));
  expect(shown.join(" ")).toBe(lit);
});
