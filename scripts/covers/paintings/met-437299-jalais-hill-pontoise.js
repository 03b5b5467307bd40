import { clouds, sky } from "../airAndWater.js";
import { taperedPath } from "../canvas.js";
import { ground, peak, ridgeLine, together } from "../land.js";
import { paintInOil } from "../oil.js";
import { house } from "../people.js";
import { foliage, treeLine } from "../trees.js";

export function paint(scene) {
  const { ctx, random } = scene;
  sky(
    scene,
    [
      [0, "#7fa6c8"],
      [1, "#cfdcdc"],
    ],
    300,
  );
  clouds(scene, { bottom: 300, scale: 150, cover: -0.1, light: "#f7f5ec", dark: "#a3b5c4", seed: 8 });
  const hill = ridgeLine(scene, {
    base: 330,
    rise: 30,
    scale: 420,
    seed: 3,
    shape: together(peak(420, 130, 760, 1.9), peak(1500, 60, 420, 1.6)),
  });
  ground(
    scene,
    170,
    [
      [0, "#8fa35a"],
      [0.25, "#b9b765"],
      [0.4, "#6f934c"],
      [0.58, "#a9b25c"],
      [0.78, "#5b8142"],
      [1, "#39562f"],
    ],
    { line: hill, patch: 0.6, scale: 1.7, seed: 1, detail: 0.16 },
  );
  treeLine(scene, -20, 760, (x) => hill[Math.max(0, x | 0)] + 10, 26, ["#2f4a2e", "#4f7138", "#93a457"]);
  treeLine(scene, 300, 1500, (x) => 400 + Math.sin(x / 170) * 16, 34, ["#2b4629", "#4c7036", "#9bab58"]);
  for (let index = 0; index < 17; index++) {
    const tones = random.pick([
      { wall: "#f1e6cf", side: "#b7a993", roof: "#6f7f93" },
      { wall: "#ece0c3", side: "#ad9b84", roof: "#b0613f" },
      { wall: "#f6ecd6", side: "#bdae96", roof: "#8a5648" },
    ]);
    house(
      scene,
      560 + index * 42 + random.range(-12, 12),
      452 + random.range(-26, 30),
      random.range(44, 70),
      tones,
    );
  }
  treeLine(scene, 420, 1420, (x) => 500 + Math.sin(x / 120) * 10, 32, ["#26401f", "#48692f", "#9dae55"], {
    gap: 1.5,
  });
  ctx.fillStyle = "#e2d2a8";
  ctx.fill(
    taperedPath(
      [
        [1010, 500],
        [1120, 560],
        [1080, 630],
        [1250, 740],
      ],
      (t) => 12 + 130 * t ** 2,
    ),
  );
  for (const [x, y, tone] of [
    [1128, 588, "#35465c"],
    [1150, 590, "#f1ece0"],
  ]) {
    ctx.fillStyle = tone;
    ctx.fill(
      taperedPath(
        [
          [x, y - 34],
          [x, y],
        ],
        (t) => 7 + 14 * t,
      ),
    );
    ctx.beginPath();
    ctx.arc(x, y - 38, 6, 0, 7);
    ctx.fill();
  }
  for (const [x, y, size] of [
    [130, 500, 120],
    [1490, 470, 130],
  ])
    foliage(scene, x, y, size, size * 1.1, ["#203a1e", "#42662c", "#9eb04f"], { count: 460, dab: 12 });
  return paintInOil(ctx, random, {
    layers: [34, 17, 9, 5.5],
    jitter: 12,
    curl: 0.6,
    flow: (_x, y) => (y < 290 ? -0.15 : 0.12),
  });
}
