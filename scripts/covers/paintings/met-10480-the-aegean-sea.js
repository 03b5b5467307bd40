/*
 * Paints a bright sea with a partial rainbow, far hills, three boats and a row of ruined columns
 * on a near cliff. The layers go on from far to near, and the columns take their height from the
 * same ridge array that shaped the cliff, so they follow it when its numbers change. paintInOil
 * finishes the canvas with the fineBrushes settings.
 */
import { clouds, glow, sky, water } from "../airAndWater.js";
import { css, height, rgb } from "../canvas.js";
import { mound, mountains, ridgeLine } from "../land.js";
import { fineBrushes, paintInOil } from "../oil.js";
import { sailBoat } from "../people.js";

export function paint(scene) {
  const { ctx, random } = scene;
  sky(
    scene,
    [
      [0, "#6f93ad"],
      [0.4, "#c6c3b4"],
      [0.75, "#f6dca2"],
      [1, "#fbe9bd"],
    ],
    430,
  );
  clouds(scene, {
    bottom: 400,
    scale: 180,
    stretch: 2.6,
    cover: -0.08,
    light: "#fff0cd",
    dark: "#b59a96",
    lightY: 24,
    seed: 9,
  });
  glow(scene, 830, 330, 620, "#fff3c9", 0.95);
  // The radius shrinks by 5 per colour, the same as the line width, so the bands touch without a
  // gap, from 380 down to 355. The angles cover roughly the upper left quarter of the circle.
  ctx.lineWidth = 5;
  for (const [index, tone] of ["#c9483a", "#e08a3c", "#ead15a", "#5f9f6c", "#4c78b4", "#7a5aa0"].entries()) {
    ctx.strokeStyle = css(rgb(tone), 0.3);
    ctx.beginPath();
    ctx.arc(1270, 520, 380 - index * 5, Math.PI * 1.02, Math.PI * 1.5);
    ctx.stroke();
  }
  const far = ridgeLine(scene, {
    base: 428,
    rise: 40,
    scale: 200,
    seed: 5,
    shape: (x) => mound(520, 70, 240)(x) + mound(1180, 60, 260)(x),
  });
  mountains(scene, far, {
    light: "#f0d7a8",
    dark: "#b39c98",
    haze: "#f6dfb0",
    hazeFrom: 6,
    hazeTo: 110,
    grain: 70,
  });
  water(scene, 430, height, {
    tint: "#dcc79a",
    strength: 0.25,
    ripple: 9,
    sparkle: "#fff6d6",
    sparkleAt: 830,
    deep: "#5b7f86",
  });
  // Larger boats sit lower, which makes them look nearer: size 74 gives y 507 and size 36 gives y
  // 488.
  for (const [x, size] of [
    [700, 74],
    [940, 52],
    [1050, 36],
  ])
    sailBoat(scene, x, 470 + size * 0.5, size, { sail: "#8a6f64", hull: "#4b3c3a" });
  const cliff = ridgeLine(scene, {
    base: 690,
    rise: 60,
    scale: 150,
    seed: 13,
    shape: (x) => mound(60, 210, 430, 1.5)(x) + mound(1600, 190, 400, 1.4)(x),
  });
  mountains(scene, cliff, { light: "#c99c63", dark: "#4a3c38", grain: 60, seed: 4 });
  for (let column = 0; column < 5; column++) {
    const x = 120 + column * 56;
    // The ridge array is indexed by x, so x has to stay a whole number. The foot lies 12 below the
    // crest, and column 3 is a stump of 92 instead of 176.
    const foot = cliff[x] + 12;
    const top = foot - (column === 3 ? 92 : 176);
    const stone = ctx.createLinearGradient(x - 12, 0, x + 12, 0);
    stone.addColorStop(0, "#7c5f4c");
    stone.addColorStop(0.7, "#f0cf97");
    stone.addColorStop(1, "#d8ab74");
    ctx.fillStyle = stone;
    ctx.fillRect(x - 11, top, 22, foot - top);
    ctx.fillRect(x - 16, top - 8, 32, 10);
    ctx.fillRect(x - 15, foot - 6, 30, 10);
  }
  ctx.fillStyle = "#d9ae78";
  // The beam spans the first three columns, at x 120, 176 and 232. Its height comes from the first
  // alone: its lower edge is at cliff[120] - 168, 4 below the top of that column's cap.
  ctx.fillRect(100, cliff[120] - 186, 150, 18);
  return paintInOil(ctx, random, fineBrushes);
}
