/*
 * Repaints a finished picture as brush strokes, one layer for each brush size. A layer blurs the
 * source to suit its brush, compares it with the painting so far and sets strokes where the two
 * differ too much. A stroke walks along the shapes until its steps run out or the colour changes,
 * and `drawStroke` then lays it down as parallel bristles. The result is a new canvas; the source
 * is only read.
 */
import { clamp, createCanvas, css, height, width } from "./canvas.js";

const luminance = (data, at) => data[at] * 0.3 + data[at + 1] * 0.59 + data[at + 2] * 0.11;

/**
 * Paints a picture again with a brush: broad strokes first, then finer ones where something is still
 * missing. Strokes follow the shapes; `flow(x, y)` may give an angle of its own instead.
 */
export function paintInOil(source, random, options = {}) {
  const { layers = [30, 13, 6, 3.2], flow, jitter = 9, curl = 1, finest = 16 } = options;
  const out = createCanvas();
  // Sharp below the blurred copy, which fades out at the edges.
  out.drawImage(source.canvas, 0, 0);
  out.filter = "blur(14px)";
  out.drawImage(source.canvas, 0, 0);
  out.filter = "none";
  out.lineCap = "round";
  out.lineJoin = "round";

  for (const [depth, size] of layers.entries()) {
    const blurred = createCanvas();
    blurred.drawImage(source.canvas, 0, 0);
    blurred.filter = `blur(${size * 0.45}px)`;
    blurred.drawImage(source.canvas, 0, 0);
    const { data } = blurred.getImageData(0, 0, width, height);
    // Taken once for a layer, so strokes do not see others of the same size.
    const current = out.getImageData(0, 0, width, height).data;
    // Places outside the picture read the nearest border pixel.
    const at = (x, y) => (clamp(y | 0, 0, height - 1) * width + clamp(x | 0, 0, width - 1)) * 4;
    const reach = Math.max(2, size * 0.6);

    const direction = (x, y) => {
      const across = luminance(data, at(x + reach, y)) - luminance(data, at(x - reach, y));
      const down = luminance(data, at(x, y + reach)) - luminance(data, at(x, y - reach));
      const own = flow?.(x, y, depth);
      // `flow` decides only where the picture is nearly even; stronger edges keep their own
      // direction.
      if (own !== undefined && Math.hypot(across, down) < 26) return own;
      // At right angles to the change in brightness: if it grows only to the right, the stroke
      // runs straight up or down, along the edge.
      return Math.atan2(across, -down);
    };

    const spacing = size * 0.52;
    const starts = [];
    for (let y = 0; y < height; y += spacing)
      for (let x = 0; x < width; x += spacing)
        starts.push([x + random.range(-0.5, 0.5) * spacing, y + random.range(-0.5, 0.5) * spacing]);
    // Shuffles the starts, so that strokes do not overlap row by row like tiles.
    for (let last = starts.length - 1; last > 0; last--) {
      const other = Math.floor(random.next() * (last + 1));
      [starts[last], starts[other]] = [starts[other], starts[last]];
    }

    // -1 lets the first layer cover everything, as even no difference is more than -3. Later
    // layers need a sum over the three channels above 27, and the last one above three times
    // `finest`.
    const tolerance = depth === 0 ? -1 : depth === layers.length - 1 ? finest : 9;
    for (const [startX, startY] of starts) {
      const start = at(startX, startY);
      const missing =
        Math.abs(data[start] - current[start]) +
        Math.abs(data[start + 1] - current[start + 1]) +
        Math.abs(data[start + 2] - current[start + 2]);
      if (missing <= tolerance * 3) continue;

      const color = [data[start], data[start + 1], data[start + 2]];
      const points = [[startX, startY]];
      let x = startX;
      let y = startY;
      let angle = direction(x, y);
      const steps = Math.round(random.range(2, 6));
      for (let step = 0; step < steps; step++) {
        const wanted = direction(x, y);
        // A line has two directions: take the one that goes on.
        let turn = (wanted - angle) % Math.PI;
        // From 0 towards 0.9 of a half turn becomes a turn of -0.1, so the stroke does not double
        // back.
        if (turn > Math.PI / 2) turn -= Math.PI;
        if (turn < -Math.PI / 2) turn += Math.PI;
        angle += turn * 0.5 * curl;
        x += Math.cos(angle) * size * 0.8;
        y += Math.sin(angle) * size * 0.8;
        const here = at(x, y);
        const strays =
          Math.abs(data[here] - color[0]) +
          Math.abs(data[here + 1] - color[1]) +
          Math.abs(data[here + 2] - color[2]);
        if (strays > 60) break;
        points.push([x, y]);
      }
      // A stroke that strays at its first step has only its start. `x` and `y` already hold that
      // step, so it still gets one short line; a lone `moveTo` would paint nothing.
      if (points.length < 2) points.push([x + 0.1, y]);
      drawStroke(out, points, size, color, random, jitter);
    }
  }
  return out;
}

/** One stroke of the brush: each bundle of bristles carries a little less or more paint. */
function drawStroke(ctx, points, size, color, random, jitter) {
  const tone = random.spread() * jitter;
  const tint = [random.spread(), random.spread(), random.spread()].map((part) => part * jitter * 0.55);
  const bristles = size > 20 ? 5 : size > 8 ? 3 : size > 5 ? 2 : 1;
  const [fromX, fromY] = points[0];
  const [toX, toY] = points.at(-1);
  const length = Math.hypot(toX - fromX, toY - fromY) || 1;
  // Taken from the two ends, not from each point, so the bristles stay parallel in a bend.
  const across = [-(toY - fromY) / length, (toX - fromX) / length];
  // Wider than their spacing so that they overlap: size 30 gives 5 bristles, 6 pixels apart and
  // 8.1 wide.
  ctx.lineWidth = (size / bristles) * 1.35;
  for (let bristle = 0; bristle < bristles; bristle++) {
    const offset = ((bristle + 0.5) / bristles - 0.5) * size;
    const light = tone + (bristles > 1 ? random.spread() * jitter * 0.6 : 0);
    ctx.strokeStyle = css(
      color.map((part, index) => clamp(part + light + tint[index], 0, 255)),
      0.86,
    );
    ctx.beginPath();
    for (const [index, [x, y]] of points.entries())
      ctx[index ? "lineTo" : "moveTo"](x + across[0] * offset, y + across[1] * offset);
    ctx.stroke();
  }
}

/** For pictures with much small detail. */
export const fineBrushes = { layers: [26, 12, 6, 3.2], jitter: 6 };
