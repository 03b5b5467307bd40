/*
 * Pins down the rules for cover values: which backgrounds are painted, how photos are credited,
 * how a picture moves and which files are accepted. The functions are called directly, without a
 * page.
 */
import { expect, test } from "vitest";
import { coverBackground } from "../../model/media/coverBackground.ts";
import {
  coverFileError,
  coverGradients,
  coverOverflow,
  dragCover,
  nudgeCover,
  photoCover,
  unsplashCredit,
} from "./coverValues.ts";

const photo = "https://images.unsplash.com/photo-1";
/**
 * Taken from the function itself, so the cases below compare with the same link without spelling
 * it out.
 */
const home = unsplashCredit(photo)?.home;

test.each<[string, boolean]>([
  ...coverGradients.map((gradient): [string, boolean] => [gradient, true]),
  ["#d8e2dc", true],
  ["oklch(0.9 0.1 120 / 0.5)", true],
  ["url(https://example.com/see.png)", false],
  ["linear-gradient(red, blue), url(//example.com)", false],
  ["image-set('x.png' 1x)", false],
  ["u\\72l(//example.com)", false],
  ["red; position: fixed", false],
  ["var(--anything)", false],
])("the background %s is painted: %s", (cover, isPainted) => {
  // A value is either passed on unchanged or dropped whole; nothing is repaired.
  expect(coverBackground(cover)).toBe(isPainted ? cover : undefined);
});

test.each([
  ["no credit", photo, { name: "Unsplash", profile: home }],
  [
    "a name with signs of its own",
    photoCover({ full: photo, name: "Ann | 100%", profile: "https://unsplash.com/@ann" }),
    { name: "Ann | 100%", profile: "https://unsplash.com/@ann" },
  ],
  ["a broken name", `${photo}#unsplash=100%|x`, { name: "Unsplash", profile: home }],
  [
    "a profile that only begins like the service",
    photoCover({ full: photo, name: "Ann", profile: "https://unsplash.com.evil.example/@ann" }),
    { name: "Ann", profile: home },
  ],
])("a photo is credited with %s", (_name, cover, credit) => {
  // An unreadable name or a profile on another host falls back by itself: the third case loses its
  // name, the last one only its profile link.
  expect(unsplashCredit(cover)).toEqual({ ...credit, home });
});

test("a picture follows the pointer along the sides that lie outside the banner only", () => {
  const overflow = coverOverflow({ width: 1000, height: 1000 }, { width: 500, height: 200 });
  // To fill 500 by 200 the square is scaled by 0.5 to 500 by 500, which leaves nothing over in
  // width and 300 in height.
  expect(overflow).toEqual({ width: 0, height: 300 });
  // Dragging down 30 of those 300 pixels is 10 percent, so y goes from 50 to 40; x stays, as no
  // width is hidden.
  expect(dragCover({ x: 30, y: 50 }, 90, 30, overflow)).toEqual({ x: 30, y: 40 });
  // Upwards, 900 pixels would add 300 percent, and y stops at 100.
  expect(dragCover({ x: 30, y: 50 }, 0, -900, overflow)).toEqual({ x: 30, y: 100 });
});

test("arrows move a cover within its bounds", () => {
  expect(nudgeCover("ArrowRight", { x: 95, y: 50 }, true)).toEqual({ x: 100, y: 50 });
  expect(nudgeCover("ArrowUp", { x: 95, y: 50 }, false)).toEqual({ x: 95, y: 48 });
  expect(nudgeCover("Enter", { x: 95, y: 50 }, false)).toBeNull();
});

test.each([
  [{ type: "image/bmp", size: 10 }, "Choose a PNG, JPEG, WebP, or GIF image."],
  [{ type: "image/png", size: 20 * 1024 * 1024 }, "Cover photos must be smaller than 15 MB."],
  [{ type: "image/png", size: 15 * 1024 * 1024 }, null],
])("a file %o as a cover: %s", (file, error) => {
  // The limit itself is still allowed: exactly 15 MB gives null.
  expect(coverFileError(file)).toBe(error);
});
