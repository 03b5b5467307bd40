import { expect, test } from "vitest";
import { dragIcon, type IconBand, type IconDrag, nudgeIcon, placeIcon } from "./iconPlacement.ts";

/** A column of 700 px in the middle of 1000 px. */
const band: IconBand = { width: 968, start: -134, column: 700 };
const drag: IconDrag = { isResize: false, from: { x: 0, y: 0 }, size: 116, x: 0.5, direction: 1 };

test("an icon that was never moved begins with the text", () => {
  const { margins, size } = placeIcon(band, {});
  expect([size, margins.start, margins.end, margins.bottom]).toEqual([116, 0, 0, 0]);
});

test("a large icon pushes the title down by half of its growth, and not at all beside the text", () => {
  const over = placeIcon(band, { size: 200, x: 0.5 }).margins;
  const beside = placeIcon({ width: 1768, start: -534, column: 700 }, { size: 200, x: 0.06 }).margins;
  expect(200 + over.top + over.bottom - 116).toBe(42);
  expect(200 + beside.top + beside.bottom - 116).toBe(0);
});

test("the icon stays inside the page, and its stored place with it", () => {
  const { x, margins } = placeIcon(band, {}, { size: 116, x: 1 });
  expect(margins.start + 116).toBe(band.start + band.width);
  expect(x).toBeCloseTo((968 - 58) / 968);
});

test.each([
  ["a shake of 3 px is a click", {}, { x: 3, y: 0 }, null],
  ["moving goes along the band", {}, { x: 96.8, y: 5 }, { size: 116, x: 0.6 }],
  [
    "right to left, moving left goes on along the line",
    { direction: -1 },
    { x: -96.8, y: 0 },
    { size: 116, x: 0.6 },
  ],
  ["resizing grows around the centre", { isResize: true }, { x: 20, y: 5 }, { size: 156, x: 0.5 }],
  ["an icon ends at 240 px", { isResize: true }, { x: 900, y: 5 }, { size: 240, x: 0.5 }],
  ["an icon keeps 40 px", { isResize: true }, { x: -900, y: -900 }, { size: 40, x: 0.5 }],
] as const)("%s", (_name, rest, pointer, shown) => {
  expect(dragIcon({ ...drag, ...rest }, pointer, band.width)).toEqual(shown);
});

test("with Shift the arrows move an icon the way they point, and resize it", () => {
  const place = { size: 116, x: 0.5 };
  expect(nudgeIcon("ArrowRight", place, 1)).toEqual({ iconX: 0.55 });
  expect(nudgeIcon("ArrowRight", place, -1)).toEqual({ iconX: 0.45 });
  expect(nudgeIcon("ArrowUp", place, 1)).toEqual({ iconX: 0.5, iconSize: 124 });
  expect(nudgeIcon("a", place, 1)).toBeNull();
});
