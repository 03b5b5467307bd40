/*
 * Draws flat, outlined ornament and then ages or glazes it. The plant functions build paths from
 * `curve` and `taperedPath` and pass them to `paintShape`; `leaf` is also the building stone for
 * `carnation`, `tulip` and `spiral`. They take a bare context, while `mirrored`, `worn` and
 * `glazed` take a scene. `worn` and `glazed` change what is already painted, so they belong after
 * the pattern.
 */
import {
  clamp,
  createCanvas,
  css,
  curve,
  height,
  mixColors,
  rgb,
  shade,
  smoothPath,
  taperedPath,
  width,
} from "./canvas.js";

/* Flowers, leaves and vines as weavers and tile painters draw them: flat colours with an outline. */

/** Draws a quarter (or a half) and mirrors it over the whole picture. */
export function mirrored({ ctx, ...tools }, draw, { across = true, down = true } = {}) {
  // A canvas of its own with its origin at the top left; `draw` runs once, so the copies match
  // even when it uses `random`.
  const part = createCanvas(across ? width / 2 : width, down ? height / 2 : height);
  draw({ ...tools, ctx: part });
  for (const flipX of across ? [1, -1] : [1])
    for (const flipY of down ? [1, -1] : [1]) {
      ctx.save();
      // Moving to the far side before the flip sends x = 0 to 1600 and leaves 800 in place, so the
      // halves meet in the middle.
      ctx.translate(flipX < 0 ? width : 0, flipY < 0 ? height : 0);
      ctx.scale(flipX, flipY);
      ctx.drawImage(part.canvas, 0, 0);
      ctx.restore();
    }
}

export function paintShape(ctx, path, fill, outline, line = 2.5) {
  ctx.fillStyle = fill;
  ctx.fill(path);
  // The outline comes second because it is centred on the edge and would lose its inner half under
  // the fill.
  if (!outline) return;
  ctx.strokeStyle = outline;
  ctx.lineWidth = line;
  ctx.lineJoin = "round";
  ctx.stroke(path);
}

/** A leaf from its stalk, bent to one side, with a vein. */
export function leaf(ctx, x, y, length, angle, fill, options = {}) {
  // `vein` follows `outline` only when it is left out; null switches it off.
  const { wide = 0.34, bend = 0.3, outline, vein = outline, line } = options;
  const end = [x + Math.cos(angle) * length, y + Math.sin(angle) * length];
  const side = [-Math.sin(angle) * bend * length, Math.cos(angle) * bend * length];
  const spine = curve(
    [x, y],
    [x + (end[0] - x) * 0.3 + side[0], y + (end[1] - y) * 0.3 + side[1]],
    [x + (end[0] - x) * 0.7 + side[0], y + (end[1] - y) * 0.7 + side[1]],
    end,
    18,
  );
  // The exponent 0.8 moves the widest place towards the stalk, to about 0.42 of the length. The
  // added 0.5 keeps the ends from shrinking to nothing.
  paintShape(
    ctx,
    taperedPath(spine, (t) => length * wide * Math.sin(Math.PI * t ** 0.8) ** 0.9 + 0.5),
    fill,
    outline,
    line,
  );
  if (!vein) return;
  ctx.strokeStyle = vein;
  ctx.lineWidth = Math.max(1, length / 50);
  // The spine has 19 points; this takes 1 to 14, so the vein stops short of both ends.
  ctx.stroke(smoothPath(spine.slice(1, 15)));
}

/** A round blossom in rings of petals, from the outer ring inwards. */
export function blossom(ctx, x, y, radius, rings, options = {}) {
  const { petals = 8, outline, turn = 0, line = 2 } = options;
  for (const [index, fill] of rings.entries()) {
    // Three rings on a radius of 60 get sizes 60, 40 and 20. The last one is the heart, a plain
    // disc of 0.8 times its size.
    const size = radius * (1 - index / rings.length);
    const path = new Path2D();
    const count = index === rings.length - 1 ? 0 : petals;
    if (!count) path.arc(x, y, size * 0.8, 0, 7);
    for (let petal = 0; petal < count; petal++) {
      // Odd rings turn by half a petal, so their petals sit over the gaps of the ring outside.
      const angle = turn + ((petal + (index % 2) / 2) / count) * Math.PI * 2;
      const half = Math.PI / count;
      const at = (far, by) => [x + Math.cos(angle + by) * size * far, y + Math.sin(angle + by) * size * far];
      // Only the first petal needs this: each one ends where the next begins, so a ring is one
      // closed outline.
      if (!petal) path.moveTo(...at(0.72, -half));
      path.bezierCurveTo(...at(1.08, -half * 0.9), ...at(1.1, -half * 0.2), ...at(0.97, 0));
      path.bezierCurveTo(...at(1.1, half * 0.2), ...at(1.08, half * 0.9), ...at(0.72, half));
    }
    path.closePath();
    paintShape(ctx, path, fill, outline, line);
  }
}

/** A carnation seen from the side: a toothed fan on a green cup. */
export function carnation(ctx, x, y, size, angle, [petal, stripe, cup], outline, line = 2.5) {
  ctx.save();
  ctx.translate(x, y);
  // The flower is drawn pointing up, so an `angle` of -90 degrees needs no turn.
  ctx.rotate(angle + Math.PI / 2);
  const fan = (reach, spread) => {
    const path = new Path2D();
    path.moveTo(0, 0);
    const teeth = 9;
    for (let tooth = 0; tooth <= teeth * 2; tooth++) {
      const direction = -Math.PI / 2 + (tooth / (teeth * 2) - 0.5) * spread;
      // Odd points are the tips and even ones the notches, which gives nine teeth.
      const far = size * reach * (tooth % 2 ? 1 : 0.86);
      path.lineTo(Math.cos(direction) * far, Math.sin(direction) * far);
    }
    path.closePath();
    return path;
  };
  paintShape(ctx, fan(1, 2.5), petal, outline, line);
  for (let ray = -3; ray <= 3; ray++) {
    const direction = -Math.PI / 2 + ray * 0.34;
    leaf(ctx, 0, -size * 0.1, size * 0.72, direction, stripe, { bend: 0, wide: 0.13 });
  }
  // The cup goes on last and hides where the stripes start.
  const foot = new Path2D();
  foot.moveTo(-size * 0.17, -size * 0.2);
  foot.quadraticCurveTo(0, -size * 0.34, size * 0.17, -size * 0.2);
  foot.quadraticCurveTo(size * 0.16, size * 0.14, 0, size * 0.2);
  foot.quadraticCurveTo(-size * 0.16, size * 0.14, -size * 0.17, -size * 0.2);
  paintShape(ctx, foot, cup, outline, line);
  ctx.restore();
}

export function tulip(ctx, x, y, size, angle, [petal, inner], outline, line = 2.5) {
  // The inner petal comes last and lies over the other two. These bend towards the middle, so
  // their tips flare outwards.
  for (const [turn, length, fill] of [
    [-0.32, 0.94, petal],
    [0.32, 0.94, petal],
    [0, 1, inner],
  ])
    leaf(ctx, x, y, size * length, angle + turn, fill, {
      wide: 0.36,
      bend: -turn * 0.5,
      outline,
      vein: null,
      line,
    });
}

/** A vine that rolls up, with leaves along it; answers its inner end. */
export function spiral(ctx, x, y, radius, start, turns, options) {
  const { color, thick = 5, leaves = [], outline, every = 7 } = options;
  // The sign of `turns` sets the way it rolls. It must not be 0, as the points divide by `steps`.
  const direction = Math.sign(turns);
  const steps = Math.round(Math.abs(turns) * 36);
  const points = Array.from({ length: steps + 1 }, (_, step) => {
    const t = step / steps;
    const far = radius * (1 - 0.78 * t);
    const angle = start + t * turns * Math.PI * 2;
    return [x + Math.cos(angle) * far, y + Math.sin(angle) * far];
  });
  ctx.lineCap = "round";
  if (outline) {
    ctx.strokeStyle = outline;
    ctx.lineWidth = thick + 4;
    ctx.stroke(smoothPath(points));
  }
  ctx.strokeStyle = color;
  ctx.lineWidth = thick;
  ctx.stroke(smoothPath(points));
  // Stops before the last steps, which keeps the inner end free and leaves a next point for the
  // direction.
  for (let step = every; step < steps - 4; step += every) {
    const [leafX, leafY] = points[step];
    const along = Math.atan2(points[step + 1][1] - leafY, points[step + 1][0] - leafX);
    // Leaves change sides one by one; `direction` below keeps this right for vines that roll the
    // other way.
    const outside = (step / every) % 2 ? 1 : -1;
    leaf(
      ctx,
      leafX,
      leafY,
      radius * 0.34 * (1 - (0.5 * step) / steps),
      along - outside * direction * 0.9,
      leaves[((step / every) % leaves.length) | 0],
      { outline, bend: 0.25 * outside },
    );
  }
  return points.at(-1);
}

/** A pointed arch with lobes, standing on its base. */
export function lobedArch(x, base, half, tall) {
  const path = new Path2D();
  path.moveTo(x - half, base);
  path.lineTo(x - half, base - tall * 0.6);
  // Corners from the left side to the tip, as parts of `half` and of `tall` above the base. The
  // right side mirrors them without repeating the tip, which stands at 1.04 of `tall`.
  const lobes = [
    [-0.86, 0.76],
    [-0.52, 0.87],
    [-0.2, 0.93],
    [0, 1.04],
  ];
  let from = [-1, 0.6];
  for (const to of [
    ...lobes,
    ...lobes
      .slice(0, -1)
      .reverse()
      .map(([u, v]) => [-u, v]),
    [1, 0.6],
  ]) {
    // Lifts the control point above the middle of two corners, so each lobe bulges outwards.
    const out = [(from[0] + to[0]) / 2, (from[1] + to[1]) / 2 + 0.07];
    path.quadraticCurveTo(
      x + out[0] * half * 1.06,
      base - out[1] * tall,
      x + to[0] * half,
      base - to[1] * tall,
    );
    from = to;
  }
  path.lineTo(x + half, base);
  path.closePath();
  return path;
}

/**
 * What hands and years do to a pattern: lines waver, dye comes out uneven, threads show. `knot` is the
 * size of a thread crossing in pixels.
 */
export function worn(
  { ctx, noise, fractal },
  { wobble = 2.2, knot = 4, relief = 0.07, fade = 0.14, dust = "#cbb48c" } = {},
) {
  // Lines are shifted by reading from a neighbouring place, so this needs a copy that `shade` does
  // not overwrite.
  const source = ctx.getImageData(0, 0, width, height).data;
  const pale = rgb(dust);
  shade(ctx, (x, y) => {
    const fromX = clamp(Math.round(x + noise(x / 46, y / 46) * wobble), 0, width - 1);
    // The 40 reads another part of the noise; otherwise both directions would waver alike.
    const fromY = clamp(Math.round(y + noise(x / 46 + 40, y / 46) * wobble), 0, height - 1);
    const at = (fromY * width + fromX) * 4;
    // A chessboard of knots: with `relief` 0.07 they are 1.035 or 0.965 times as bright.
    const thread = 1 + relief * (((x / knot) | 0) % 2 === ((y / knot) | 0) % 2 ? 1 : -1) * 0.5;
    const dye = 1 + fractal(x / 900, y / 26, 3) * 0.16 + fractal(x / 130, y / 130, 3) * 0.1;
    const color = [source[at], source[at + 1], source[at + 2]].map((part) =>
      clamp(part * thread * dye, 0, 255),
    );
    return mixColors(color, pale, clamp(fade * (0.5 + fractal(x / 220, y / 160, 4) * 1.6)));
  });
}

/** Glaze: the seams between tiles, soft light, and colours that pool a little. */
export function glazed({ ctx, fractal }, tile, seam = "#8b8371") {
  shade(ctx, (x, y) => {
    const light = fractal(x / 260, y / 200, 3) * 26;
    // Pale gloss on one side of 0, dark pools on the other; at 0 nothing is covered, so they join
    // without a seam.
    return light > 0 ? [255, 255, 250, light / 160] : [30, 40, 60, -light / 200];
  });
  ctx.strokeStyle = css(rgb(seam), 0.85);
  ctx.lineWidth = 3;
  for (let x = tile; x < width; x += tile) ctx.strokeRect(x, -5, 0.1, height + 10);
  // Shares the rest between the top and bottom rows: tiles of 160 leave 80, so the first seam is
  // at 40 and the last at 680. Without a rest it starts one tile down.
  for (let y = (height % tile) / 2 || tile; y < height; y += tile) ctx.strokeRect(-5, y, width + 10, 0.1);
}
