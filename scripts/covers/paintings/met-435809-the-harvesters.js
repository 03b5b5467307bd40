import { sky, water } from "../airAndWater.js";
import { clamp, css, mixColors, rgb, taperedPath, width } from "../canvas.js";
import { ground, mound, mountains, ridgeLine } from "../land.js";
import { paintInOil } from "../oil.js";
import { house, peasant } from "../people.js";
import { foliage, treeLine } from "../trees.js";

function wheat({ ctx, random }, x, y, tall) {
  const tone = mixColors(rgb("#a8752c"), rgb("#f5d271"), random.next());
  ctx.strokeStyle = css(tone, 0.9);
  ctx.lineWidth = random.range(1.6, 3.4);
  const lean = random.spread() * tall * 0.22;
  ctx.beginPath();
  ctx.moveTo(x, y);
  ctx.quadraticCurveTo(x, y - tall * 0.6, x + lean, y - tall * random.range(0.8, 1.1));
  ctx.stroke();
}

function sheaf({ ctx, random }, x, y, size) {
  for (let index = 0; index < 70; index++) {
    const lean = random.range(-1, 1);
    ctx.strokeStyle = css(
      mixColors(rgb("#8a5f24"), rgb("#f3cf6d"), clamp(0.6 - lean * 0.4 + random.spread() * 0.2)),
    );
    ctx.lineWidth = size * 0.05;
    ctx.beginPath();
    ctx.moveTo(x + lean * size * 0.42, y);
    ctx.quadraticCurveTo(x + lean * size * 0.1, y - size * 0.55, x + lean * size * 0.36, y - size);
    ctx.stroke();
  }
}

export function paint(scene) {
  const { ctx, random } = scene;
  sky(
    scene,
    [
      [0, "#b9c6b4"],
      [1, "#ece2b8"],
    ],
    220,
  );
  const far = ridgeLine(scene, { base: 214, rise: 22, scale: 300, seed: 4 });
  mountains(scene, far, {
    light: "#c3cba8",
    dark: "#9fb3a4",
    haze: "#d3d2a6",
    hazeFrom: 5,
    hazeTo: 60,
    grain: 80,
    contrast: 1,
  });
  water(scene, 224, 262, { tint: "#c9d2ba", strength: 0.6, ripple: 3 });
  ground(
    scene,
    236,
    [
      [0, "#a9b270"],
      [0.12, "#d6be68"],
      [0.22, "#8ba25c"],
      [0.34, "#dcb658"],
      [0.6, "#e2b24a"],
      [1, "#b57f2c"],
    ],
    {
      line: ridgeLine(scene, { base: 262, rise: 24, scale: 260, seed: 2, shape: mound(1300, 40, 560) }),
      patch: 0.4,
      seed: 3,
    },
  );
  treeLine(scene, -20, width, (x) => 300 + Math.sin(x / 130) * 16, 20, ["#3d5230", "#61753c", "#a3a95a"], {
    gap: 1.6,
  });
  for (const x of [1120, 1180, 1250, 330])
    house(scene, x, 306, 40, { wall: "#e6d3a3", side: "#a68c63", roof: "#a0673f" });
  for (let index = 0; index < 9000; index++) {
    const depth = random.next() ** 0.7;
    const y = 372 + depth * 300;
    const cut = 930 + Math.sin(y / 60) * 40 - depth * 260;
    const x = random.range(-10, cut);
    wheat(scene, x, y, 30 + depth * 90);
  }
  for (let index = 0; index < 15; index++) {
    const depth = (index / 15) ** 1.3;
    sheaf(scene, random.range(1000 - depth * 80, 1580), 420 + depth * 250, 44 + depth * 64);
  }
  ctx.fillStyle = "#4a3a26";
  ctx.fill(
    taperedPath(
      [
        [1096, 640],
        [1088, 480],
        [1104, 330],
        [1096, 190],
      ],
      (t) => 30 - 22 * t,
    ),
  );
  for (const [x, y, size] of [
    [1096, 130, 150],
    [1000, 210, 90],
    [1200, 200, 100],
    [1100, 60, 110],
  ])
    foliage(scene, x, y, size, size * 0.8, ["#2f4022", "#56692f", "#a8ab54"], {
      count: 420,
      dab: 8,
      gaps: 0.1,
    });
  peasant(scene, 1030, 626, 89, "#f3ecdc", "#7a4a2c", 0.2);
  peasant(scene, 1160, 636, 87, "#9c3f31", "#efe4c8", -0.2);
  peasant(scene, 1215, 652, 84, "#3f5572", "#f4ead2");
  peasant(scene, 985, 660, 101, "#f6f0e2", "#5c4030", -1.35);
  peasant(scene, 640, 560, 92, "#f5eedd", "#6b4630", 0.3);
  peasant(scene, 420, 520, 75, "#51677f", "#f3e9d4", -0.25);
  return paintInOil(ctx, random, { layers: [24, 11, 5.5, 3], jitter: 8 });
}
