export const width = 1600;
export const height = 720;

export const clamp = (value, low = 0, high = 1) => Math.min(high, Math.max(low, value));
export const mix = (a, b, t) => a + (b - a) * t;
/** 0 below `from`, 1 above `to`, smooth between. */
export const ramp = (from, to, value) => {
  const t = clamp((value - from) / (to - from));
  return t * t * (3 - 2 * t);
};

/** "#rrggbb" as three numbers. */
export const rgb = (hex) => [1, 3, 5].map((start) => Number.parseInt(hex.slice(start, start + 2), 16));
export const mixColors = (a, b, t) => a.map((part, index) => mix(part, b[index], t));
export const css = ([r, g, b], alpha = 1) => `rgb(${r | 0} ${g | 0} ${b | 0} / ${alpha})`;

/** The colour at a place from 0 to 1 in a list of `[place, "#rrggbb"]`. */
export function gradient(stops) {
  const parsed = stops.map(([place, hex]) => [place, rgb(hex)]);
  return (place) => {
    const next = parsed.findIndex(([stop]) => stop >= place);
    if (next === -1) return parsed.at(-1)[1];
    if (next === 0) return parsed[0][1];
    const [low, from] = parsed[next - 1];
    const [high, to] = parsed[next];
    return mixColors(from, to, (place - low) / (high - low));
  };
}

export function createCanvas(w = width, h = height) {
  const canvas = new OffscreenCanvas(w, h);
  return canvas.getContext("2d", { willReadFrequently: true });
}

/**
 * Colours every pixel of a band: `color(x, y)` answers `[r, g, b]` with an optional fourth part from
 * 0 to 1 for how much it covers, or nothing.
 */
export function shade(ctx, color, top = 0, bottom = height) {
  const from = Math.max(0, Math.floor(top));
  const to = Math.min(height, Math.ceil(bottom));
  if (to <= from) return;
  const image = ctx.getImageData(0, from, width, to - from);
  const { data } = image;
  for (let y = from; y < to; y++) {
    for (let x = 0; x < width; x++) {
      const pixel = color(x, y);
      if (!pixel) continue;
      const at = ((y - from) * width + x) * 4;
      const cover = pixel[3] ?? 1;
      for (let part = 0; part < 3; part++) data[at + part] = mix(data[at + part], pixel[part], cover);
      data[at + 3] = 255;
    }
  }
  ctx.putImageData(image, 0, from);
}

/** A smooth line through points, as a path. */
export function smoothPath(points, path = new Path2D()) {
  path.moveTo(...points[0]);
  for (let index = 1; index < points.length - 1; index++) {
    const [x, y] = points[index];
    const [nextX, nextY] = points[index + 1];
    path.quadraticCurveTo(x, y, (x + nextX) / 2, (y + nextY) / 2);
  }
  path.lineTo(...points.at(-1));
  return path;
}

/** A stroke whose width changes along the way, as a filled shape. `widths(t)` is for t from 0 to 1. */
export function taperedPath(points, widths) {
  const left = [];
  const right = [];
  for (const [index, [x, y]] of points.entries()) {
    const [beforeX, beforeY] = points[Math.max(0, index - 1)];
    const [afterX, afterY] = points[Math.min(points.length - 1, index + 1)];
    const length = Math.hypot(afterX - beforeX, afterY - beforeY) || 1;
    const half = widths(index / (points.length - 1)) / 2;
    const across = [(-(afterY - beforeY) / length) * half, ((afterX - beforeX) / length) * half];
    left.push([x + across[0], y + across[1]]);
    right.unshift([x - across[0], y - across[1]]);
  }
  const path = new Path2D();
  for (const [index, point] of [...left, ...right].entries()) path[index ? "lineTo" : "moveTo"](...point);
  path.closePath();
  return path;
}

/** Points along a curve with two control points. */
export function curve([x0, y0], [x1, y1], [x2, y2], [x3, y3], steps = 24) {
  return Array.from({ length: steps + 1 }, (_, index) => {
    const t = index / steps;
    const s = 1 - t;
    const at = (a, b, c, d) => s * s * s * a + 3 * s * s * t * b + 3 * s * t * t * c + t * t * t * d;
    return [at(x0, x1, x2, x3), at(y0, y1, y2, y3)];
  });
}
