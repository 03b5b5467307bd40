/*
 * Paints a calm sound at dusk, with a dark wooded coast, a strip of light on the water, near rocks
 * and three boats. The coast's ridge array serves twice, for the land and for the base of its
 * trees. paintInOil runs last, with a constant flow.
 */
import { clouds, glow, sky, water } from "../airAndWater.js";
import { clamp, height, width } from "../canvas.js";
import { mound, mountains, ridgeLine } from "../land.js";
import { fineBrushes, paintInOil } from "../oil.js";
import { sailBoat } from "../people.js";
import { treeLine } from "../trees.js";

const level = () => 0.02;

export function paint(scene) {
  const { ctx, random } = scene;
  sky(
    scene,
    [
      [0, "#39506b"],
      [0.4, "#7d8494"],
      [0.7, "#d79a78"],
      [0.9, "#f6b45f"],
      [1, "#fbd189"],
    ],
    400,
  );
  clouds(scene, {
    top: 60,
    bottom: 400,
    scale: 70,
    stretch: 9,
    cover: 0.05,
    light: "#f6a869",
    dark: "#6c5668",
    lightY: 18,
    seed: 3,
  });
  glow(scene, 620, 398, 420, "#ffe2a0", 0.9);
  const coast = ridgeLine(scene, {
    base: 400,
    rise: 12,
    scale: 160,
    seed: 6,
    shape: (x) => mound(1300, 54, 560, 1.5)(x),
  });
  mountains(scene, coast, { light: "#4b4450", dark: "#2f3140", grain: 60 });
  treeLine(
    scene,
    900,
    width + 20,
    (x) => coast[clamp(x, 0, width) | 0] + 6,
    34,
    ["#1f2430", "#2f3038", "#5a4640"],
    { vary: 0.6 },
  );
  water(scene, 402, height, {
    tint: "#6f7488",
    strength: 0.2,
    ripple: 6,
    sparkle: "#ffd690",
    sparkleAt: 620,
    deep: "#27384d",
  });
  const rocks = ridgeLine(scene, {
    base: 740,
    rise: 40,
    scale: 120,
    seed: 15,
    shape: mound(60, 150, 430, 1.4),
  });
  mountains(scene, rocks, { light: "#7d6660", dark: "#20242f", grain: 46 });
  for (const [x, size] of [
    [520, 62],
    [770, 44],
    [860, 30],
  ])
    sailBoat(scene, x, 410 + size * 0.55, size, { sail: "#3f3c4c", hull: "#23242f", lean: 0.02 });
  return paintInOil(ctx, random, { ...fineBrushes, flow: level });
}
