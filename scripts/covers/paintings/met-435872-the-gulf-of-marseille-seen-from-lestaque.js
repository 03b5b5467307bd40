import { clouds, sea, sky } from "../airAndWater.js";
import { clamp, css, rgb, taperedPath, width } from "../canvas.js";
import { ground, mound, mountains, ridgeLine } from "../land.js";
import { paintInOil } from "../oil.js";
import { house } from "../people.js";
import { foliage } from "../trees.js";

export function paint(scene) {
  const { ctx, random } = scene;
  sky(
    scene,
    [
      [0, "#a3c0c9"],
      [1, "#dbe0cf"],
    ],
    240,
  );
  clouds(scene, { bottom: 240, scale: 210, cover: 0, light: "#e9ebdc", dark: "#a5bfc8", seed: 2 });
  const far = ridgeLine(scene, {
    base: 236,
    rise: 50,
    scale: 260,
    seed: 7,
    shape: (x) => mound(1180, 80, 460)(x) + mound(300, 20, 400)(x),
  });
  mountains(scene, far, {
    light: "#c7c3c9",
    dark: "#7f93b5",
    haze: "#b3bcc8",
    hazeFrom: 40,
    hazeTo: 120,
    grain: 90,
  });
  sea(scene, 236, ["#4f87ab", "#2f6f9f", "#2b6796"], { foam: "#7fb0c4", rough: 0.6 });
  const shore = ridgeLine(scene, {
    base: 500,
    rise: 26,
    scale: 260,
    seed: 3,
    shape: (x) => mound(100, 70, 620)(x) + mound(1500, 90, 500)(x),
  });
  ground(
    scene,
    430,
    [
      [0, "#c79a58"],
      [0.3, "#9a9a54"],
      [0.6, "#c08a4c"],
      [1, "#5d7040"],
    ],
    { line: shore, patch: 0.8, scale: 2.2 },
  );
  for (let index = 0; index < 46; index++) {
    const row = index / 46;
    const x = random.range(-20, 1560);
    const tones = random.pick([
      { wall: "#ecc98e", side: "#c08f5e", roof: "#c9592f" },
      { wall: "#f2dba6", side: "#b98a63", roof: "#d2713c" },
      { wall: "#dcb07a", side: "#a3754f", roof: "#b54a2b" },
    ]);
    house(scene, x, shore[clamp(x, 0, width) | 0] + 30 + row * 190, 50 + row * 50, tones);
    if (random.next() < 0.55)
      foliage(
        scene,
        x + random.range(40, 90),
        shore[clamp(x, 0, width) | 0] + 34 + row * 200,
        34,
        26,
        ["#2d4b34", "#527144", "#94a154"],
        { count: 50, dab: 9 },
      );
  }
  ctx.fillStyle = "#b9694a";
  ctx.fill(
    taperedPath(
      [
        [520, 560],
        [520, 372],
      ],
      (t) => 27 - 8 * t,
    ),
  );
  for (let puff = 0; puff < 30; puff++) {
    ctx.fillStyle = css(rgb("#dfe3e0"), 0.22);
    ctx.beginPath();
    ctx.arc(526 + puff * 9, 362 - puff * 2.2 + random.spread() * 12, 8 + puff * 0.9, 0, 7);
    ctx.fill();
  }
  return paintInOil(ctx, random, {
    layers: [36, 20, 11, 6],
    jitter: 13,
    curl: 0.3,
    flow: (_x, y) => (y < 240 ? -0.7 : 0.05),
  });
}
