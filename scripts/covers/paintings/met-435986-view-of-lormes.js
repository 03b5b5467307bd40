import { clouds, mist, sky } from "../airAndWater.js";
import { taperedPath } from "../canvas.js";
import { ground, mountains, peak, ridgeLine, together } from "../land.js";
import { paintInOil } from "../oil.js";
import { house } from "../people.js";
import { foliage, treeLine } from "../trees.js";

export function paint(scene) {
  const { ctx, random } = scene;
  sky(
    scene,
    [
      [0, "#9fbcd0"],
      [0.7, "#d6e0da"],
      [1, "#efe6cc"],
    ],
    380,
  );
  clouds(scene, { bottom: 340, scale: 180, cover: 0.02, light: "#fbf6ea", dark: "#b9c6cc", seed: 6 });
  const far = ridgeLine(scene, { base: 366, rise: 36, scale: 380, seed: 3 });
  mountains(scene, far, {
    light: "#b3bfb4",
    dark: "#8da3ae",
    haze: "#c9cfba",
    hazeFrom: 10,
    hazeTo: 70,
    grain: 90,
    contrast: 1,
  });
  const hill = ridgeLine(scene, {
    base: 420,
    rise: 16,
    scale: 300,
    seed: 9,
    shape: together(peak(930, 130, 480, 1.7)),
  });
  ground(
    scene,
    280,
    [
      [0, "#a9a873"],
      [0.3, "#c8b984"],
      [0.55, "#8d9a5e"],
      [0.8, "#b5a667"],
      [1, "#5d6038"],
    ],
    { line: hill, patch: 0.5, seed: 3, scale: 1.2 },
  );
  treeLine(scene, 560, 1330, (x) => hill[x | 0] + 26, 26, ["#3c4a33", "#66734a", "#a5a770"], { gap: 1 });
  for (let index = 0; index < 24; index++) {
    const x = 660 + index * 22 + random.range(-8, 8);
    house(scene, x, hill[x | 0] + random.range(12, 60), random.range(28, 44), {
      wall: "#f0e3c4",
      side: "#b9a98c",
      roof: "#9a6f58",
      chimney: index % 3 === 0,
    });
  }
  ctx.fillStyle = "#d9caa6";
  ctx.fillRect(930, hill[940] - 74, 25, 90);
  ctx.fillStyle = "#77757c";
  ctx.beginPath();
  ctx.moveTo(926, hill[940] - 73);
  ctx.lineTo(942, hill[940] - 128);
  ctx.lineTo(959, hill[940] - 73);
  ctx.fill();
  for (const [x, y, size] of [
    [150, 400, 120],
    [300, 470, 66],
    [1500, 430, 100],
  ]) {
    ctx.fillStyle = "#4b4231";
    ctx.fill(
      taperedPath(
        [
          [x, y + size * 1.3],
          [x + 4, y],
        ],
        (t) => size * 0.12 * (1 - t * 0.6),
      ),
    );
    foliage(scene, x, y, size * 0.9, size * 0.95, ["#39452c", "#667246", "#aab074"], {
      count: 420,
      dab: size / 13,
      gaps: 0.12,
    });
  }
  ctx.fillStyle = "#e6d7ad";
  ctx.fill(
    taperedPath(
      [
        [860, 510],
        [760, 570],
        [840, 640],
        [640, 740],
      ],
      (t) => 8 + 90 * t ** 1.7,
    ),
  );
  for (const [x, y, tone, cap] of [
    [742, 616, "#5c6f8d", "#f6efe0"],
    [768, 612, "#a25244", "#f3e6c8"],
  ]) {
    ctx.fillStyle = tone;
    ctx.fill(
      taperedPath(
        [
          [x, y - 38],
          [x, y],
        ],
        (t) => 8 + 15 * t,
      ),
    );
    ctx.fillStyle = cap;
    ctx.beginPath();
    ctx.arc(x, y - 42, 6.5, 0, 7);
    ctx.fill();
  }
  mist(scene, 340, 450, "#f3ead0", 0.28);
  return paintInOil(ctx, random, { layers: [26, 12, 6, 3.4], jitter: 8 });
}
