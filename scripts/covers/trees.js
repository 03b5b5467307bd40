/*
 * Draws trees on a canvas in several manners: crowns of many small dabs, forking branches, rows of
 * distant trees and layered conifers. Rows are made of crowns, while the branches leave their
 * foliage to the caller, who hears of each end through `onTip`. Colours come as dark, middle and
 * light. Chance comes from the scene's one random source, so the number and order of draws are
 * part of the picture.
 */
import { clamp, css, mix, mixColors, rgb } from "./canvas.js";

/** A crown of leaves: dark masses first, light on top where the sun comes from. */
export function foliage({ ctx, random }, x, y, radiusX, radiusY, colors, options = {}) {
  const { count = 260, dab = 9, lightX = -0.5, lightY = -0.75, gaps = 0 } = options;
  const [dark, middle, light] = colors.map(rgb);
  // Nine lumps in a circle of radius 1 give the crown its uneven outline. The square root spreads
  // their centres evenly over the area instead of crowding them in the middle.
  const lumps = Array.from({ length: 9 }, () => {
    const angle = random.next() * Math.PI * 2;
    const far = Math.sqrt(random.next()) * 0.72;
    return [Math.cos(angle) * far, Math.sin(angle) * far, random.range(0.3, 0.5)];
  });
  for (let index = 0; index < count; index++) {
    const [lumpX, lumpY, size] = random.pick(lumps);
    const angle = random.next() * Math.PI * 2;
    const far = Math.sqrt(random.next());
    const u = lumpX + Math.cos(angle) * far * size;
    const v = lumpY + Math.sin(angle) * far * size;
    // Without gaps no number is drawn here, so the sequence stays as it is.
    if (gaps && random.next() < gaps) continue;
    const facing = Math.cos(angle) * far * lightX + Math.sin(angle) * far * lightY;
    // Dabs facing the light gain, low ones lose, and early ones lose up to 0.3, so that brightness
    // builds up on top. For a dab at the centre with no random share, the value rises from 0.12 at
    // first to about 0.42 at last.
    const place = clamp(0.42 + facing * 0.6 - v * 0.22 + random.spread() * 0.12 - (1 - index / count) * 0.3);
    // Two blends meet at 0.5: 0.25 is halfway from dark to middle, 0.75 halfway from middle to
    // light.
    const color = place < 0.5 ? mixColors(dark, middle, place * 2) : mixColors(middle, light, place * 2 - 1);
    ctx.fillStyle = css(color, 0.9);
    ctx.beginPath();
    ctx.ellipse(
      x + u * radiusX,
      y + v * radiusY,
      dab * random.range(0.6, 1.5),
      dab * random.range(0.4, 0.9),
      random.range(-0.8, 0.8),
      0,
      Math.PI * 2,
    );
    ctx.fill();
  }
}

/** Trunk and branches, thinner at every fork. `onTip` hears of the ends. */
export function branches({ ctx, random }, x, y, length, thickness, angle, color, options = {}, depth = 0) {
  const { forks = 6, spread = 0.5, upward = 0.06, shrink = 0.76, wobble = 0.12, onTip } = options;
  const points = [[x, y]];
  let direction = angle;
  // x and y themselves walk along the branch; afterwards they hold its end, where the tip or the
  // next forks begin.
  for (let step = 0; step < 5; step++) {
    direction += random.spread() * wobble;
    x += Math.cos(direction) * (length / 5);
    y += Math.sin(direction) * (length / 5);
    points.push([x, y]);
  }
  ctx.strokeStyle = color;
  ctx.lineCap = "round";
  for (let step = 1; step < points.length; step++) {
    // The last piece has 0.66 of the thickness, just what the forks start with, so the joints
    // match.
    ctx.lineWidth = mix(thickness, thickness * 0.66, step / 5);
    ctx.beginPath();
    ctx.moveTo(...points[step - 1]);
    ctx.lineTo(...points[step]);
    ctx.stroke();
  }
  // Depth or thinness ends a branch: with 4 forks a thick trunk has 16 to 81 tips, but one of 1.3
  // stops after two forks, at 0.57.
  if (depth >= forks || thickness < 0.7) {
    onTip?.(x, y);
    return;
  }
  const count = random.next() < 0.3 ? 3 : 2;
  for (let fork = 0; fork < count; fork++) {
    // Two forks go to -1 and 1, three to -1, 0 and 1.
    const side = count === 2 ? (fork ? 1 : -1) : fork - 1;
    const next = direction + side * spread * random.range(0.6, 1.2) + random.spread() * 0.15;
    // Bends the fork a share of the way to straight up; 0 leaves its direction alone.
    const lifted = next + (-Math.PI / 2 - next) * upward;
    const size = shrink * random.range(0.8, 1.1);
    branches({ ctx, random }, x, y, length * size, thickness * 0.66, lifted, color, options, depth + 1);
  }
}

/** A row of distant trees along a line. */
export function treeLine(scene, from, to, baseline, size, colors, options = {}) {
  const { random } = scene;
  const { gap = 0.7, vary = 0.5, tall = 1 } = options;
  // With the default gap the steps are 0.42 to 0.98 of the size. Both must be above 0, or the loop
  // never ends.
  for (let x = from; x < to; x += size * gap * random.range(0.6, 1.4)) {
    const radius = size * random.range(1 - vary, 1 + vary * 0.6);
    const y = typeof baseline === "function" ? baseline(x) : baseline;
    // The centre is lifted by less than the crown's half height, so its foot dips below the
    // baseline. The options come last and can replace count and dab.
    foliage(scene, x, y - radius * 0.62 * tall, radius * 0.72, radius * 0.78 * tall, colors, {
      count: Math.round(34 + radius),
      dab: Math.max(1.6, radius * 0.17),
      ...options,
    });
  }
}

export function conifer({ ctx, random }, x, y, size, colors) {
  const [dark, middle, light] = colors.map(rgb);
  ctx.fillStyle = css(dark);
  ctx.fillRect(x - size * 0.018, y - size * 0.16, size * 0.036, size * 0.17);
  const tiers = Math.round(9 + size / 26);
  // From the bottom up, so that higher boughs cover the roots of lower ones.
  for (let tier = 0; tier < tiers; tier++) {
    const t = tier / tiers;
    const half = size * 0.19 * (1 - t) ** 0.85 * random.range(0.75, 1.2) + size * 0.012;
    const level = y - size * (0.1 + 0.9 * t);
    // The right half is darker and the left lighter, as if lit from the left.
    for (const [side, color] of [
      [1, mixColors(dark, middle, random.range(0, 0.5))],
      [-1, mixColors(middle, light, random.range(0, 0.6))],
    ]) {
      ctx.fillStyle = css(color, 0.95);
      ctx.beginPath();
      ctx.moveTo(x, level - size * 0.11);
      ctx.quadraticCurveTo(
        x + side * half * 0.45,
        level - size * 0.01,
        x + side * half,
        level + size * 0.035,
      );
      ctx.quadraticCurveTo(x + side * half * 0.4, level + size * 0.02, x, level + size * 0.03);
      ctx.fill();
    }
  }
}
