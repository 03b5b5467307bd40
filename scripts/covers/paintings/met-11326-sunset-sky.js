/*
 * Paints a glowing evening sky over a narrow strip of dark land, then hands the canvas to
 * paintInOil and returns its result.
 */
import { clouds, glow, sky } from "../airAndWater.js";
import { width } from "../canvas.js";
import { ground } from "../land.js";
import { paintInOil } from "../oil.js";
import { treeLine } from "../trees.js";

export function paint(scene) {
  const { ctx, random } = scene;
  sky(
    scene,
    [
      [0, "#4d6c8f"],
      [0.35, "#9b9db0"],
      [0.6, "#eeb98a"],
      [0.8, "#f7cf7b"],
      [1, "#f08a4b"],
    ],
    600,
  );
  clouds(scene, {
    bottom: 560,
    scale: 150,
    stretch: 4.5,
    cover: -0.05,
    light: "#ffd9a0",
    dark: "#8a6f86",
    lightY: 30,
    lightX: 10,
    seed: 4,
  });
  // These smaller, more stretched streaks lie over the first clouds, and the glow comes after both
  // so that it lights them together.
  clouds(scene, {
    top: 260,
    bottom: 600,
    scale: 60,
    stretch: 8,
    cover: 0.02,
    light: "#ffb066",
    dark: "#a4586a",
    lightY: 20,
    seed: 9,
  });
  glow(scene, 960, 575, 520, "#ffe6a0", 0.85);
  // Starts 4 above the lower end of the sky, so no gap opens between them.
  ground(scene, 596, [
    [0, "#4b4148"],
    [0.4, "#2f2f38"],
    [1, "#1b1d25"],
  ]);
  treeLine(scene, -20, width, 604, 18, ["#2a2630", "#3b3238", "#5b4442"]);
  return paintInOil(ctx, random, { layers: [30, 14, 7, 4], jitter: 8, flow: () => 0.03 });
}
