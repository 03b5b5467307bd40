/*
 * Paints a sparse ink landscape on silk: a pale far range, a nearer bank with five trees and a
 * pavilion, and a last slope in front. Later calls cover earlier ones, so each range has to come
 * before what stands on it.
 */
import { dotted, pavilion, seal, silk, washedRange } from "../ink.js";
import { crag, leafyTree } from "../inkPlants.js";
import { ridgeLine, together } from "../land.js";

export function paint(scene) {
  silk(scene, "#e9e1cd", "#c2b596");
  washedRange(
    scene,
    ridgeLine(scene, {
      base: 262,
      rise: 34,
      scale: 300,
      seed: 5,
      shape: together(crag(980, 90, 420, 1.6), crag(1330, 60, 300, 1.6), crag(640, 34, 260)),
    }),
    { strength: 0.5, fade: 44, fold: 50 },
  );
  washedRange(
    scene,
    ridgeLine(scene, {
      base: 650,
      rise: 40,
      scale: 190,
      seed: 12,
      shape: together(crag(420, 96, 420, 1.8), crag(40, 80, 300)),
    }),
    { strength: 0.75, fade: 90, fold: 44 },
  );
  for (const [x, size, lean] of [
    [300, 150, 0.06],
    [382, 170, -0.08],
    [452, 140, 0.1],
    [530, 118, -0.04],
    [232, 110, -0.14],
  ])
    leafyTree(scene, x, 590, size, lean, "#33342f", "#4a4c45");
  pavilion(scene, 680, 610, 84, "#3a3833", "#6a655a");
  for (const [x, y, size] of [
    [1240, 620, 56],
    [1330, 640, 40],
  ])
    dotted(scene, x, y, size, "#3b3c38", 40, 0.5);
  // Painted after the dotted clumps, so that this slope can overlap their feet.
  washedRange(
    scene,
    ridgeLine(scene, { base: 716, rise: 26, scale: 160, seed: 22, shape: crag(1310, 84, 270, 1.7) }),
    { strength: 0.7, fade: 70 },
  );
  seal(scene, 1500, 70, 36);
}
