/*
 * Builds landscape from ridge lines, which are arrays with one y for each pixel column.
 * `ridgeLine` makes such a line from noise and a shape such as `peak`, `mound` or several put
 * `together`; `mountains` fills the picture below it, and `ground` can take it as its upper edge.
 * Smaller values are higher up, as y grows downwards.
 */
import { clamp, createCanvas, gradient, height, mixColors, ramp, rgb, shade, width } from "./canvas.js";

/** The height of a ridge at x: `shape` gives its great form, noise the rest. */
export function ridgeLine(
  { fractal },
  { base, rise = 60, scale = 300, seed = 0, shape = () => 0, rough = 5 },
) {
  // One entry more than there are columns, so that lookups clamped to `width` still find a value.
  return Array.from(
    { length: width + 1 },
    (_, x) => base - shape(x) - rise * (fractal(x / scale + seed, seed * 3.3, rough) + 0.25),
  );
}

/** Mountains or hills below a ridge line, with faces in light and shade that melt into haze below. */
export function mountains({ ctx, fractal }, line, options) {
  const {
    light,
    dark,
    haze,
    hazeFrom = 60,
    hazeTo = 260,
    grain = 90,
    seed = 0,
    snow,
    snowLine = 0,
  } = options;
  const { steep = 1.4, contrast = 2.6, bottom = height } = options;
  const lit = rgb(light);
  const shadow = rgb(dark);
  const mist = haze && rgb(haze);
  const white = snow && rgb(snow);
  const face = (x, y) => {
    const bend = fractal(x / (grain * 2.2) + seed, y / (grain * 2.2), 3) * grain;
    return Math.abs(fractal((x + bend) / grain + seed, y / (grain * steep) + seed, 4));
  };
  const top = Math.min(...line);
  shade(
    ctx,
    (x, y) => {
      const depth = y - line[x];
      if (depth < -1) return null;
      // Compares the relief with a spot up and to the left, which lights the faces from there.
      const slope = (face(x, y) - face(x - 5, y - 3)) * 5;
      const fall = (line[clamp(x + 14, 0, width)] - line[clamp(x - 14, 0, width)]) / 70;
      const facing = clamp(0.5 + slope * contrast * 0.5 - fall * 0.55 * Math.exp(-depth / 130));
      let color = mixColors(shadow, lit, facing);
      if (white) {
        const patches = fractal(x / 34 + seed, y / 60, 3) * 70;
        // The ramp runs backwards: full snow 30 pixels above the snow line, none 30 below, with
        // noise shifting the border.
        const amount = ramp(30, -30, y - snowLine + patches) * ramp(0.15, 0.55, facing + 0.18);
        color = mixColors(color, mixColors(mixColors(shadow, white, 0.45), white, facing), amount);
      }
      if (mist) color = mixColors(color, mist, ramp(hazeFrom, hazeTo, depth));
      // Gives the ridge a soft edge: 0.4 pixels above the line still covers 0.6.
      return [...color, clamp(depth + 1)];
    },
    top - 2,
    bottom,
  );
}

/** Flat ground seen from a little above: patches stretch towards the horizon. */
export function ground({ ctx, fractal }, horizon, stops, options = {}) {
  const { seed = 0, patch = 0.35, scale = 1, bottom = height, detail = 0.12, line } = options;
  const color = gradient(stops);
  shade(
    ctx,
    (x, y) => {
      const edge = line ? line[x] : horizon;
      if (y < edge) return null;
      const depth = (y - horizon) / (bottom - horizon);
      const far = Math.max(0.025, depth);
      const u = ((x - width / 2) / (620 * far + 70)) * scale + seed;
      // Changes fastest near the horizon, where the patches are squeezed flat.
      const v = 1.5 / (far + 0.06) + seed;
      const patches = fractal(u, v, 4) * patch;
      const grass = fractal(x / 9 + seed, y / 5, 2) * detail * (0.3 + depth);
      return color(clamp(depth + patches + grass));
    },
    line ? Math.min(...line) : horizon,
    bottom,
  );
}

/** Draws only inside a shape. */
export function within(scene, path, draw) {
  // A copy of the whole picture, so `draw` can also read what is already there; the clip lets only
  // the shape come back.
  const inner = createCanvas();
  inner.drawImage(scene.ctx.canvas, 0, 0);
  draw({ ...scene, ctx: inner });
  scene.ctx.save();
  scene.ctx.clip(path);
  scene.ctx.drawImage(inner.canvas, 0, 0);
  scene.ctx.restore();
}

export const peak =
  (at, tall, wide, power = 1.15) =>
  (x) =>
    tall * Math.max(0, 1 - Math.abs((x - at) / wide) ** power);

/**
 * Heights add up where shapes overlap.
 */
export const together =
  (...shapes) =>
  (x) =>
    shapes.reduce((sum, shape) => sum + shape(x), 0);

export const mound =
  (at, tall, wide, power = 2) =>
  (x) =>
    tall * Math.max(0, 1 - Math.abs((x - at) / wide) ** power);
