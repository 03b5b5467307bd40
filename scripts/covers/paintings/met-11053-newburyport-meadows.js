/*
 * Paints a flat meadow with a winding river and 26 haystacks that grow towards the viewer. The
 * river is worked out first as a smooth list of points, then filled three times at shrinking
 * widths; the stacks are drawn over it from far to near. paintInOil finishes the canvas with a
 * constant flow.
 */
import { clouds, sky } from "../airAndWater.js";
import { clamp, css, mixColors, rgb, taperedPath, width } from "../canvas.js";
import { ground } from "../land.js";
import { fineBrushes, paintInOil } from "../oil.js";
import { treeLine } from "../trees.js";

const level = () => 0.02;

function haystack({ ctx, random }, x, y, size, light, dark) {
  // Builds the stack from 160 short strokes that slope outwards as they fall. Their starting
  // points stay under a half-circle roof: at u = 0.6 the highest v is 0.8. A smaller u gives a
  // lighter tone, so the left side is the bright one.
  for (let index = 0; index < 160; index++) {
    const u = random.range(-1, 1);
    const roof = Math.sqrt(Math.max(0, 1 - u * u));
    const v = random.next() * roof;
    const tone = clamp(0.55 - u * 0.5 + v * 0.25 + random.spread() * 0.15);
    ctx.strokeStyle = css(mixColors(rgb(dark), rgb(light), tone), 0.9);
    ctx.lineWidth = size * 0.07;
    ctx.beginPath();
    ctx.moveTo(x + u * size * 0.62, y - v * size);
    ctx.lineTo(x + u * size * 0.68, y - v * size + size * 0.16);
    ctx.stroke();
  }
}

export function paint(scene) {
  const { ctx, random } = scene;
  sky(
    scene,
    [
      [0, "#7d9bb2"],
      [0.5, "#c9d2cd"],
      [0.8, "#f6e0b4"],
      [1, "#fbeac6"],
    ],
    350,
  );
  clouds(scene, {
    bottom: 340,
    scale: 130,
    stretch: 3.4,
    cover: -0.06,
    light: "#fff3da",
    dark: "#a4a3b0",
    seed: 5,
  });
  treeLine(scene, -20, width + 20, 356, 20, ["#4d5a48", "#74805a", "#b0ae78"], { vary: 0.6 });
  ground(
    scene,
    352,
    [
      [0, "#c9bd6c"],
      [0.16, "#8d9c4c"],
      [0.32, "#c2b75e"],
      [0.5, "#6f8a3e"],
      [0.75, "#8f9c48"],
      [1, "#3f5227"],
    ],
    { patch: 0.5, seed: 4 },
  );
  const river = [
    [1010, 366],
    [560, 392],
    [1080, 430],
    [430, 500],
    [1090, 600],
    [560, 760],
  ];
  const bends = [];
  for (let step = 0; step <= 60; step++) {
    const place = (step / 60) * (river.length - 1);
    // The cap at the last segment matters at step 60, where place is 5: index stays 4 and no point
    // beyond the end of river is read.
    const index = Math.min(river.length - 2, Math.floor(place));
    // Only x is eased, which rounds the turns, while y advances evenly. Step 6 gives t = 0.5 and
    // the point 785, 379, midway between the first two.
    const t = (1 - Math.cos((place - index) * Math.PI)) / 2;
    bends.push([
      river[index][0] * (1 - t) + river[index + 1][0] * t,
      river[index][1] + (river[index + 1][1] - river[index][1]) * (place - index),
    ]);
  }
  for (const [wider, tone] of [
    [1.25, "#5b6a34"],
    [1, "#d9dccd"],
    [0.72, "#b9c8cc"],
  ]) {
    ctx.fillStyle = tone;
    // The square keeps the river thin far away: the value grows from 5 to 93 before wider is
    // applied. The widest pass goes first and stays visible as a bank.
    ctx.fill(taperedPath(bends, (t) => (5 + 88 * t ** 2) * wider));
  }
  for (let index = 0; index < 26; index++) {
    // Squaring crowds the stacks near the horizon. Index 13 gives depth 0.25, so y 439 and size
    // 39.
    const depth = (index / 26) ** 2;
    haystack(scene, random.range(40, 1560), 374 + depth * 260, 16 + depth * 92, "#e8c672", "#6d5a30");
  }
  return paintInOil(ctx, random, { ...fineBrushes, flow: level });
}
