import { clamp, css, mixColors, rgb, shade, taperedPath } from "../canvas.js";
import { paintInOil } from "../oil.js";

/** The head of a sunflower with its seeds, seen a little from the side. */
function sunflower({ ctx, random }, x, y, size, tilt, squash) {
  ctx.save();
  ctx.translate(x, y);
  ctx.rotate(tilt);
  ctx.scale(1, squash);
  for (let ring = 0; ring < 3; ring++)
    for (let petal = 0; petal < 30; petal++) {
      const angle = (petal / 30) * Math.PI * 2 + ring * 0.07 + random.spread() * 0.1;
      const length = size * random.range(0.84, 1.12) * (1 - ring * 0.11);
      const bend = angle + random.spread() * 0.25;
      const tone = mixColors(
        rgb("#b5701a"),
        rgb(ring === 2 ? "#ffe27a" : "#f6b92c"),
        clamp(0.5 - Math.sin(angle) * 0.4 + random.spread() * 0.2),
      );
      ctx.fillStyle = css(tone);
      const root = [Math.cos(angle) * size * 0.45, Math.sin(angle) * size * 0.45];
      const middle = [Math.cos(angle) * length * 0.76, Math.sin(angle) * length * 0.76];
      ctx.fill(
        taperedPath(
          [root, middle, [Math.cos(bend) * length, Math.sin(bend) * length]],
          (t) => size * 0.17 * Math.sin(Math.PI * (0.22 + t * 0.76)),
        ),
      );
    }
  for (let seed = 0; seed < 900; seed++) {
    const far = Math.sqrt(seed / 900) * size * 0.56;
    const angle = seed * 2.39996;
    const edge = far / (size * 0.56);
    ctx.fillStyle = css(
      mixColors(
        rgb(edge < 0.45 ? "#7c7a2e" : "#2c1a10"),
        rgb("#a8602a"),
        clamp(random.next() * 0.7 - edge * 0.1),
      ),
    );
    ctx.beginPath();
    ctx.arc(Math.cos(angle) * far, Math.sin(angle) * far, size * 0.024, 0, 7);
    ctx.fill();
  }
  ctx.restore();
}

export function paint(scene) {
  const { ctx, random, fractal } = scene;
  const blues = [rgb("#1f4a78"), rgb("#5fa0bd")];
  shade(ctx, (x, y) =>
    mixColors(blues[0], blues[1], clamp(0.45 + fractal(x / 150, y / 120, 4) * 1.3 + (360 - y) / 1700)),
  );
  for (const [from, to] of [
    [
      [980, 420],
      [1560, 690],
    ],
    [
      [640, 430],
      [120, 700],
    ],
  ]) {
    ctx.fillStyle = "#5c7a35";
    ctx.fill(taperedPath([from, [(from[0] + to[0]) / 2, (from[1] + to[1]) / 2 + 40], to], (t) => 34 - 8 * t));
  }
  for (let leaf = 0; leaf < 9; leaf++) {
    const [x, y] = random.pick([
      [1080, 520],
      [560, 540],
      [820, 330],
    ]);
    const angle = random.next() * 7;
    ctx.fillStyle = random.pick(["#4f7232", "#86a04a", "#39592f"]);
    ctx.fill(
      taperedPath(
        [
          [x, y],
          [x + Math.cos(angle) * 90, y + Math.sin(angle) * 70],
          [x + Math.cos(angle + 0.3) * 190, y + Math.sin(angle + 0.3) * 130],
        ],
        (t) => 66 * Math.sin(Math.PI * t),
      ),
    );
  }
  sunflower(scene, 560, 350, 265, -0.2, 0.84);
  sunflower(scene, 1060, 370, 275, 0.3, 0.9);
  return paintInOil(ctx, random, {
    layers: [34, 18, 10, 6],
    jitter: 15,
    finest: 14,
    flow: (x, y) => Math.sin(x / 160) * 0.8 + Math.cos(y / 110),
  });
}
