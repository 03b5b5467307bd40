import { mist } from "../airAndWater.js";
import { css, curve, mixColors, rgb, taperedPath } from "../canvas.js";
import { dotted, inkStroke, seal, silk, washedRange } from "../ink.js";
import { crag } from "../inkPlants.js";
import { ridgeLine, together } from "../land.js";
import { branches } from "../trees.js";

/** A gibbon with long arms: soft washes, a few hairs at the edges, a pale face. */
function gibbon({ ctx, random }, x, y, size, hands, fur = "#2e2925") {
  const dark = rgb(fur);
  const limb = (points, thick) => {
    ctx.filter = `blur(${size * 0.012}px)`;
    ctx.fillStyle = css(dark, 0.92);
    ctx.fill(taperedPath(points, (t) => size * thick * (1 - 0.45 * t)));
    ctx.filter = "none";
    for (let index = 0; index < 150; index++) {
      const at = Math.floor(random.next() * (points.length - 1));
      const [[fromX, fromY], [toX, toY]] = [points[at], points[at + 1]];
      const along = Math.atan2(toY - fromY, toX - fromX) + random.spread() * 0.9;
      const side = random.spread() * size * thick * 0.55;
      ctx.strokeStyle = css(mixColors(dark, rgb("#9b8d78"), random.next() * 0.5), 0.5);
      ctx.lineWidth = size * 0.011;
      ctx.beginPath();
      ctx.moveTo(fromX + side, fromY + side * 0.4);
      ctx.lineTo(
        fromX + side + Math.cos(along) * size * 0.06,
        fromY + side * 0.4 + Math.sin(along) * size * 0.06,
      );
      ctx.stroke();
    }
  };
  for (const [[handX, handY], bend] of hands)
    limb(
      curve(
        [x + bend * 0.25, y - size * 0.12],
        [x + bend, y - size * 0.2],
        [handX + bend * 0.5, (y + handY) / 2],
        [handX, handY],
        30,
      ),
      0.12,
    );
  limb(
    curve(
      [x + size * 0.1, y + size * 0.26],
      [x + size * 0.4, y + size * 0.3],
      [x + size * 0.34, y + size * 0.56],
      [x + size * 0.08, y + size * 0.58],
      20,
    ),
    0.15,
  );
  limb(
    curve(
      [x - size * 0.1, y + size * 0.26],
      [x - size * 0.36, y + size * 0.34],
      [x - size * 0.3, y + size * 0.58],
      [x - size * 0.04, y + size * 0.62],
      20,
    ),
    0.15,
  );
  limb(curve([x, y - size * 0.3], [x + size * 0.02, y], [x, y + size * 0.2], [x, y + size * 0.42], 20), 0.36);
  ctx.filter = `blur(${size * 0.014}px)`;
  ctx.fillStyle = css(dark);
  ctx.beginPath();
  ctx.ellipse(x, y + size * 0.1, size * 0.25, size * 0.36, 0, 0, 7);
  ctx.moveTo(x, y - size * 0.36);
  ctx.arc(x, y - size * 0.36, size * 0.2, 0, 7);
  ctx.fill();
  ctx.filter = `blur(${size * 0.006}px)`;
  ctx.fillStyle = "#d9cdb4";
  ctx.beginPath();
  for (const side of [-1, 1])
    ctx.ellipse(x + side * size * 0.045, y - size * 0.385, size * 0.07, size * 0.075, 0, 0, 7);
  ctx.ellipse(x, y - size * 0.32, size * 0.075, size * 0.065, 0, 0, 7);
  ctx.fill();
  ctx.filter = "none";
  ctx.fillStyle = "#1d1814";
  ctx.beginPath();
  for (const side of [-1, 1]) {
    ctx.moveTo(x + side * size * 0.045, y - size * 0.38);
    ctx.arc(x + side * size * 0.045, y - size * 0.38, size * 0.017, 0, 7);
  }
  ctx.ellipse(x, y - size * 0.335, size * 0.018, size * 0.009, 0, 0, 7);
  ctx.fill();
}

export function paint(scene) {
  const { ctx } = scene;
  silk(scene, "#ddd0b4", "#a8977a");
  washedRange(
    scene,
    ridgeLine(scene, {
      base: 330,
      rise: 60,
      scale: 260,
      seed: 3,
      shape: together(crag(1260, 170, 420), crag(260, 90, 380)),
    }),
    { strength: 0.3, fade: 130 },
  );
  ctx.fillStyle = css(rgb("#f3ead2"), 0.85);
  ctx.beginPath();
  ctx.arc(1160, 150, 62, 0, 7);
  ctx.fill();
  mist(scene, 260, 520, "#e2d6bb", 0.8, 2);
  washedRange(
    scene,
    ridgeLine(scene, {
      base: 700,
      rise: 70,
      scale: 170,
      seed: 9,
      shape: together(crag(1550, 290, 420, 1.6), crag(30, 130, 330)),
    }),
    { strength: 0.95, fade: 260, fold: 40 },
  );
  const bough = curve([1640, 250], [1250, 60], [900, 300], [330, 150], 50);
  inkStroke(scene, bough, (t) => 58 * (1 - t) ** 0.8 + 5, { dry: 0.15, ink: "#2b2723", alpha: 0.95 });
  for (const [at, angle, length] of [
    [14, -2.3, 110],
    [22, -1.9, 90],
    [30, 2.6, 80],
    [38, -2.5, 76],
    [46, 2.9, 60],
  ])
    branches(scene, ...bough[at], length, 10, angle, css(rgb("#2b2723"), 0.9), {
      forks: 3,
      spread: 0.6,
      wobble: 0.4,
      onTip: (x, y) => dotted(scene, x, y, 38, "#39342c", 16),
    });
  gibbon(scene, 1010, 420, 190, [
    [[bough[19][0], bough[19][1] + 8], 30],
    [[900, 560], -70],
  ]);
  gibbon(
    scene,
    680,
    400,
    175,
    [
      [[bough[30][0], bough[30][1] + 6], -20],
      [[bough[33][0], bough[33][1] + 6], 36],
    ],
    "#4a4034",
  );
  gibbon(
    scene,
    430,
    350,
    130,
    [
      [[bough[42][0], bough[42][1] + 4], 16],
      [[500, 500], 40],
    ],
    "#3a322a",
  );
  seal(scene, 1490, 96, 40);
}
