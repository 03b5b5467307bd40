/*
 * Paints an ink landscape on silk from far to near, with three ranges whose base lines sink from
 * 300 over 420 to 730. Each mist is laid over the range before it and under the one after it, so
 * the calls can't change places without losing the depth. Pines, pavilion, boat and seal come last
 * and stay clear of the mist.
 */
import { mist } from "../airAndWater.js";
import { css, curve, rgb, taperedPath } from "../canvas.js";
import { inkStroke, pavilion, punt, seal, silk, washedRange } from "../ink.js";
import { crag, pine } from "../inkPlants.js";
import { ridgeLine, together } from "../land.js";

export function paint(scene) {
  const { ctx } = scene;
  silk(scene, "#dfd6c2", "#a99d86");
  washedRange(
    scene,
    ridgeLine(scene, {
      base: 300,
      rise: 80,
      scale: 170,
      seed: 4,
      shape: together(crag(980, 230, 230, 1.2), crag(1240, 150, 220), crag(700, 110, 190)),
    }),
    { strength: 0.5, fade: 170 },
  );
  mist(scene, 250, 470, "#e6decb", 0.85, 3);
  washedRange(
    scene,
    ridgeLine(scene, {
      base: 420,
      rise: 80,
      scale: 120,
      seed: 11,
      shape: together(crag(280, 330, 300, 1.3), crag(520, 180, 170, 1.3)),
    }),
    { strength: 1, fade: 240, fold: 40 },
  );
  // The fall widens from 12 to 32 on its way down. It is painted before the second mist, so that
  // its foot can vanish there.
  const fall = curve([420, 230], [436, 330], [404, 420], [426, 520], 30);
  ctx.fillStyle = css(rgb("#efe8d8"), 0.9);
  ctx.fill(taperedPath(fall, (t) => 12 + 20 * t));
  // Five strands fan out with the water: the outer ones are 4 from the middle at the top and 9.2
  // at index 20.
  for (let strand = -2; strand <= 2; strand++)
    inkStroke(
      scene,
      fall.map(([x, y], index) => [x + strand * (2 + index * 0.13), y]),
      () => 1.1,
      { alpha: 0.35 },
    );
  mist(scene, 440, 600, "#e9e1cf", 0.9, 9);
  washedRange(
    scene,
    ridgeLine(scene, {
      base: 730,
      rise: 80,
      scale: 130,
      seed: 19,
      shape: together(crag(1380, 190, 420, 1.6), crag(100, 120, 340)),
    }),
    { strength: 1, fade: 230 },
  );
  for (const [x, y, size, lean] of [
    [1290, 590, 130, -0.25],
    [1400, 560, 150, 0.2],
    [1500, 580, 110, 0.1],
  ])
    pine(scene, x, y, size, lean, "#1c1d1f");
  pavilion(scene, 1180, 640, 74);
  punt(scene, 800, 610, 54);
  seal(scene, 1530, 60, 38);
}
