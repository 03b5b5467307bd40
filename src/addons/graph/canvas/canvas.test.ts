/*
 * Checks the parts of the canvas that need no drawing: how labels are cut, how groups get colours,
 * and how the camera zooms, glides and flies when given its times by hand.
 */
import { expect, test } from "vitest";
import type { GraphNode } from "../../../model/graph/linkGraph.ts";
import { GraphCamera } from "./GraphCamera.ts";
import { groupColour, groupSlots } from "./groupColours.ts";
import { labelText } from "./nodeLabel.ts";

test("a long name is cut between two signs", () => {
  // 34 signs is the longest name left whole; the icon isn't counted. With 35, the first 33 and the
  // ellipsis remain. A joined emoji counts as one sign and is not split.
  const whole = "a".repeat(34);
  const label = (text: string, icon = "") => labelText({ label: text, icon });
  expect(label(whole, "🌊")).toBe(`🌊 ${whole}`);
  expect(label(`${whole}b`)).toBe(`${"a".repeat(33)}…`);
  expect(label(`${"a".repeat(32)}👩‍🌾bcd`)).toBe(`${"a".repeat(32)}👩‍🌾…`);
  expect(label("🌊".repeat(30))).toBe("🌊".repeat(30));
});

test("branches have their colours by age, and people, days and sites their own", () => {
  const node = (group: string, createdAt: number) => ({ group, createdAt }) as GraphNode;
  // Created at 100 down to 90, so g10 is the oldest; reversing the colours below puts it first.
  const branches = Array.from({ length: 11 }, (_, index) => node(`g${index}`, 100 - index));
  const slots = groupSlots([node("people", 0), node("g0", 500), ...branches]);
  const colours = branches.map(({ group }) => groupColour(group, slots, false)).reverse();
  expect(new Set(colours.slice(0, 10)).size).toBe(10);
  expect(colours[0]).toBe("#337ea9");
  // Ten colours serve eleven branches, so the eleventh begins again with the first.
  expect(colours[10]).toBe(colours[0]);
  expect(groupColour("people", slots, true)).toBe("#e255a1");
  // Plain objects inherit a property of this name, which a careless lookup would return instead of
  // a colour.
  expect(groupColour("constructor", slots, false)).toMatch(/^#/);
});

test("the camera keeps what is under the pointer while it zooms, and has its limits", () => {
  const camera = Object.assign(new GraphCamera(), { width: 800, height: 600 });
  const pointer = { x: 100, y: 500 };
  const place = camera.toGraph(pointer);
  // The scale runs through 1.7, 0.05, 0.15 and 8: the second and last steps hit a limit, and the
  // point must stay put there too.
  for (const factor of [1.7, 0.01, 3, 1e6]) {
    camera.zoomAt(pointer, factor);
    expect(camera.toScreen(place).x).toBeCloseTo(100, 6);
    expect(camera.toScreen(place).y).toBeCloseTo(500, 6);
  }
  expect(camera.place.k).toBe(8);
  camera.zoomAt(pointer, 0);
  expect(camera.place.k).toBe(0.05);
  // One node alone is not blown up to fill the window.
  expect(camera.placeFor({ left: -5, top: -5, right: 5, bottom: 5 })).toEqual({ x: 0, y: 0, k: 2.2 });
});

test("a push glides on and comes to rest, and a flight ends where it should", () => {
  const camera = Object.assign(new GraphCamera(), { width: 800, height: 600 });
  camera.push({ x: 2, y: 0 });
  let frames = 0;
  // The pace shrinks by 0.92 a frame and falls below 0.02 after 56 frames, some 396 units to the
  // left.
  while (camera.advance(0, 16)) frames++;
  expect(frames).toBeGreaterThan(20);
  expect(frames).toBeLessThan(80);
  expect(camera.place.x).toBeLessThan(-200);

  const target = { x: 50, y: 60, k: 4 };
  camera.flyTo(target, 700, 1000);
  // Half the time has passed, but the eased share is 0.875, so the scale is about 3.36.
  camera.advance(1350, 16);
  expect(camera.place.k).toBeGreaterThan(1);
  expect(camera.place.k).toBeLessThan(4);
  // The frame that arrives still counts as movement; the one after it does not.
  expect(camera.advance(1700, 16)).toBe(true);
  expect(camera.place).toEqual(target);
  expect(camera.advance(1716, 16)).toBe(false);
});
