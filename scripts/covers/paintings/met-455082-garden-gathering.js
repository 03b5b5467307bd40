/*
 * Composes a garden party on a tiled wall, from back to front: ground, stream with fish,
 * cypresses, blossoming trees, seated guests on rugs, jugs and a strip of flowers. `cypress` and
 * `guest` draw single figures from a foot point and a size, and `paint` holds the tables that
 * place them. Later items overlap earlier ones, so the order of the loops sets the depth. Wear and
 * glaze follow when the scene is complete.
 */
import { css, curve, height, rgb, taperedPath, width } from "../canvas.js";
import { blossom, carnation, glazed, leaf, paintShape, tulip, worn } from "../ornament.js";
import { branches } from "../trees.js";

const outline = "#1d2c4d";

/**
 * Draws a tree whose proportions are all fractions of `tall`, standing at (x, y). The crown ends
 * 6% above the foot while the trunk starts at 7%, so the two overlap and no gap shows.
 */
function cypress(ctx, x, y, tall, fill, line = outline) {
  const path = new Path2D();
  path.moveTo(x, y - tall);
  path.bezierCurveTo(x + tall * 0.17, y - tall * 0.5, x + tall * 0.15, y - tall * 0.1, x, y - tall * 0.06);
  path.bezierCurveTo(x - tall * 0.15, y - tall * 0.1, x - tall * 0.17, y - tall * 0.5, x, y - tall);
  paintShape(ctx, path, fill, line, 3);
  for (let row = 1; row < 7; row++)
    for (const side of [-1, 1])
      leaf(
        ctx,
        x,
        y - tall * (0.1 + row * 0.115),
        tall * 0.1,
        -Math.PI / 2 + side * 0.6,
        css(rgb("#cfe3c8"), 0.5),
        { wide: 0.2, bend: 0 },
      );
  ctx.fillStyle = "#7a4f2e";
  ctx.fillRect(x - 4, y - tall * 0.07, 8, tall * 0.08);
}

/** Somebody sitting in the garden: robe, sash, turban, one arm held out. */
function guest(ctx, x, y, size, [robe, coat, turban], facing) {
  ctx.save();
  // Moves the origin to the seat and scales so that 1 unit equals the figure's size; the head, for
  // example, sits 0.76 above the ground. A `facing` of -1 mirrors the figure, so the shapes below
  // are written for one direction only.
  ctx.translate(x, y);
  ctx.scale(facing * size, size);
  // The scale enlarges strokes as well, so the width is divided by the size to stay 2.6 pixels for
  // a guest of any size.
  const line = 2.6 / size;
  const shape = (fill, draw) => {
    const path = new Path2D();
    draw(path);
    paintShape(ctx, path, fill, outline, line);
  };
  // Parts are stacked in drawing order: the robe lies under the coat and sleeve, the hand covers
  // the sleeve's end and the turban covers the top of the head.
  shape(robe, (path) => {
    path.moveTo(-0.42, 0);
    path.bezierCurveTo(-0.5, -0.26, -0.2, -0.36, -0.14, -0.62);
    path.lineTo(0.14, -0.62);
    path.bezierCurveTo(0.24, -0.4, 0.62, -0.3, 0.7, -0.02);
    path.quadraticCurveTo(0.1, 0.08, -0.42, 0);
  });
  shape(coat, (path) => {
    path.moveTo(-0.3, -0.12);
    path.bezierCurveTo(-0.3, -0.4, -0.2, -0.6, -0.1, -0.64);
    path.lineTo(0.04, -0.64);
    path.bezierCurveTo(-0.02, -0.4, 0.02, -0.2, -0.04, -0.06);
    path.closePath();
  });
  shape(coat, (path) => {
    path.moveTo(0.06, -0.6);
    path.bezierCurveTo(0.2, -0.5, 0.3, -0.42, 0.46, -0.46);
    path.lineTo(0.46, -0.36);
    path.bezierCurveTo(0.26, -0.3, 0.1, -0.36, 0.02, -0.46);
    path.closePath();
  });
  // The end angle of 7 is a little more than a full turn in radians, which is enough to close the
  // ellipse.
  shape("#f0cfa6", (path) => path.ellipse(0.5, -0.42, 0.05, 0.045, 0, 0, 7));
  shape("#f0cfa6", (path) => path.ellipse(0.02, -0.76, 0.12, 0.14, 0, 0, 7));
  shape(turban, (path) => path.ellipse(0, -0.88, 0.18, 0.1, -0.1, 0, 7));
  ctx.fillStyle = outline;
  // Both eyes lie right of the head's centre, so the face looks the way the arm points and turns
  // with it.
  for (const eye of [0.03, 0.09]) ctx.fillRect(eye, -0.78, 0.025, 0.014);
  ctx.restore();
}

export function paint(scene) {
  const { ctx } = scene;
  const [sand, blue, turquoise, white, green, yellow, plum] = [
    "#ecc45c",
    "#2d57a0",
    "#49a9ad",
    "#f6f0df",
    "#4c8a5c",
    "#f3dc8c",
    "#8a4f7c",
  ];
  ctx.fillStyle = sand;
  ctx.fillRect(0, 0, width, height);
  ctx.fillStyle = turquoise;
  // The stream starts and ends outside the picture's sides, so its cut ends don't show. Its width
  // function returns a constant 66.
  ctx.fill(taperedPath(curve([-20, 640], [400, 560], [1100, 700], [1640, 600], 40), () => 66));
  for (let fish = 0; fish < 9; fish++)
    leaf(ctx, 80 + fish * 180, 636 - Math.sin(fish) * 14, 42, 0.1, white, { outline, bend: 0.2 });
  for (const [x, y, tall] of [
    [70, 560, 430],
    [520, 520, 420],
    [1090, 530, 430],
    [1535, 540, 440],
  ])
    cypress(ctx, x, y, tall, green);
  for (const [x, y, size, tones] of [
    [290, 540, 120, [white, "#e89a8a", yellow]],
    [800, 500, 130, [white, blue, yellow]],
    [1320, 540, 120, ["#e27d6a", white, yellow]],
  ])
    branches(scene, x, y, size, 15, -Math.PI / 2, "#6d4a2f", {
      forks: 3,
      spread: 0.55,
      // Runs for branch tips as the tree grows. The three leaves go first so that the blossom
      // covers the point where they meet.
      onTip: (tipX, tipY) => {
        for (const [turn, length] of [
          [0.4, 30],
          [2.2, 28],
          [4, 30],
        ])
          leaf(ctx, tipX, tipY, length, turn, green, { outline, line: 1.6 });
        blossom(ctx, tipX, tipY, 21, tones, { petals: 5, outline, line: 1.8 });
      },
    });
  // Neighbouring guests face each other in pairs: the one at 190 looks right and the one at 410
  // looks left, and so on along the row.
  const people = [
    [190, 610, 190, [blue, white, white], 1],
    [410, 600, 180, [plum, yellow, white], -1],
    [690, 590, 200, [turquoise, white, yellow], 1],
    [930, 590, 200, [white, blue, white], -1],
    [1200, 610, 185, [green, yellow, white], 1],
    [1440, 600, 190, [blue, turquoise, white], -1],
  ];
  for (const [x, y, size, tones, facing] of people) {
    // Two mirrored curves form a lens-shaped rug slightly wider than the guest: size 200 gives 220
    // pixels. It is painted before its guest, who sits on top.
    paintShape(
      ctx,
      new Path2D(
        `M${x - size * 0.55} ${y + 4} q${size * 0.55} -26 ${size * 1.1} 0 q-${size * 0.55} 26 -${size * 1.1} 0`,
      ),
      "#c2503f",
      outline,
    );
    guest(ctx, x, y, size, tones, facing);
  }
  // Each jug stands about midway between the two guests of a pair, such as 302 between 190 and
  // 410.
  for (const x of [302, 812, 1322]) {
    const jug = new Path2D(`M${x - 9} 540 q-3 16 -16 26 q-10 32 25 34 q35 -2 25 -34 q-13 -10 -16 -26 z`);
    paintShape(ctx, jug, white, outline);
    blossom(ctx, x, 578, 10, [blue, white], { petals: 5 });
  }
  for (let x = 20; x < width; x += 74) {
    // The step of 74 is taken as radians, so the sine jumps about and scatters the flowers up to
    // 14 pixels without using the random source.
    const y = 684 + Math.sin(x) * 14;
    for (const turn of [-0.5, 0.5])
      leaf(ctx, x, y + 20, 36, -Math.PI / 2 + turn, green, { outline, line: 1.6 });
    // The bitwise test drops the fraction: 20 / 74 becomes 0 and gives a carnation, 94 / 74
    // becomes 1 and gives a tulip.
    (x / 74) & 1
      ? tulip(ctx, x, y, 34, -Math.PI / 2, ["#c2503f", yellow], outline, 1.8)
      : carnation(ctx, x, y, 22, -Math.PI / 2, [white, blue, green], outline, 1.8);
  }
  for (let x = 40; x < width; x += 130)
    blossom(ctx, x, 60 + Math.sin(x / 50) * 26, 17, [white, turquoise, yellow], {
      petals: 6,
      outline,
      line: 1.8,
    });
  worn(scene, { wobble: 3, knot: 90, relief: 0.012, fade: 0.04, dust: "#e9dfc4" });
  glazed(scene, 240, "#7d6a46");
}
