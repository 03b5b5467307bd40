/*
 * Grows trees from two parts: `branches` draws the wood and reports its tips through `onTip`, and
 * the brushes of `ink.js` put needles or leaves there.
 */
import { css, rgb } from "./canvas.js";
import { dotted, needles } from "./ink.js";
import { branches } from "./trees.js";

/**
 * Halfway out, `power` 1.3 leaves about 59% of `tall`.
 */
export const crag =
  (at, tall, wide, power = 1.3) =>
  (x) =>
    tall * Math.max(0, 1 - Math.abs((x - at) / wide) ** power);

export function pine(scene, x, y, size, lean, ink = "#232426") {
  const tips = [];
  branches(scene, x, y, size, size * 0.13, -Math.PI / 2 + lean, css(rgb(ink), 0.88), {
    forks: 4,
    spread: 0.75,
    wobble: 0.5,
    shrink: 0.72,
    upward: 0.02,
    onTip: (tipX, tipY) => tips.push([tipX, tipY]),
  });
  // Waits until the wood is finished, so the needles lie over it.
  for (const [tipX, tipY] of tips) needles(scene, tipX, tipY, size * 0.36, ink, 0.75);
}

export function leafyTree(scene, x, y, size, lean, ink, leaf = ink) {
  branches(scene, x, y, size, size * 0.09, -Math.PI / 2 + lean, css(rgb(ink), 0.85), {
    forks: 5,
    spread: 0.5,
    wobble: 0.3,
    onTip: (tipX, tipY) => dotted(scene, tipX, tipY, size * 0.24, leaf, 9, 0.7),
  });
}
