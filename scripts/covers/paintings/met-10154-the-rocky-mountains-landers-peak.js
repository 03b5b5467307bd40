/*
 * Paints a snowy range above a lake and a wooded shore, working from the sky forwards so that
 * nearer layers cover farther ones. Two ridges pass from ridgeLine to mountains, a third becomes
 * the edge of the ground, and conifers are scattered over that ground. The canvas and the scene's
 * random source then go to paintInOil, whose result is returned.
 */
import { clouds, glow, sky, water } from "../airAndWater.js";
import { width } from "../canvas.js";
import { ground, mountains, peak, ridgeLine, together } from "../land.js";
import { paintInOil } from "../oil.js";
import { conifer, treeLine } from "../trees.js";

export function paint(scene) {
  const { ctx, random } = scene;
  sky(
    scene,
    [
      [0, "#6f93b3"],
      [0.35, "#b9c9cf"],
      [0.7, "#f3e3c2"],
    ],
    470,
  );
  clouds(scene, { bottom: 420, scale: 190, cover: -0.02, light: "#fff6e2", dark: "#9fb0bd", seed: 3 });
  glow(scene, 980, 210, 460, "#fff3d0", 0.75);
  const far = ridgeLine(scene, {
    base: 400,
    rise: 70,
    scale: 190,
    seed: 2,
    shape: together(peak(1010, 260, 330), peak(640, 150, 240), peak(1400, 180, 260)),
  });
  mountains(scene, far, {
    light: "#f5ead6",
    dark: "#8195ad",
    haze: "#e6dcc6",
    hazeFrom: 90,
    hazeTo: 300,
    grain: 70,
    snow: "#ffffff",
    snowLine: 250,
    seed: 1,
  });
  const near = ridgeLine(scene, {
    base: 430,
    rise: 60,
    scale: 200,
    seed: 8,
    shape: together(peak(150, 250, 420), peak(1560, 170, 330)),
  });
  mountains(scene, near, {
    light: "#b9a988",
    dark: "#4e5d62",
    haze: "#a9ab92",
    hazeFrom: 120,
    hazeTo: 290,
    grain: 80,
    seed: 6,
  });
  treeLine(scene, -20, width + 20, 468, 30, ["#2c3a2c", "#4d5f3c", "#90955c"]);
  water(scene, 470, 600, { tint: "#9fb4b4", strength: 0.22, ripple: 5 });
  // The shore is based at 596, just above the water's end at 600, and is painted after the water
  // so that the bank overlaps it.
  const shore = ridgeLine(scene, { base: 596, rise: 44, scale: 420, seed: 5 });
  ground(
    scene,
    550,
    [
      [0, "#a3a55c"],
      [0.35, "#6b7a3c"],
      [1, "#2f3b22"],
    ],
    { line: shore, seed: 2 },
  );
  // About 55% of the conifers land at the left, the rest at the right. No trunk is placed between
  // x = 430 and 1270, which keeps the view of the lake open.
  for (let index = 0; index < 30; index++) {
    const x = random.next() < 0.55 ? random.range(-20, 430) : random.range(1270, 1620);
    conifer(scene, x, random.range(600, 710), random.range(110, 250), ["#1c2a20", "#34482e", "#6d7c46"]);
  }
  return paintInOil(ctx, random, { layers: [22, 10, 5, 2.8], jitter: 7 });
}
