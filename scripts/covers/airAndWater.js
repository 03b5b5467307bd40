/*
 * Paints sky, weather and water straight onto a scene's context. Most functions give `shade` a
 * function that answers a colour, a colour with its cover, or null for a pixel; `glow` and
 * `waterfall` use ordinary canvas fills and strokes. Each call lays its paint over what is already
 * there, so the order of calls decides what stands in front. `water` reads the picture above its
 * top edge, so whatever it should mirror has to be painted first.
 */
import { clamp, css, gradient, height, mixColors, ramp, rgb, shade, width } from "./canvas.js";

export function sky({ ctx }, stops, bottom = height) {
  const color = gradient(stops);
  shade(ctx, (_x, y) => color(y / bottom), 0, bottom);
}

/** Clouds lit from (lightX, lightY); `cover` from -0.5 (full) to 0.5 (hardly any). */
export function clouds({ ctx, fractal }, options) {
  const {
    top = 0,
    bottom,
    scale = 260,
    stretch = 2.2,
    cover = 0,
    light,
    dark,
    lightX = -30,
    lightY = -26,
  } = options;
  const { soft = 0.32, seed = 0, opacity = 0.95, warp = 0.5 } = options;
  const lit = rgb(light);
  const shadow = rgb(dark);
  // The inner noise pushes the lookup sideways, which frays the clouds. With the defaults a unit
  // of noise is 572 pixels wide but 260 tall, so they lie flat.
  const density = (x, y) => {
    const u = x / (scale * stretch) + seed;
    const v = y / scale + seed * 1.7;
    return fractal(u + warp * fractal(u + 5, v, 2), v, 5);
  };
  shade(
    ctx,
    (x, y) => {
      const here = density(x, y);
      const edge = ramp(0, 0.22, (y - top) / (bottom - top)) * ramp(0, 0.25, (bottom - y) / (bottom - top));
      const amount = ramp(cover, cover + soft, here) * edge * opacity;
      if (amount < 0.01) return null;
      // Thinner cloud towards the light means that this spot faces it: 0.3 here and 0.1 there give
      // 0.5 + 0.2 * 2.4 = 0.98, nearly the lit colour.
      const facing = here - density(x + lightX, y + lightY);
      return [...mixColors(shadow, lit, clamp(0.5 + facing * 2.4)), amount];
    },
    top,
    bottom,
  );
}

/** The light around a sun or moon. */
export function glow({ ctx }, x, y, radius, hex, strength = 0.9) {
  const light = ctx.createRadialGradient(x, y, 0, x, y, radius);
  const color = rgb(hex);
  for (const [place, amount] of [
    [0, 1],
    [0.12, 0.72],
    [0.35, 0.33],
    [0.65, 0.1],
    [1, 0],
  ])
    light.addColorStop(place, css(color, amount * strength));
  ctx.fillStyle = light;
  // The last stop has no opacity, so the corners of this square stay invisible.
  ctx.fillRect(x - radius, y - radius, radius * 2, radius * 2);
}

/** Still or moving water that mirrors what stands above it. */
export function water({ ctx, noise, fractal }, top, bottom, options) {
  const {
    tint,
    strength = 0.35,
    ripple = 10,
    stretch = 1,
    sparkle,
    sparkleAt = width / 2,
    deep,
    squash = 1,
  } = options;
  // A copy taken before `shade` writes, with at least one row because a height of 0 would throw.
  const above = ctx.getImageData(0, 0, width, Math.max(1, Math.floor(top))).data;
  const color = rgb(tint);
  const depths = deep && rgb(deep);
  const shine = sparkle && rgb(sparkle);
  shade(
    ctx,
    (x, y) => {
      const depth = (y - top) / (bottom - top);
      const wave = fractal(x / (160 * (0.2 + depth) * stretch), (y - top) / (5 + 26 * depth), 3);
      // Counts rows back from the shore: without waves and with `squash` 1, `top + 10` reads `top
      // - 11`. A larger `squash` reads further up and so flattens the reflection. The clamp keeps
      // the row inside the copy.
      const mirrorY = clamp(top - 1 - (y - top) * squash - wave * ripple * (0.4 + depth) * 2, 0, top - 1) | 0;
      const mirrorX = clamp(x + wave * ripple * (0.6 + depth), 0, width - 1) | 0;
      const at = (mirrorY * width + mirrorX) * 4;
      let pixel = mixColors([above[at], above[at + 1], above[at + 2]], color, clamp(strength + wave * 0.25));
      if (depths) pixel = mixColors(pixel, depths, depth * 0.75);
      if (shine) {
        const path = Math.exp(-(((x - sparkleAt) / (60 + 240 * depth)) ** 2));
        const glint = ramp(0.12, 0.3, noise(x / (26 + 60 * depth), (y - top) / (2.4 + 7 * depth)));
        pixel = mixColors(pixel, shine, glint * path * 0.95);
      }
      return pixel;
    },
    top,
    bottom,
  );
}

/** A soft band of mist. */
export function mist({ ctx, fractal }, top, bottom, hex, strength = 0.7, seed = 0) {
  const color = rgb(hex);
  shade(
    ctx,
    (x, y) => {
      const t = (y - top) / (bottom - top);
      // The sine is 0 at both edges and 1 halfway, so the band has no visible border.
      const amount = Math.sin(t * Math.PI) ** 1.5 * (0.75 + fractal(x / 420 + seed, y / 70, 3));
      return [...color, clamp(amount * strength)];
    },
    top,
    bottom,
  );
}

/** A fall of water between rocks. */
export function waterfall({ ctx, random }, x, top, bottom, wide) {
  for (let strand = 0; strand < wide * 3; strand++) {
    const offset = random.spread() * wide;
    const tone = mixColors(rgb("#b9cbd0"), rgb("#ffffff"), random.next());
    ctx.strokeStyle = css(tone, 0.75);
    ctx.lineWidth = random.range(1, 3);
    ctx.beginPath();
    ctx.moveTo(x + offset * 0.7, top + random.range(0, 12));
    ctx.lineTo(x + offset * 1.2, bottom + random.range(-14, 8));
    ctx.stroke();
  }
}

/** Open sea with crests that grow towards the viewer. */
export function sea({ ctx, noise, fractal }, horizon, stops, { foam, rough = 1, glint, glintAt = 800 }) {
  const [far, middle, near] = stops.map(rgb);
  const white = rgb(foam);
  const shine = glint && rgb(glint);
  shade(
    ctx,
    (x, y) => {
      const depth = (y - horizon) / (height - horizon);
      // The 0.05 keeps the divisors below from reaching 0 at the horizon. There a unit of swell is
      // 31 by 2.3 pixels, at the bottom 651 by 48.3, which gives the sea its distance.
      const size = 0.05 + depth;
      const swell = fractal((x - 800) / (620 * size) + 3, (y - horizon) / (46 * size), 4);
      let color =
        depth < 0.4 ? mixColors(far, middle, depth / 0.4) : mixColors(middle, near, (depth - 0.4) / 0.6);
      color = mixColors(color, white, clamp(swell * 0.5 * rough));
      color = mixColors(color, near, clamp(-swell * 0.8));
      const crest = ramp(0.3, 0.42, swell) * ramp(0.08, 0.4, depth) * rough;
      color = mixColors(color, white, crest * 0.7);
      if (shine) {
        const path = Math.exp(-(((x - glintAt) / (60 + 300 * depth)) ** 2));
        // Hides the `glint` option inside this block; its colour is already held in `shine`.
        const glint = ramp(0.1, 0.32, noise(x / (30 + 70 * depth), (y - horizon) / (2.6 + 8 * depth)));
        color = mixColors(color, shine, path * glint * 0.9);
      }
      return color;
    },
    horizon,
    height,
  );
}
