/*
 * Paints ink bamboo on silk, pale stalks first and darker ones over them, which gives the grove
 * depth. `bambooStalk` builds a stalk upwards in segments and returns its joints; `paint` grows
 * twigs from most of these, and `bambooLeaves` hangs leaves at three points of each twig. One
 * opacity per stalk passes through all three steps, so a faint stalk keeps faint foliage. Every
 * step draws on the same random source, so their order affects the result.
 */
import { css, curve, rgb, taperedPath } from "../canvas.js";
import { inkStroke, seal, silk } from "../ink.js";

function bambooStalk(scene, x, bottom, tall, thick, lean, alpha) {
  const { ctx, random } = scene;
  const joints = [];
  let y = bottom;
  // Segments are added until the wanted height is passed, so the last one usually overshoots. The
  // thickness must be above zero, since it sets the segment length and the loop would otherwise
  // never end.
  while (y > bottom - tall) {
    const length = thick * random.range(4.4, 5.6);
    // The lean is a sideways shift per pixel of height, so 0.05 moves a stalk 5 pixels over 100. A
    // segment's end equals the next one's start, which keeps the stalk in line.
    const [fromX, toX] = [x + lean * (bottom - y), x + lean * (bottom - y + length)];
    const shading = ctx.createLinearGradient(fromX - thick / 2, 0, fromX + thick / 2, 0);
    for (const [place, amount] of [
      [0, 0.95],
      [0.3, 0.5],
      [0.65, 0.62],
      [1, 1],
    ])
      shading.addColorStop(place, css(rgb("#26282a"), alpha * amount));
    ctx.fillStyle = shading;
    // Each segment stops 3 pixels short at both ends, leaving a gap for the joint stroke. The
    // fourth power keeps the middle nearly even and flares the ends to 1.16 times the thickness.
    ctx.fill(
      taperedPath(
        [
          [fromX, y - 3],
          [(fromX + toX) / 2, y - length / 2],
          [toX, y - length + 3],
        ],
        (t) => thick * (1 + 0.16 * Math.abs(t * 2 - 1) ** 4),
      ),
    );
    joints.push([toX, y - length]);
    inkStroke(
      scene,
      [
        [toX - thick * 0.62, y - length - 1],
        [toX, y - length + 2],
        [toX + thick * 0.62, y - length - 1],
      ],
      () => thick * 0.13,
      { alpha },
    );
    y -= length;
  }
  return joints;
}

function bambooLeaves(scene, x, y, size, alpha, side) {
  const { random } = scene;
  for (let leaf = 0; leaf < random.range(4, 7); leaf++) {
    // A quarter turn points down on the canvas, so leaves droop and swing out towards the twig's
    // side.
    const angle = Math.PI / 2 - side * random.range(-0.15, 1.25);
    const length = size * random.range(0.65, 1.15);
    const end = [x + Math.cos(angle) * length, y + Math.sin(angle) * length * 0.85];
    const middle = [(x + end[0]) / 2 + side * size * 0.06, (y + end[1]) / 2 - size * 0.05];
    // The width starts narrow, swells and closes at the tip. The cap at 1 matters: beyond it the
    // sine turns negative, and a fractional power of that is not a number.
    inkStroke(
      scene,
      curve([x, y], middle, middle, end, 10),
      (t) => size * 0.15 * Math.sin(Math.PI * Math.min(1, 0.08 + t * 0.92)) ** 0.8,
      { alpha: alpha * random.range(0.7, 1), ink: "#17191b" },
    );
  }
}

export function paint(scene) {
  const { random } = scene;
  silk(scene, "#e6dcc4", "#b5a588");
  // Each row gives foot position, thickness, lean and opacity. The first three are the faint
  // stalks and must stay first to remain behind.
  for (const [x, thick, lean, alpha] of [
    [300, 15, 0.07, 0.24],
    [1240, 17, -0.06, 0.28],
    [830, 13, 0.05, 0.2],
    [560, 24, 0.05, 0.62],
    [1040, 28, -0.035, 0.72],
    [1400, 20, 0.05, 0.5],
    [130, 18, -0.03, 0.46],
  ]) {
    const joints = bambooStalk(scene, x, 760, 800, thick, lean, alpha);
    for (const [jointX, jointY] of joints) {
      // About one joint in five stays bare, so the foliage doesn't look regular.
      if (random.next() < 0.2) continue;
      const side = random.next() < 0.5 ? -1 : 1;
      const twig = curve(
        [jointX, jointY],
        [jointX + side * 50, jointY - 50],
        [jointX + side * 90, jointY - 40],
        [jointX + side * random.range(110, 190), jointY - random.range(10, 60)],
        14,
      );
      inkStroke(scene, twig, (t) => 4 - 3 * t, { alpha });
      // Samples 6, 10 and 14 lie in the twig's outer part, the last at its tip. Leaf size has a
      // base of 74 and grows with the stalk: a thickness of 24 gives about 120.
      for (const at of [6, 10, 14]) bambooLeaves(scene, ...twig[at], thick * 1.9 + 74, alpha * 1.1, side);
    }
  }
  seal(scene, 1520, 610, 42);
}
