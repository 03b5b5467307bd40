/*
 * Lays brush-and-ink pieces over a picture, from the ground they stand on to small figures.
 * `silk`, `washedRange` and `veil` work pixel by pixel through `shade`, the others with strokes
 * and filled shapes. `silk` covers the whole canvas opaquely, so it has to come before the rest.
 * Several pieces draw from the scene's shared `random`, so adding or reordering calls changes the
 * ones that follow.
 */
import { clamp, css, gradient, height, mixColors, ramp, rgb, shade, taperedPath, width } from "./canvas.js";

/* Brush and ink on silk or paper. */

/** Old silk: uneven, darker towards the edges, with a hint of threads. */
export function silk({ ctx, fractal }, light, dark) {
  const [pale, stained] = [rgb(light), rgb(dark)];
  shade(ctx, (x, y) => {
    // 0 in the middle, 1 at the left and right borders and 0.9 at the top and bottom. Taking the
    // larger part makes the dark border follow the rectangle instead of a circle.
    const edge = Math.max(Math.abs(x / width - 0.5), Math.abs(y / height - 0.5) * 0.9) * 2;
    const stains = fractal(x / 380, y / 300, 4) * 0.5 + fractal(x / 5, y / 60, 2) * 0.06;
    return mixColors(pale, stained, clamp(0.18 + stains + ramp(0.6, 1.15, edge) * 0.55));
  });
}

/** A range in washes: dark at its ridge and in its folds, gone in the mist below. */
export function washedRange({ ctx, fractal }, line, options) {
  const { ink = "#2b2c2e", strength = 0.8, fade = 170, fold = 34, seed = 0, rim = 0.35, tint } = options;
  const color = rgb(ink);
  const body = tint && rgb(tint);
  shade(
    ctx,
    (x, y) => {
      const depth = y - line[clamp(x, 0, width)];
      if (depth < 0) return null;
      const bend = fractal(x / 130 + seed, y / 130, 3) * 70;
      // Noise near 0 gives values near 1, so creases run along the lines where the noise changes
      // sign. At 0.3 only 0.1 is left, where the ramp below starts from nothing. The cells are 3.4
      // times as tall as wide, so folds run downhill.
      const folds = 1 - Math.abs(fractal((x + bend) / fold + seed, (y + bend * 0.5) / (fold * 3.4), 4)) * 3;
      // Two fades added: the wash falls to about 37% after `fade` pixels, while the dark rim is
      // down to 2% after 16.
      const wash = Math.exp(-depth / fade) * (0.3 + 0.55 * ramp(0.1, 1, folds)) + Math.exp(-depth / 4) * rim;
      const amount = clamp(wash * strength);
      const tinted = body ? mixColors(body, color, clamp(amount * 1.3)) : color;
      // With a tint the range also gets a body of its own, up to 0.5 more cover at the ridge,
      // which hides more of what stands behind it.
      return [...tinted, body ? clamp(amount + Math.exp(-depth / (fade * 1.2)) * 0.5) : amount];
    },
    Math.min(...line),
  );
}

/** A stroke that presses and lifts; `dry` leaves streaks of paper. */
export function inkStroke({ ctx, random }, points, widths, { ink = "#1d1e20", alpha = 0.85, dry = 0 } = {}) {
  ctx.fillStyle = css(rgb(ink), alpha * (1 - dry * 0.75));
  ctx.fill(taperedPath(points, widths));
  // A wet stroke ends here without drawing from `random`.
  if (!dry) return;
  ctx.lineCap = "round";
  for (let streak = 0; streak < 12; streak++) {
    const side = random.range(-0.5, 0.5);
    ctx.strokeStyle = css(rgb(ink), alpha * random.range(0.35, 1));
    for (let step = 1; step < points.length; step++) {
      // Skipped steps are the bare paper; the higher `dry`, the more of them.
      if (random.next() < dry * 0.55) continue;
      const wide = widths(step / points.length);
      ctx.lineWidth = Math.max(0.6, wide / 12);
      // Each step is a path of its own, because one path can have only one line width.
      ctx.beginPath();
      ctx.moveTo(points[step - 1][0] + side * wide, points[step - 1][1] + side * wide * 0.4);
      ctx.lineTo(points[step][0] + side * wide, points[step][1] + side * wide * 0.4);
      ctx.stroke();
    }
  }
}

/** Needles of a pine: flat clouds of small fans. */
export function needles({ ctx, random }, x, y, size, ink, alpha = 0.8) {
  for (let fan = 0; fan < size / 2.4; fan++) {
    const fanX = x + random.spread() * size;
    const fanY = y + random.spread() * size * 0.26;
    ctx.strokeStyle = css(rgb(ink), alpha * random.range(0.4, 1));
    ctx.lineWidth = size / 55;
    for (let needle = 0; needle < 9; needle++) {
      // From just above the right to just above the left: canvas y grows downwards, so negative
      // angles point up.
      const angle = -Math.PI * (0.08 + 0.84 * (needle / 8));
      ctx.beginPath();
      ctx.moveTo(fanX, fanY);
      ctx.lineTo(fanX + Math.cos(angle) * size * 0.17, fanY + Math.sin(angle) * size * 0.15);
      ctx.stroke();
    }
  }
}

/** Leaves put down as dots of the wet brush. */
export function dotted({ ctx, random }, x, y, size, ink, count = 60, alpha = 0.6) {
  for (let index = 0; index < count; index++) {
    ctx.fillStyle = css(rgb(ink), alpha * random.range(0.35, 1));
    ctx.beginPath();
    const [dotX, dotY] = [x + random.spread() * size, y + random.spread() * size * 0.7];
    // An end angle of 7 is more than a full turn, which closes the ellipse.
    ctx.ellipse(dotX, dotY, size * 0.075, size * 0.04, random.range(-0.5, 0.5), 0, 7);
    ctx.fill();
  }
}

export function punt({ ctx }, x, y, size, ink = "#2c2a28") {
  // The hull, with (x, y) at its middle. The sine starts at 0.12 and ends at 0.88 of a half turn,
  // so bow and stern stay blunt instead of running to a point.
  ctx.fillStyle = ink;
  ctx.fill(
    taperedPath(
      [
        [x - size, y - size * 0.16],
        [x, y],
        [x + size, y - size * 0.2],
      ],
      (t) => size * 0.17 * Math.sin(Math.PI * (0.12 + t * 0.76)),
    ),
  );
  ctx.fill(
    taperedPath(
      [
        [x + size * 0.36, y - size * 0.5],
        [x + size * 0.38, y - size * 0.05],
      ],
      (t) => size * (0.1 + 0.13 * t),
    ),
  );
  ctx.beginPath();
  ctx.ellipse(x + size * 0.36, y - size * 0.54, size * 0.2, size * 0.06, 0, 0, 7);
  ctx.fill();
  ctx.lineWidth = size * 0.025;
  ctx.strokeStyle = ink;
  ctx.beginPath();
  ctx.moveTo(x + size * 0.3, y - size * 0.8);
  ctx.lineTo(x + size * 0.72, y + size * 0.2);
  ctx.stroke();
}

/** An open hut with a thatched or tiled roof. */
export function pavilion({ ctx }, x, y, size, ink = "#2f2c2a", roof = ink) {
  ctx.strokeStyle = ink;
  ctx.lineWidth = size * 0.045;
  for (const side of [-0.38, -0.14, 0.14, 0.38]) {
    ctx.beginPath();
    ctx.moveTo(x + side * size, y);
    ctx.lineTo(x + side * size * 0.94, y - size * 0.5);
    ctx.stroke();
  }
  // The roof comes after the posts because it has to cover their tops: they reach 0.5 of `size`,
  // its eaves hang at 0.42.
  ctx.fillStyle = roof;
  ctx.beginPath();
  ctx.moveTo(x - size * 0.66, y - size * 0.42);
  ctx.quadraticCurveTo(x - size * 0.2, y - size * 0.56, x, y - size * 0.9);
  ctx.quadraticCurveTo(x + size * 0.2, y - size * 0.56, x + size * 0.66, y - size * 0.42);
  ctx.quadraticCurveTo(x, y - size * 0.54, x - size * 0.66, y - size * 0.42);
  ctx.fill();
}

/** A collector's seal: a red square with a few carved lines. */
export function seal({ ctx, random }, x, y, size) {
  ctx.fillStyle = "#a83a2a";
  ctx.fillRect(x, y, size, size);
  ctx.strokeStyle = "#e9d3b4";
  ctx.lineWidth = size * 0.075;
  for (let line = 1; line < 5; line++) {
    const place = (line / 5) * size;
    const [from, to] = [size * random.range(0.12, 0.3), size * random.range(0.6, 0.88)];
    ctx.beginPath();
    if (line % 2) {
      ctx.moveTo(x + from, y + place);
      ctx.lineTo(x + to, y + place);
    } else {
      ctx.moveTo(x + place, y + from);
      ctx.lineTo(x + place, y + to);
    }
    ctx.stroke();
  }
}

/** A tint that lies over everything between two heights. */
export function veil({ ctx }, top, bottom, stops) {
  const color = gradient(stops.map(([place, hex]) => [place, hex]));
  const strength = stops.map(([place, , amount]) => [place, amount]);
  shade(
    ctx,
    (_x, y) => {
      const place = (y - top) / (bottom - top);
      // At the very top the first stop is found at index 0; raising it to 1 leaves a stop before
      // it to blend from.
      const next = Math.max(
        1,
        strength.findIndex(([stop]) => stop >= place),
      );
      // A single stop stands in for its own successor, and `|| 1` below then avoids a division by
      // 0.
      const [[from, low], [to, high]] = [strength[next - 1], strength[next] ?? strength[next - 1]];
      return [...color(place), low + (high - low) * clamp((place - from) / (to - from || 1))];
    },
    top,
    bottom,
  );
}
