/*
 * Paints an autumn river view from the sky forwards: pale far mountains, low hills, a band of
 * coloured trees, water, a near bank and six framing trees. The band and the framing trees share
 * one set of three palettes, picked at random for the first and by index for the second.
 * paintInOil gets the finished canvas last and its result is returned.
 */
import { clouds, glow, sky, water } from "../airAndWater.js";
import { taperedPath, width } from "../canvas.js";
import { ground, mound, mountains, ridgeLine } from "../land.js";
import { fineBrushes, paintInOil } from "../oil.js";
import { foliage } from "../trees.js";

export function paint(scene) {
  const { ctx, random } = scene;
  sky(
    scene,
    [
      [0, "#86a8bf"],
      [0.5, "#d5dcd0"],
      [1, "#fbe3b3"],
    ],
    400,
  );
  clouds(scene, {
    bottom: 350,
    scale: 170,
    stretch: 3,
    cover: 0.04,
    light: "#fff2d8",
    dark: "#b9bfc4",
    seed: 6,
  });
  glow(scene, 700, 370, 480, "#fff0c4", 0.7);
  const far = ridgeLine(scene, {
    base: 396,
    rise: 50,
    scale: 330,
    seed: 4,
    shape: (x) => mound(620, 90, 420)(x) + mound(1150, 70, 380)(x),
  });
  mountains(scene, far, {
    light: "#a9b3c4",
    dark: "#7288a8",
    haze: "#d8cfb6",
    hazeFrom: 50,
    hazeTo: 150,
    grain: 90,
    contrast: 1.6,
  });
  const hills = ridgeLine(scene, { base: 440, rise: 40, scale: 260, seed: 12 });
  mountains(scene, hills, {
    light: "#b7a162",
    dark: "#5d6b4c",
    haze: "#c7b274",
    hazeFrom: 20,
    hazeTo: 90,
    grain: 40,
    contrast: 1.6,
  });
  const autumn = [
    ["#3b3a20", "#7a6a2c", "#d2a23e"],
    ["#4a2f1c", "#a2542a", "#e2903c"],
    ["#2f3d22", "#5a6c32", "#a9ac58"],
  ];
  // The step of 24 is smaller than the clump size of 30, so neighbours overlap into a closed band.
  // The water is painted afterwards from y 484 down, over the lower parts of the clumps.
  for (let x = -20; x < width + 20; x += 24)
    foliage(scene, x, 466 + random.range(-10, 8), 30, 26, random.pick(autumn), { count: 60, dab: 5 });
  water(scene, 484, 600, { tint: "#b6bfae", strength: 0.25, ripple: 4 });
  ground(
    scene,
    500,
    [
      [0, "#b3a65a"],
      [0.4, "#7c8040"],
      [1, "#343a20"],
    ],
    {
      line: ridgeLine(scene, {
        base: 640,
        rise: 40,
        scale: 330,
        seed: 2,
        shape: (x) => mound(100, 110, 560)(x) + mound(1560, 100, 480)(x),
      }),
      patch: 0.35,
    },
  );
  // The fourth number is an index into autumn, so it must stay between 0 and 2; reordering the
  // palettes recolours these trees.
  for (const [x, y, size, tone] of [
    [140, 330, 150, 1],
    [300, 440, 100, 0],
    [20, 460, 130, 2],
    [1470, 330, 150, 0],
    [1330, 460, 90, 1],
    [1590, 470, 120, 2],
  ]) {
    ctx.fillStyle = "#3a2e20";
    // The trunk goes on before its leaves. For size 150 at y 330 it runs from y 592.5 up to 285,
    // and its width value falls from 21 to 4.2.
    ctx.fill(
      taperedPath(
        [
          [x + 8, y + size * 1.75],
          [x - 5, y + size * 0.7],
          [x + 3, y - size * 0.3],
        ],
        (t) => size * 0.14 * (1 - t * 0.8),
      ),
    );
    foliage(scene, x, y, size * 0.95, size * 0.95, autumn[tone], {
      count: 640,
      dab: size / 15,
      gaps: 0.08,
      lightX: x < 700 ? 0.5 : -0.5,
    });
  }
  // layers stands after the spread so that it replaces any layers in fineBrushes while the other
  // settings there are kept.
  return paintInOil(ctx, random, { ...fineBrushes, layers: [22, 10, 5, 2.8] });
}
