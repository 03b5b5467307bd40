import { clouds, sky, water } from "../airAndWater.js";
import { width } from "../canvas.js";
import { ground, mound, ridgeLine } from "../land.js";
import { paintInOil } from "../oil.js";
import { house, sailBoat } from "../people.js";
import { foliage, treeLine } from "../trees.js";

export function paint(scene) {
  const { ctx, random } = scene;
  sky(
    scene,
    [
      [0, "#a9c6d8"],
      [0.6, "#d9e2dc"],
      [1, "#f2e4d2"],
    ],
    320,
  );
  clouds(scene, { bottom: 300, scale: 170, cover: 0, light: "#fbf4ec", dark: "#b6c8d6", seed: 5 });
  treeLine(scene, -20, width + 20, 322, 34, ["#4f7267", "#7d9c78", "#c3c98c"], { vary: 0.6 });
  for (const x of [420, 500, 1160, 1215])
    house(scene, x, 328, 46, { wall: "#fbefdc", side: "#cbb8b4", roof: "#d0765a" });
  water(scene, 324, 680, {
    tint: "#a7c6d2",
    strength: 0.3,
    ripple: 10,
    sparkle: "#fff3e0",
    sparkleAt: 820,
  });
  sailBoat(scene, 690, 400, 96, { sail: "#fffaf2", hull: "#7a5a6a" });
  sailBoat(scene, 1010, 372, 54, { sail: "#fff0dc", hull: "#5c6c86", lean: -0.05 });
  ground(
    scene,
    500,
    [
      [0, "#b9bd6a"],
      [0.35, "#8cab58"],
      [0.7, "#5f8f58"],
      [1, "#416f5a"],
    ],
    {
      line: ridgeLine(scene, { base: 620, rise: 20, scale: 300, seed: 4, shape: mound(200, 120, 760, 1.6) }),
      patch: 0.5,
    },
  );
  foliage(scene, 90, 330, 190, 210, ["#315a50", "#5f8c54", "#c4c766"], { count: 500, dab: 15 });
  foliage(scene, 1540, 560, 170, 150, ["#315a50", "#6a9a56", "#d3cf72"], { count: 380, dab: 14 });
  return paintInOil(ctx, random, {
    layers: [26, 13, 8],
    jitter: 26,
    finest: 10,
    curl: 0.2,
    flow: (_x, y) => (y > 324 && y < 560 ? 0 : 0.5),
  });
}
