/*
 * Checks how layouts and settings come back from the storage and how times are worded, without
 * rendering anything. The storage of a fake context is the meeting point: values are put there
 * through keepLayout or directly, broken ones among them, and the readers have to make sense of
 * them.
 */
import { expect, test, vi } from "vitest";
import { fakeContext } from "../../api/contextFixture.ts";
import { graphTimeAgo } from "./graphTimeAgo.ts";
import { keepLayout, readLayout } from "./storedLayouts.ts";
import { readStored } from "./storedSettings.ts";

const layoutOf = (nodes: number) =>
  Object.fromEntries(Array.from({ length: nodes }, (_, node) => [`page:${node}`, [node, 1 + node] as const]));

test("layouts share a small room, and the oldest ones leave it", () => {
  const context = fakeContext();
  // As JSON, 9000 nodes take about 213,000 letters, so two such layouts fit into the room of
  // 500,000 and a third does not. The small one hardly counts.
  const [small, large] = [layoutOf(10), layoutOf(9000)];
  keepLayout(context, "layout:a", small);
  keepLayout(context, "layout:b", large);
  keepLayout(context, "layout:c", large);
  expect(readLayout(context, "layout:a")).toEqual(small);
  // The latest go first: d and c are kept, and b no longer fits.
  keepLayout(context, "layout:d", large);
  expect(readLayout(context, "layout:b")).toBeUndefined();
  expect(readLayout(context, "layout:c")).toBeDefined();
  // More than a million letters are too many even alone. The layout is not stored, what was there
  // under its name goes as well, and d stays.
  keepLayout(context, "layout:c", layoutOf(40_000));
  expect(readLayout(context, "layout:c")).toBeUndefined();
  expect(readLayout(context, "layout:d")).toBeDefined();
});

test("what makes no sense in the storage counts as missing", () => {
  // Each query matches, so the wish for less motion does too. The defaults are worked out at each
  // reading, so this has to be in place before.
  vi.stubGlobal("window", { matchMedia: () => ({ matches: true }) });
  const context = fakeContext();
  context.storage.set("layout:a", { "page:1": [1, 2], "page:2": [1], "page:3": "here" });
  expect(readLayout(context, "layout:a")).toEqual({ "page:1": [1, 2] });
  context.storage.set("view", { mode: "round", depth: 2.5, panel: true });
  // Each value is judged by itself: "round" is no mode and 2.5 no whole number, but the panel
  // stays open.
  expect(readStored(context, "view")).toEqual({ mode: "global", depth: 2, panel: true });
  // 7 lies above the range, 1 is still within it, and null is not a boolean.
  context.storage.set("settings", { repel: 7, cluster: 1, motion: null });
  // The system asks for less motion, and nobody has chosen otherwise.
  expect(readStored(context, "settings")).toMatchObject({ repel: 0.55, cluster: 1, motion: false });
  context.storage.set("settings", { motion: true });
  expect(readStored(context, "settings").motion).toBe(true);
  vi.unstubAllGlobals();
});

const minute = 60_000;
// Most of these lie just below a limit: 59.4 rounds to 59 minutes, while 59.5 would round to 60
// and read as 1 h.
test.each([
  [0.4, "just now"],
  [1.5, "2 min ago"],
  [59.4, "59 min ago"],
  [60 * 23.4, "23 h ago"],
  [60 * 24 * 29.4, "29 d ago"],
])("%d minutes ago reads “%s”", (minutes, text) => {
  expect(graphTimeAgo(0, minutes * minute)).toBe(text);
});
