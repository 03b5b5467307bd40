/*
 * Paints a towering wave with clawed foam, two boats and a distant snow-capped mountain in flat,
 * outlined shapes. Local helpers do the work: striped fills bodies of water, foamAlong dresses a
 * crest line with claws and discs, and boat draws a hull with its rowers. Their calls run from far
 * to near, so a boat is covered by whatever water is drawn after it. The spray and the seal come
 * last.
 */
import { css, curve, mixColors, ramp, rgb, shade, taperedPath } from "../canvas.js";
import { seal } from "../ink.js";

export function paint(scene) {
  const { ctx, random, fractal } = scene;
  const [deep, blue, pale, foam] = ["#1f3b63", "#3f6b95", "#9fbccb", "#f4efe0"];
  const sky = [rgb("#b9b5a4"), rgb("#ece0c4"), rgb("#d9c9a6")];
  shade(ctx, (x, y) => {
    // Noise shifts the bands so that their edges waver. Without it the palest tone would lie at y
    // 260, where place is 0.5 and both branches meet in the same colour.
    const place = y / 520 + fractal(x / 300, y / 160, 3) * 0.12;
    return place < 0.5
      ? mixColors(sky[2], sky[1], ramp(0, 0.5, place))
      : mixColors(sky[1], sky[0], ramp(0.5, 1, place));
  });
  ctx.fillStyle = "#54708c";
  ctx.beginPath();
  ctx.moveTo(860, 540);
  ctx.quadraticCurveTo(985, 470, 1050, 398);
  ctx.lineTo(1078, 398);
  ctx.quadraticCurveTo(1150, 480, 1290, 540);
  ctx.fill();
  ctx.fillStyle = foam;
  ctx.beginPath();
  // The cap reuses the summit corners and has to move with the mountain above. Its lower edge is
  // the zigzag of points that follows.
  ctx.moveTo(1050, 398);
  ctx.lineTo(1078, 398);
  ctx.quadraticCurveTo(1110, 440, 1146, 468);
  for (const [x, y] of [
    [1112, 458],
    [1098, 486],
    [1074, 456],
    [1056, 490],
    [1036, 458],
    [1006, 470],
    [992, 452],
  ])
    ctx.lineTo(x, y);
  ctx.quadraticCurveTo(1030, 428, 1050, 398);
  ctx.fill();

  /** Water between an outer and an inner line, striped along its rise. */
  const striped = (outer, inner, stripes) => {
    // Points are paired by index, so inner needs at least as many points as outer; a shorter one
    // would throw here.
    const between = (share) =>
      outer.map(([x, y], index) => [x + (inner[index][0] - x) * share, y + (inner[index][1] - y) * share]);
    for (let stripe = 0; stripe < stripes; stripe++) {
      // The extra 0.04 runs a stripe slightly under the next one, which hides hairline gaps
      // between them.
      const [from, to] = [between(stripe / stripes), between((stripe + 1.04) / stripes)];
      ctx.fillStyle = [deep, blue, deep, pale][stripe % 4];
      ctx.beginPath();
      // The second edge is walked backwards so that the outline closes as a band instead of
      // crossing itself.
      for (const [index, point] of [...from, ...to.reverse()].entries())
        ctx[index ? "lineTo" : "moveTo"](...point);
      ctx.fill();
    }
  };
  const claw = (x, y, size, angle) => {
    const tip = [x + Math.cos(angle) * size, y + Math.sin(angle) * size];
    // The hook turns 1.5 radians, nearly a right angle, away from the tip. With size 100 and angle
    // 0 from the origin, the tip is at 100, 0 and the hook at about 104, 55, which is downwards on
    // a canvas.
    const hook = [tip[0] + Math.cos(angle + 1.5) * size * 0.55, tip[1] + Math.sin(angle + 1.5) * size * 0.55];
    // The dark pass is wider by up to 5 and goes first, so it remains as an outline around the
    // foam.
    for (const [extra, color] of [
      [5, deep],
      [0, foam],
    ]) {
      ctx.fillStyle = color;
      ctx.fill(
        taperedPath(
          curve([x, y], tip, tip, hook, 12),
          (t) => size * 0.42 * (1 - t) ** 0.7 + extra * (1 - t * 0.5),
        ),
      );
    }
  };
  const foamAlong = (line, size, facing) => {
    // All claws are drawn before any disc, so that the discs cover the claws' roots along the
    // whole line.
    for (const pass of [0, 1])
      for (const [index, [x, y]] of line.entries()) {
        // Foam starts at 0.35 of size, is fullest about five eighths of the way along and then
        // shrinks a little.
        const grown = size * (0.35 + 0.65 * Math.sin((index / line.length) * Math.PI * 0.8));
        const angle = facing(index / line.length);
        if (pass) {
          ctx.fillStyle = foam;
          ctx.beginPath();
          ctx.arc(x + random.spread() * 6, y + random.spread() * 6, grown * 0.5, 0, 7);
          ctx.fill();
        } else
          for (const turn of [-0.7, -0.1, 0.5])
            claw(x, y, grown * random.range(0.8, 1.35), angle + turn + random.spread() * 0.2);
      }
    for (const [x, y] of line) {
      ctx.strokeStyle = css(rgb(blue), 0.75);
      ctx.lineWidth = 2.5;
      ctx.beginPath();
      ctx.arc(
        x + random.spread() * 12,
        y + random.spread() * 12,
        size * 0.2,
        random.next() * 6,
        random.next() * 6 + 2,
      );
      ctx.stroke();
    }
  };
  const boat = (x, y, size, tilt) => {
    // The hull and rowers use coordinates around the boat's own centre. Without the matching
    // restore, everything drawn later would be shifted and tilted too.
    ctx.save();
    ctx.translate(x, y);
    ctx.rotate(tilt);
    for (const [extra, color] of [
      [7, "#5a4a34"],
      [0, "#d8b878"],
    ]) {
      ctx.fillStyle = color;
      ctx.fill(
        taperedPath(
          curve(
            [-size, -size * 0.2],
            [-size * 0.4, size * 0.16],
            [size * 0.4, size * 0.16],
            [size, -size * 0.3],
            24,
          ),
          (t) => (size * 0.17 + extra) * Math.sin(Math.PI * (0.1 + t * 0.8)),
        ),
      );
    }
    // Nine rowers sit 0.13 of the size apart, 22.1 for a boat of size 170, while their bodies keep
    // a fixed size.
    for (let rower = -4; rower <= 4; rower++) {
      ctx.fillStyle = "#34557c";
      ctx.fillRect(rower * size * 0.13 - 5, -size * 0.12, 12, 15);
      ctx.fillStyle = "#ecd3b0";
      ctx.beginPath();
      ctx.arc(rower * size * 0.13 + 3, -size * 0.14, 6, 0, 7);
      ctx.fill();
    }
    ctx.restore();
  };

  striped(
    curve([-40, 526], [560, 518], [1100, 532], [1640, 520], 20),
    curve([-40, 760], [560, 760], [1100, 760], [1640, 760], 20),
    6,
  );
  striped(
    curve([820, 740], [1010, 540], [1300, 500], [1640, 470], 40),
    curve([820, 760], [1050, 720], [1300, 730], [1640, 740], 40),
    7,
  );
  foamAlong(curve([1230, 520], [1360, 500], [1480, 486], [1610, 474], 15), 24, () => -1.2);
  boat(1290, 610, 170, -0.1);
  // Both lines are joined from two curves of 30, which keeps their points paired as striped
  // requires, and both end at 868, 300, where the wave closes to a tip.
  striped(
    [
      ...curve([-60, 420], [120, 330], [270, 60], [560, 74], 30),
      ...curve([560, 74], [740, 84], [850, 170], [868, 300], 30),
    ],
    [
      ...curve([80, 760], [330, 700], [430, 540], [520, 430], 30),
      ...curve([520, 430], [610, 320], [740, 250], [868, 300], 30),
    ],
    13,
  );
  boat(590, 640, 190, 0.12);
  striped(
    curve([-40, 600], [220, 560], [420, 700], [980, 690], 40),
    curve([-40, 760], [220, 760], [420, 770], [980, 770], 40),
    5,
  );
  foamAlong(
    [
      ...curve([250, 190], [330, 110], [440, 66], [560, 74], 13),
      ...curve([590, 78], [740, 92], [846, 170], [866, 300], 17),
    ],
    56,
    (t) => -1.5 + t * 2.9,
  );
  foamAlong(curve([-20, 596], [180, 566], [330, 610], [480, 656], 13), 26, () => -0.7);
  for (let drop = 0; drop < 230; drop++) {
    const [x, y] = [random.range(560, 1080), random.range(40, 420)];
    // The chance of skipping a drop grows with x, from 0 at 560 to 0.5 at 870 and about 0.84 at
    // 1080, so the spray thins out to the right and fewer than 230 drops are likely.
    if (random.next() < (x - 560) / 620) continue;
    ctx.fillStyle = foam;
    ctx.beginPath();
    ctx.arc(x, y, random.range(1.5, 5), 0, 7);
    ctx.fill();
  }
  seal(scene, 64, 60, 34);
}
