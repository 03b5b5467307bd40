import { clouds, glow, sky, water } from "../airAndWater.js";
import { css, rgb, width } from "../canvas.js";
import { ground, ridgeLine } from "../land.js";
import { paintInOil } from "../oil.js";
import { peasant } from "../people.js";
import { branches } from "../trees.js";

export function paint(scene) {
  const { ctx, random } = scene;
  sky(
    scene,
    [
      [0, "#4a4a52"],
      [0.4, "#8e7a66"],
      [0.75, "#e59a4b"],
      [1, "#f6b95c"],
    ],
    560,
  );
  clouds(scene, {
    bottom: 540,
    scale: 130,
    stretch: 3,
    cover: -0.05,
    light: "#f3a857",
    dark: "#5a4a4c",
    lightY: 20,
    seed: 7,
  });
  glow(scene, 800, 500, 460, "#ffd98a", 0.95);
  for (let x = -20; x < width + 20; x += 26)
    branches(
      scene,
      x + random.spread() * 12,
      580,
      random.range(50, 84),
      6,
      -Math.PI / 2 + random.spread() * 0.2,
      css(rgb("#5a4034"), 0.75),
      { forks: 4, spread: 0.4 },
    );
  ground(
    scene,
    556,
    [
      [0, "#7a5a3c"],
      [0.3, "#463728"],
      [1, "#1b1813"],
    ],
    { patch: 0.3 },
  );
  water(scene, 612, 668, { tint: "#5a4030", strength: 0.1, ripple: 5, squash: 2.4 });
  ground(
    scene,
    640,
    [
      [0, "#3a2f22"],
      [1, "#14120e"],
    ],
    { line: ridgeLine(scene, { base: 664, rise: 44, scale: 190, seed: 4 }) },
  );
  const trees = [
    [120, 150, 40, 0.16],
    [300, 132, 26, -0.14],
    [470, 106, 18, 0.12],
    [1080, 108, 18, -0.1],
    [1240, 140, 30, 0.16],
    [1420, 160, 44, -0.18],
    [1560, 130, 26, 0.05],
    [20, 120, 24, 0.1],
    [690, 74, 10, -0.06],
    [935, 78, 11, 0.08],
  ];
  for (const [x, length, thick, lean] of trees)
    branches(scene, x, 690 - thick * 0.4, length, thick, -Math.PI / 2 + lean, "#1d1814", {
      forks: 8,
      spread: 0.52,
      wobble: 0.34,
      shrink: 0.8,
      upward: 0.02,
    });
  for (const [x, y, tone] of [
    [762, 628, "#2a221e"],
    [790, 632, "#4b2f26"],
  ])
    peasant(scene, x, y, 34, tone, "#1d1814");
  return paintInOil(ctx, random, { layers: [26, 11, 5, 2.6], jitter: 8, finest: 12 });
}
