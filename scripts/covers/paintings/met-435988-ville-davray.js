import { clouds, mist, sky, water } from "../airAndWater.js";
import { css, rgb, taperedPath, width } from "../canvas.js";
import { ground, ridgeLine } from "../land.js";
import { fineBrushes, paintInOil } from "../oil.js";
import { house } from "../people.js";
import { branches, foliage, treeLine } from "../trees.js";

export function paint(scene) {
  const { ctx, random } = scene;
  sky(
    scene,
    [
      [0, "#b9c8cd"],
      [0.6, "#dfe2d8"],
      [1, "#f0e9d6"],
    ],
    400,
  );
  clouds(scene, { bottom: 380, scale: 200, cover: -0.05, light: "#f4f1e6", dark: "#c3cdcd", seed: 3 });
  treeLine(
    scene,
    -20,
    width + 20,
    (x) => 398 + Math.sin(x / 300) * 8,
    54,
    ["#72806c", "#8f9a80", "#bfc3a2"],
    { vary: 0.6 },
  );
  for (const x of [1080, 1150, 1235])
    house(scene, x, 398, 52, { wall: "#f5edda", side: "#c9bfae", roof: "#8d8a92" });
  water(scene, 400, 690, { tint: "#c3cdc6", strength: 0.22, ripple: 4 });
  ground(
    scene,
    520,
    [
      [0, "#8c9270"],
      [0.4, "#66704e"],
      [1, "#343b2a"],
    ],
    { line: ridgeLine(scene, { base: 600, rise: 40, scale: 260, seed: 8 }), patch: 0.3 },
  );
  const crown = { count: 170, dab: 5.5, gaps: 0.35 };
  for (const [x, size, lean] of [
    [210, 165, -0.12],
    [330, 150, 0.1],
    [100, 140, -0.05],
    [1420, 170, 0.12],
    [1530, 140, -0.1],
  ]) {
    const tips = [];
    branches(scene, x, 650, size, size * 0.085, -Math.PI / 2 + lean, "#4f4a3e", {
      forks: 5,
      spread: 0.42,
      onTip: (tipX, tipY) => tips.push([tipX, tipY]),
    });
    for (const [tipX, tipY] of tips.filter((_tip, index) => index % 3 === 0))
      foliage(scene, tipX, tipY, 46, 34, ["#525f45", "#7c8762", "#b6ba92"], { ...crown, count: 46 });
  }
  ctx.fillStyle = "#8fa4bb";
  ctx.fill(
    taperedPath(
      [
        [640, 578],
        [636, 632],
      ],
      (t) => 12 + 26 * t,
    ),
  );
  ctx.fillStyle = "#f0e4d2";
  ctx.fill(
    taperedPath(
      [
        [641, 560],
        [640, 592],
      ],
      (t) => 11 + 12 * t,
    ),
  );
  ctx.fillStyle = "#c4513f";
  ctx.beginPath();
  ctx.arc(642, 556, 8.5, 0, 7);
  ctx.fill();
  for (let index = 0; index < 500; index++) {
    ctx.fillStyle = css(rgb(random.pick(["#e9e6cf", "#c9cba4", "#f4efe0", "#a9b184"])), 0.75);
    ctx.fillRect(
      random.range(0, width),
      590 + random.next() ** 0.6 * 130,
      random.range(2, 5),
      random.range(2, 4),
    );
  }
  mist(scene, 330, 440, "#f3efe2", 0.35);
  return paintInOil(ctx, random, { ...fineBrushes, jitter: 6, finest: 12 });
}
