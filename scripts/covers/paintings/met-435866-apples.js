import { clamp, css, mixColors, rgb, shade, taperedPath } from "../canvas.js";
import { ridgeLine } from "../land.js";
import { paintInOil } from "../oil.js";

/** A round fruit in the light of a window on the left. */
function apple({ ctx, random, fractal }, x, y, size, [shadow, body, light], blush) {
  const [dark, middle, bright, red] = [shadow, body, light, blush].map(rgb);
  ctx.fillStyle = css(rgb("#3c3540"), 0.4);
  ctx.beginPath();
  ctx.ellipse(x + size * 0.35, y + size * 0.86, size * 1.15, size * 0.26, 0, 0, 7);
  ctx.fill();
  ctx.fillStyle = "#2f2a38";
  ctx.beginPath();
  ctx.ellipse(x, y, size * 1.05, size * 0.97, 0, 0, 7);
  ctx.fill();
  for (let index = 0; index < 900; index++) {
    const angle = random.next() * Math.PI * 2;
    const far = Math.sqrt(random.next()) * 0.97;
    const u = Math.cos(angle) * far;
    const v = Math.sin(angle) * far;
    const facing = clamp(0.5 - u * 0.42 - v * 0.46 + (1 - far) * 0.12);
    let color =
      facing < 0.5 ? mixColors(dark, middle, facing * 2) : mixColors(middle, bright, (facing - 0.5) * 2);
    color = mixColors(
      color,
      red,
      clamp(fractal(u * 1.6 + x, v * 1.3 + y, 3) * 2.2 + 0.35) * (0.35 + facing * 0.5),
    );
    ctx.strokeStyle = css(color, 0.92);
    ctx.lineWidth = size * 0.12;
    ctx.lineCap = "round";
    ctx.beginPath();
    ctx.moveTo(x + u * size, y + v * size * 0.92);
    ctx.lineTo(x + u * size * 0.86 - v * size * 0.1, y + v * size * 0.8 + u * size * 0.08);
    ctx.stroke();
  }
  ctx.fillStyle = css(rgb("#fffbe8"), 0.75);
  ctx.beginPath();
  ctx.ellipse(x - size * 0.38, y - size * 0.42, size * 0.16, size * 0.1, -0.7, 0, 7);
  ctx.fill();
  ctx.fillStyle = "#3b2c22";
  ctx.fill(
    taperedPath(
      [
        [x + size * 0.05, y - size * 0.74],
        [x + size * 0.12, y - size * 1.04],
      ],
      () => size * 0.07,
    ),
  );
}

export function paint(scene) {
  const { ctx, random, fractal } = scene;
  const wall = [rgb("#5d7183"), rgb("#a9b8b8")];
  shade(ctx, (x, y) =>
    mixColors(wall[0], wall[1], clamp(0.5 + fractal(x / 240, y / 170, 4) * 0.9 - (x - 500) / 3200)),
  );
  const cloth = [rgb("#9aa2ae"), rgb("#f7f1e3")];
  const edge = ridgeLine(scene, { base: 400, rise: 18, scale: 420, seed: 3 });
  shade(
    ctx,
    (x, y) =>
      y < edge[x]
        ? null
        : mixColors(
            cloth[0],
            cloth[1],
            clamp(0.72 + fractal(x / 210 + y / 380, y / 120, 4) * 1.1 - (x - 600) / 4200),
          ),
    380,
  );
  const yellow = ["#8a6a22", "#dca93a", "#fbe08a"];
  const green = ["#47602a", "#98a83c", "#e3dd7a"];
  const red = ["#6d1f20", "#c2402c", "#f2995a"];
  const fruits = [
    [560, 400, 84, red, "#b32a22"],
    [735, 386, 80, yellow, "#d2562c"],
    [905, 402, 86, green, "#c99a34"],
    [1080, 394, 78, red, "#a3211f"],
    [470, 500, 92, yellow, "#cc4526"],
    [650, 520, 98, green, "#cf7a30"],
    [845, 524, 96, red, "#c63a26"],
    [1030, 512, 92, yellow, "#d8612f"],
    [1200, 492, 84, green, "#bd8a33"],
    [1330, 560, 88, red, "#b52d22"],
    [300, 566, 84, green, "#d0742e"],
  ];
  for (const [x, y, size, tones, blush] of fruits) apple(scene, x, y, size, tones, blush);
  return paintInOil(ctx, random, {
    layers: [40, 21, 12, 7],
    jitter: 14,
    curl: 0.5,
    finest: 18,
    flow: (_x, y) => (y < 390 ? -0.9 : -0.5),
  });
}
