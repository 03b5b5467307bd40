/*
 * Paints a river valley from back to front: sky, clouds and glow, a hazy far ridge, two steep
 * walls, a row of trees, water, a near bank and six large trees. ridgeLine computes each outline,
 * and mountains or ground then draws it over what is already there, so the order of the calls is
 * the order of depth. paintInOil comes last because it works on the finished canvas, and paint
 * returns its result.
 */
import { clouds, glow, sky, water } from "../airAndWater.js";
import { height, taperedPath, width } from "../canvas.js";
import { ground, mountains, peak, ridgeLine, together } from "../land.js";
import { paintInOil } from "../oil.js";
import { foliage, treeLine } from "../trees.js";

export function paint(scene) {
  const { ctx, random } = scene;
  sky(
    scene,
    [
      [0, "#9db4bd"],
      [0.5, "#e7dcb9"],
      [1, "#f7e2a8"],
    ],
    430,
  );
  clouds(scene, { bottom: 330, scale: 170, cover: 0.04, light: "#fff2cf", dark: "#c9b79a", seed: 2 });
  glow(scene, 760, 300, 560, "#ffe9ae", 0.9);
  const far = ridgeLine(scene, {
    base: 410,
    rise: 50,
    scale: 170,
    seed: 5,
    shape: together(peak(700, 90, 260, 2.5), peak(900, 120, 170, 3)),
  });
  mountains(scene, far, {
    light: "#f0d9a4",
    dark: "#b9a584",
    haze: "#f1dca6",
    hazeFrom: 20,
    hazeTo: 160,
    grain: 60,
  });
  const left = ridgeLine(scene, {
    base: 430,
    rise: 40,
    scale: 120,
    seed: 12,
    shape: together(peak(130, 330, 430, 5), peak(420, 60, 200, 3)),
  });
  mountains(scene, left, {
    light: "#e2c089",
    dark: "#7d6a5c",
    haze: "#d8b97c",
    hazeFrom: 160,
    hazeTo: 420,
    grain: 64,
    steep: 3.4,
    seed: 3,
  });
  const right = ridgeLine(scene, {
    base: 440,
    rise: 40,
    scale: 130,
    seed: 30,
    shape: together(peak(1500, 290, 360, 4)),
  });
  mountains(scene, right, {
    light: "#c9a26b",
    dark: "#5f5450",
    haze: "#c9a86a",
    hazeFrom: 150,
    hazeTo: 380,
    grain: 64,
    steep: 3.4,
    seed: 9,
  });
  // The row starts and ends 20 units beyond the canvas so that it shows no end at either side.
  treeLine(scene, -20, width + 20, 476, 34, ["#4a4526", "#7a6e34", "#d2b45c"], { tall: 1.2 });
  water(scene, 480, height, { tint: "#b39a5e", strength: 0.18, ripple: 8, deep: "#4d4a32" });
  ground(
    scene,
    470,
    [
      [0, "#b59a4a"],
      [0.4, "#75693a"],
      [1, "#2f2d1c"],
    ],
    {
      line: ridgeLine(scene, {
        base: 800,
        rise: 60,
        scale: 330,
        seed: 7,
        shape: together(peak(60, 330, 620, 1.6), peak(1640, 300, 470, 1.5)),
      }),
    },
  );
  for (const [x, y, size] of [
    [170, 420, 120],
    [310, 470, 84],
    [50, 500, 130],
    [1440, 400, 130],
    [1560, 470, 120],
    [1320, 500, 74],
  ]) {
    ctx.fillStyle = "#30281a";
    // Filled before the foliage so that the leaves cover the trunk's upper end. For the first
    // tree, size 120 at y 420, the trunk runs from y 624 up to 384 while its width value falls
    // from 18 to 3.6.
    ctx.fill(
      taperedPath(
        [
          [x + 6, y + size * 1.7],
          [x - 5, y + size * 0.6],
          [x + 3, y - size * 0.3],
        ],
        (t) => size * 0.15 * (1 - t * 0.8),
      ),
    );
    // The dab follows the tree's size, about 9.2 for size 120 and 5.7 for 74. Trees on either side
    // of x = 800 get opposite signs of lightX, so their lighting is mirrored.
    foliage(scene, x, y, size, size * 0.85, ["#2b2a16", "#645c28", "#cfa94a"], {
      count: 520,
      dab: size / 13,
      gaps: 0.05,
      lightX: x < 800 ? 0.6 : -0.6,
    });
  }
  return paintInOil(ctx, random, { layers: [22, 10, 5, 2.8], jitter: 7 });
}
