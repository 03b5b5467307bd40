/*
 * Builds a misty river landscape in layers from far to near: an orange disc, three mountain ranges
 * with mist between them, then trees, a pavilion, boats and birds. Each range is a ridge line
 * shaped by crags and handed to `washedRange`, with its base lower and its wash stronger than the
 * last. The mist must follow the range it veils and precede the next one, or the nearer slopes
 * would be veiled too.
 */
import { mist } from "../airAndWater.js";
import { css, rgb } from "../canvas.js";
import { inkStroke, pavilion, punt, seal, silk, washedRange } from "../ink.js";
import { crag, leafyTree } from "../inkPlants.js";
import { ridgeLine, together } from "../land.js";

export function paint(scene) {
  const { ctx, random } = scene;
  silk(scene, "#e8dcbd", "#bda67a");
  ctx.fillStyle = css(rgb("#d98f5a"), 0.55);
  ctx.beginPath();
  // The end angle of 7 exceeds a full turn, so the disc is complete.
  ctx.arc(560, 170, 58, 0, 7);
  ctx.fill();
  washedRange(
    scene,
    ridgeLine(scene, {
      base: 330,
      rise: 60,
      scale: 220,
      seed: 2,
      shape: together(crag(320, 120, 330), crag(880, 160, 360), crag(1400, 210, 360)),
    }),
    { ink: "#4f7486", tint: "#a9c0b6", strength: 0.6, fade: 130 },
  );
  // This band, from 300 to 480, lies around the far range's base at 330.
  mist(scene, 300, 480, "#efe5ca", 0.9, 4);
  washedRange(
    scene,
    ridgeLine(scene, {
      base: 500,
      rise: 70,
      scale: 170,
      seed: 14,
      shape: together(crag(1220, 210, 330, 1.4), crag(1530, 250, 280, 1.4)),
    }),
    { ink: "#2f5a5a", tint: "#86a58a", strength: 0.85, fade: 200 },
  );
  // Veils the foot of the middle range, based at 500, before the nearest range is drawn over it.
  mist(scene, 470, 620, "#ece1c5", 0.8, 7);
  washedRange(
    scene,
    ridgeLine(scene, {
      base: 730,
      rise: 50,
      scale: 160,
      seed: 25,
      shape: together(crag(160, 200, 420, 1.6), crag(1500, 130, 420, 1.6)),
    }),
    { ink: "#33453a", tint: "#a5a06e", strength: 0.9, fade: 170 },
  );
  // Rows hold position, size, lean and leaf colour. The trees share a foot line at 590 and stand
  // in groups left and right, leaving the middle open for the boats.
  for (const [x, size, lean, leaf] of [
    [120, 130, 0.12, "#b4552f"],
    [210, 150, -0.08, "#c77a35"],
    [310, 104, 0.1, "#5f7a4a"],
    [1400, 100, 0.05, "#b85c33"],
    [1490, 120, -0.12, "#68824f"],
  ])
    leafyTree(scene, x, 590, size, lean, "#3a3128", leaf);
  pavilion(scene, 420, 620, 70, "#4a3c2e", "#96684a");
  for (const [x, y, size] of [
    [760, 590, 50],
    [910, 550, 32],
  ])
    punt(scene, x, y, size, "#3d342b");
  for (let bird = 0; bird < 9; bird++) {
    // The flock runs down to the right, 32 across and 9 down per bird, with random shifts that
    // break up the line.
    const [x, y] = [740 + bird * 32 + random.spread() * 10, 150 + bird * 9 + random.spread() * 12];
    // A bird is one stroke with its middle point lowest. It is 0.5 wide at the wing tips and 2.9
    // at the body.
    inkStroke(
      scene,
      [
        [x - 11, y - 5],
        [x, y],
        [x + 11, y - 6],
      ],
      (t) => 2.4 * Math.sin(Math.PI * t) + 0.5,
      { ink: "#3d4a4e" },
    );
  }
  seal(scene, 66, 66, 36);
}
