/*
 * Paints a deep mountain landscape with a snowy peak, two lower ranges, a plain, a rocky ledge
 * with two waterfalls, a pool and dense growth at both sides. Three ridges recede through their
 * own haze and colour settings, and the nearer parts are laid over them in order of depth. The
 * scene's random source places the bushes and is then passed with the canvas to paintInOil, whose
 * result is returned.
 */
import { clouds, mist, sky, water, waterfall } from "../airAndWater.js";
import { height, taperedPath, width } from "../canvas.js";
import { ground, mountains, peak, ridgeLine, together } from "../land.js";
import { paintInOil } from "../oil.js";
import { foliage, treeLine } from "../trees.js";

export function paint(scene) {
  const { ctx, random } = scene;
  sky(
    scene,
    [
      [0, "#7fa2bb"],
      [0.5, "#c8d5d3"],
      [1, "#f4e8cd"],
    ],
    380,
  );
  clouds(scene, { bottom: 330, scale: 150, cover: 0, light: "#fffaf0", dark: "#a9b5bf", seed: 7 });
  const snowy = ridgeLine(scene, {
    base: 330,
    rise: 60,
    scale: 200,
    seed: 3,
    shape: together(peak(300, 230, 320), peak(640, 90, 260)),
  });
  mountains(scene, snowy, {
    light: "#fff4e0",
    dark: "#93a5bd",
    haze: "#dcd8c8",
    hazeFrom: 80,
    hazeTo: 240,
    grain: 60,
    snow: "#ffffff",
    snowLine: 240,
    seed: 2,
  });
  const middle = ridgeLine(scene, {
    base: 370,
    rise: 90,
    scale: 260,
    seed: 11,
    shape: together(peak(1000, 190, 480), peak(1500, 150, 420)),
  });
  mountains(scene, middle, {
    light: "#c0a682",
    dark: "#6b6a70",
    haze: "#b9ae92",
    hazeFrom: 60,
    hazeTo: 260,
    grain: 80,
    seed: 4,
  });
  const green = ridgeLine(scene, {
    base: 420,
    rise: 60,
    scale: 240,
    seed: 21,
    shape: together(peak(820, 60, 300), peak(1300, 130, 420)),
  });
  mountains(scene, green, {
    light: "#a5a35e",
    dark: "#3f5138",
    haze: "#8f9862",
    hazeFrom: 70,
    hazeTo: 240,
    grain: 50,
    seed: 8,
  });
  // The base line is a function of x here, so the row waves between y 448 and 492 instead of
  // running level.
  treeLine(scene, 300, width, (x) => 470 + 22 * Math.sin(x / 130), 26, ["#26341f", "#4a5f2e", "#a3a252"]);
  water(scene, 476, 560, { tint: "#b7c1a8", strength: 0.35, ripple: 5 });
  ground(
    scene,
    520,
    [
      [0, "#8c8f48"],
      [0.4, "#4b5b2a"],
      [1, "#1e2716"],
    ],
    {
      line: ridgeLine(scene, {
        base: 580,
        rise: 90,
        scale: 230,
        seed: 14,
        shape: together(peak(1000, -45, 160)),
      }),
      seed: 5,
    },
  );
  const cliff = ridgeLine(scene, {
    base: 640,
    rise: 30,
    scale: 90,
    seed: 31,
    shape: together(peak(560, 80, 190, 3), peak(1010, 90, 200, 3), peak(790, 50, 150, 4)),
  });
  mountains(scene, cliff, { light: "#b9a077", dark: "#4d4636", grain: 40, steep: 2, seed: 5 });
  // Both falls end at 668, while the pool painted next starts at 664 and so overlaps their feet by
  // 4. The mist from 630 to 700 has to follow the pool, since it veils the place where they meet.
  waterfall(scene, 745, 588, 668, 26);
  waterfall(scene, 838, 592, 668, 17);
  water(scene, 664, height, { tint: "#8fa79b", strength: 0.4, ripple: 9 });
  mist(scene, 630, 700, "#eef3ec", 0.4, 3);
  for (let index = 0; index < 34; index++) {
    // About 62% of the bushes go to the right, where they may start as high as y 400; those at the
    // left start at 520 or lower. The middle, from x 330 to 1130, gets no bush centres. One bush
    // in five or so has an orange highlight.
    const right = random.next() < 0.62;
    const x = right ? random.range(1130, 1640) : random.range(-40, 330);
    const size = random.range(50, 110);
    foliage(
      scene,
      x,
      random.range(right ? 400 : 520, 700),
      size,
      size * 0.9,
      ["#141d12", "#33481f", random.next() < 0.2 ? "#c08a3a" : "#8d9a44"],
      { count: 210, dab: 8 },
    );
  }
  for (const [x, top] of [
    [1235, 210],
    [1330, 270],
    [80, 400],
  ]) {
    ctx.fillStyle = "#8a7a62";
    // All three trunks stand at y 700 and differ only in where they end. The width value falls
    // from 20 at the foot to 6 at the top.
    ctx.fill(
      taperedPath(
        [
          [x + 8, 700],
          [x - 4, 500],
          [x + 3, top],
        ],
        (t) => 20 - 14 * t,
      ),
    );
    foliage(scene, x, top, 82, 56, ["#1c2815", "#44582a", "#a7ab55"], { count: 260, dab: 8, gaps: 0.1 });
    // A smaller second clump hangs to the right and below the crown: for the tree at 1235, 210 it
    // is centred on 1275, 284.
    foliage(scene, x + 40, top + 74, 60, 34, ["#1c2815", "#3c5026", "#8d9a4a"], { count: 130, dab: 7 });
  }
  return paintInOil(ctx, random, { layers: [22, 10, 5, 2.8], jitter: 7 });
}
