/*
 * Paints a gold-ground scene of four hills, each with a grove in its own colours, crossed by a
 * river and a bridge and peopled with small figures. Everything goes straight onto one canvas, so
 * the order of calls is the order of depth: ground, hills, river, trees, bridge, people, and the
 * clouds last, over whatever they meet. The local helpers share ctx and random, so one more random
 * draw in any of them changes the shapes painted after it.
 */
import { css, curve, rgb, shade, smoothPath, taperedPath } from "../canvas.js";
import { paintShape } from "../ornament.js";
import { branches } from "../trees.js";

export function paint(scene) {
  const { ctx, random, fractal } = scene;
  const gold = rgb("#d9b45e");
  shade(ctx, (x, y) => {
    const leafEdge = Math.min((x + 3) % 116, (y + 40) % 116) < 2 ? 0.88 : 1;
    const tone = (1 + fractal(x / 210, y / 170, 4) * 0.22) * leafEdge;
    // The cap matters for red: 217 passes 255 once the tone exceeds about 1.175.
    return gold.map((part) => Math.min(255, part * tone));
  });
  // The taper is 8 at both ends and 178 in the middle; the power 0.7 makes the shoulders fuller,
  // about 141 at t = 0.25. It needs t from 0 to 1, as a negative sine to that power is NaN.
  const hill = (points, fill) =>
    paintShape(
      ctx,
      taperedPath(curve(...points, 40), (t) => 170 * Math.sin(Math.PI * t) ** 0.7 + 8),
      fill,
      css(rgb("#3b4a33"), 0.6),
      2,
    );
  hill(
    [
      [-160, 500],
      [100, 420],
      [300, 430],
      [600, 520],
    ],
    "#7d9a5c",
  );
  hill(
    [
      [380, 300],
      [560, 220],
      [760, 230],
      [980, 320],
    ],
    "#5c8456",
  );
  hill(
    [
      [840, 520],
      [1010, 440],
      [1200, 440],
      [1400, 530],
    ],
    "#a08d4c",
  );
  hill(
    [
      [1160, 330],
      [1380, 230],
      [1560, 240],
      [1760, 340],
    ],
    "#eeeadf",
  );
  ctx.fillStyle = "#2f5f92";
  const river = curve([-40, 640], [420, 500], [900, 760], [1660, 560], 60);
  // The taper swings between 66 and 126 along the river.
  ctx.fill(taperedPath(river, (t) => 96 + 30 * Math.sin(t * 9)));
  // Seven ripples, 13 apart. Adding the wave number to the sine shifts each one's phase, so that
  // they don't run parallel.
  for (let wave = -3; wave <= 3; wave++) {
    ctx.strokeStyle = css(rgb("#a9c6d6"), 0.7);
    ctx.lineWidth = 2;
    ctx.stroke(
      smoothPath(river.map(([x, y], index) => [x, y + wave * 13 + Math.sin(index * 0.9 + wave) * 4])),
    );
  }
  // On the canvas y grows downward, so -Math.PI / 2 points up; the trunk leans from there by at
  // most 0.45 radians.
  const tree = (x, y, size, tones, trunk = "#4a3526") =>
    branches(scene, x, y, size, size * 0.13, -Math.PI / 2 + random.spread() * 0.3, trunk, {
      forks: 4,
      spread: 0.62,
      wobble: 0.4,
      onTip: (tipX, tipY) => {
        for (let petal = 0; petal < 15; petal++) {
          ctx.fillStyle = random.pick(tones);
          ctx.beginPath();
          // The end angle 7 is more than a full turn, so arc gives a whole circle.
          ctx.arc(
            tipX + random.spread() * size * 0.22,
            tipY + random.spread() * size * 0.16,
            size * random.range(0.022, 0.05),
            0,
            7,
          );
          ctx.fill();
        }
      },
    });
  // Each grove has to fit its hill by hand: x from 90 to 400 lies on the hill from -160 to 600.
  // Whoever moves a hill must move its trees too.
  for (const [x, y, size] of [
    [90, 450, 110],
    [250, 440, 120],
    [400, 480, 90],
  ])
    tree(x, y, size, ["#f7d6d6", "#f2b6bd", "#fff1ee"]);
  for (const [x, y, size] of [
    [570, 280, 84],
    [700, 260, 100],
    [840, 300, 80],
  ])
    tree(x, y, size, ["#3f6f45", "#5c8f52", "#2c5439"]);
  for (const [x, y, size] of [
    [960, 480, 96],
    [1110, 460, 118],
    [1260, 490, 96],
  ])
    tree(x, y, size, ["#c23f2a", "#e07a34", "#a82b27", "#eaa544"]);
  for (const [x, y, size] of [
    [1330, 290, 84],
    [1460, 270, 96],
    [1570, 310, 80],
  ])
    tree(x, y, size, ["#ffffff", "#eef1ee", "#3f5f4a"]);
  // The rail, its posts and four of the people take their places from these points, so they follow
  // when the bridge is reshaped.
  const bridge = curve([560, 640], [660, 520], [800, 520], [900, 660], 24);
  ctx.fillStyle = "#b13a2a";
  ctx.fill(taperedPath(bridge, () => 15));
  ctx.lineWidth = 5;
  ctx.strokeStyle = "#b13a2a";
  ctx.stroke(smoothPath(bridge.map(([x, y]) => [x, y - 28])));
  // A rectangle 0.1 wide is in effect a line: the stroke width of 5 set above makes it a post.
  for (const [x, y] of bridge.filter((_point, index) => index % 3 === 0)) ctx.strokeRect(x, y - 34, 0.1, 34);
  const robes = ["#34557c", "#8a3f52", "#5c7a4c", "#efe6d2", "#c27a34", "#4b3f5f"];
  // The point given is where the robe ends below; the other parts are measured upward from it in
  // shares of the size.
  const person = (x, y, size) => {
    const robe = random.pick(robes);
    paintShape(
      ctx,
      taperedPath(
        [
          [x, y - size * 0.75],
          [x, y - size * 0.3],
          [x, y],
        ],
        (t) => size * (0.24 + 0.22 * t),
      ),
      robe,
      "#2b221c",
      1.5,
    );
    ctx.fillStyle = "#f3dfc4";
    ctx.beginPath();
    ctx.arc(x, y - size * 0.86, size * 0.13, 0, 7);
    ctx.fill();
    ctx.fillStyle = "#1d1814";
    ctx.beginPath();
    // From π to 0 the arc runs over the top, so hair covers the upper part of the face drawn just
    // before.
    ctx.arc(x, y - size * 0.93, size * 0.13, Math.PI, 0);
    ctx.fill();
    if (random.next() < 0.35)
      paintShape(
        ctx,
        new Path2D(
          `M${x - size * 0.46} ${y - size * 1.06} q${size * 0.46} -${size * 0.5} ${size * 0.92} 0 z`,
        ),
        "#d9663f",
        "#2b221c",
        1.5,
      );
  };
  // These indexes need at least 19 points in the bridge.
  for (const index of [4, 9, 13, 18]) person(bridge[index][0], bridge[index][1] - 5, 40);
  // Six people to a group, strewn up to 30 above or below its line.
  for (const [from, to, y] of [
    [60, 470, 540],
    [620, 860, 340],
    [930, 1330, 560],
    [1290, 1560, 370],
  ])
    for (let count = 0; count < 6; count++) person(random.range(from, to), y + random.spread() * 20, 40);
  // Three bars with round ends in one path, so that they fill as a single shape. x is the middle
  // of the first: with x = 200 and a width of 560 it runs from -80 to 480.
  const cloud = (x, y, wide) => {
    const path = new Path2D();
    for (const [dx, dy, part] of [
      [0, 0, 1],
      [0.34, 0.5, 0.8],
      [-0.36, 0.45, 0.66],
    ])
      path.roundRect(x + (dx - part / 2) * wide, y + dy * 58, wide * part, 54, 27);
    ctx.fillStyle = "#8f6f30";
    // The dark copy lies 3 lower and shows as a rim under the gold one. Moving back by the same
    // amount keeps later drawing in place.
    ctx.translate(0, 3);
    ctx.fill(path);
    ctx.translate(0, -3);
    ctx.fillStyle = "#e8c878";
    ctx.fill(path);
  };
  for (const [x, y, wide] of [
    [200, 70, 560],
    [760, 40, 420],
    [1240, 90, 600],
    [520, 390, 300],
    [1010, 360, 330],
    [60, 640, 300],
    [1180, 660, 460],
    [1560, 440, 240],
  ])
    cloud(x, y, wide);
}
