/*
 * Paints a dark bay under a storm sky, with a sunlit spit, one white sail and a small figure on
 * the near shore. The far land, the water, the spit and the shore are stacked in that order, and
 * the figure is built last from plain filled shapes. paintInOil then works over the canvas with a
 * constant flow.
 */
import { clouds, sky, water } from "../airAndWater.js";
import { taperedPath } from "../canvas.js";
import { ground, mound, ridgeLine, within } from "../land.js";
import { fineBrushes, paintInOil } from "../oil.js";
import { sailBoat } from "../people.js";

/**
 * Ignores its arguments, so paintInOil gets the same flow value wherever it asks.
 */
const level = () => 0.02;

export function paint(scene) {
  const { ctx, random } = scene;
  sky(
    scene,
    [
      [0, "#1f2630"],
      [0.6, "#37424d"],
      [1, "#74807f"],
    ],
    330,
  );
  clouds(scene, {
    bottom: 330,
    scale: 220,
    stretch: 2.4,
    cover: -0.2,
    light: "#59646c",
    dark: "#161b23",
    seed: 4,
  });
  const far = ridgeLine(scene, {
    base: 334,
    rise: 14,
    scale: 240,
    seed: 4,
    shape: (x) => mound(1250, 40, 600)(x) + mound(100, 24, 420)(x),
  });
  ground(
    scene,
    290,
    [
      [0, "#b9b04e"],
      [0.3, "#8f9a45"],
      [1, "#5e6c34"],
    ],
    { line: far, patch: 0.4 },
  );
  water(scene, 352, 620, { tint: "#1a222b", strength: 0.62, ripple: 4 });
  // The spit runs left from x 1640 to 799, sinking slightly as it waves. The power of 0.7 keeps it
  // broad for longer before it closes to a point: halfway the value is about 52, where a straight
  // taper would give 42.
  const spit = taperedPath(
    Array.from({ length: 30 }, (_, step) => [1640 - step * 29, 452 + Math.sin(step / 4) * 5 + step * 0.5]),
    (t) => 84 * (1 - t) ** 0.7,
  );
  // The ground has to be painted through inner, the scene that within passes for this shape; using
  // scene would lose the restriction to the spit. The last two stops share a colour, so the tone
  // is flat from 0.3 down.
  within(scene, spit, (inner) =>
    ground(
      inner,
      404,
      [
        [0, "#d9ca5e"],
        [0.14, "#a3a548"],
        [0.3, "#5f6a33"],
        [1, "#5f6a33"],
      ],
      { patch: 0.1 },
    ),
  );
  sailBoat(scene, 720, 440, 92, { sail: "#fdf8ea", hull: "#2c2622" });
  ground(
    scene,
    560,
    [
      [0, "#d9b765"],
      [0.35, "#b09a50"],
      [1, "#5b5a30"],
    ],
    {
      line: ridgeLine(scene, { base: 640, rise: 26, scale: 330, seed: 7, shape: mound(240, 70, 560) }),
      patch: 0.4,
    },
  );
  ctx.fillStyle = "#f3eee0";
  ctx.fill(
    taperedPath(
      [
        [330, 548],
        [326, 590],
      ],
      (t) => 14 + 10 * t,
    ),
  );
  ctx.fillStyle = "#3f4d63";
  ctx.fill(
    taperedPath(
      [
        [326, 586],
        [352, 594],
        [356, 612],
      ],
      () => 11,
    ),
  );
  ctx.fillStyle = "#c4493a";
  ctx.beginPath();
  // An end angle of 7 is more than a full turn, so the circle closes. With radius 8 it reaches y
  // 548, where the white shape begins.
  ctx.arc(331, 540, 8, 0, 7);
  ctx.fill();
  ctx.fillStyle = "#241d18";
  ctx.fill(
    taperedPath(
      [
        [398, 606],
        [424, 600],
        [436, 588],
      ],
      (t) => 14 - 6 * t,
    ),
  );
  return paintInOil(ctx, random, { ...fineBrushes, flow: level });
}
