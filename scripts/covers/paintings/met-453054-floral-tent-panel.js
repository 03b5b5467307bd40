/*
 * Paints five arched niches, each holding a flowering plant, between a red flower band above and
 * another below. Every plant hangs on sampled curves: the stem's points give the places where
 * twigs begin, and the twigs' points carry leaves and flowers. Stem and twigs come before the top
 * blossom and the base leaves, which cover their ends.
 */
import { curve, height, smoothPath, width } from "../canvas.js";
import { blossom, carnation, leaf, lobedArch, paintShape, tulip, worn } from "../ornament.js";

export function paint(scene) {
  const { ctx } = scene;
  const [red, gold, dark, green, pink] = ["#9c2226", "#dcae57", "#3a1715", "#4f6b39", "#e78f7c"];
  ctx.fillStyle = "#e2c58a";
  ctx.fillRect(0, 0, width, height);
  for (let niche = 0; niche < 5; niche++) {
    const x = 160 + niche * 320;
    ctx.fillStyle = green;
    ctx.fillRect(x - 152, 66, 304, 588);
    paintShape(ctx, lobedArch(x, 648, 138, 540), red, gold, 7);
    for (const side of [-1, 1]) {
      blossom(ctx, x + side * 116, 112, 22, [gold, pink, red], { petals: 6, outline: dark });
      leaf(ctx, x + side * 96, 104, 52, side > 0 ? 3.4 : -0.26, gold, { outline: dark });
    }
    // Sampled from the ground up, so a higher index means a higher point. The branch table below
    // indexes into these samples, and changing the 30 would move each branch.
    const stem = curve([x, 640], [x - 14, 500], [x + 14, 380], [x, 280], 30);
    ctx.strokeStyle = gold;
    ctx.lineWidth = 7;
    ctx.stroke(smoothPath(stem));
    // Each row gives the stem sample, sideways reach, rise and flower kind. The first pair of
    // twigs ends 92 pixels out and 70 above sample 4.
    for (const [at, reach, lift, kind] of [
      [4, 92, 70, 0],
      [11, 104, 84, 1],
      [18, 88, 76, 0],
      [24, 62, 62, 2],
    ])
      for (const side of [-1, 1]) {
        const [fromX, fromY] = stem[at];
        // The first control point is level with the start and the third point lies directly under
        // the end, so a twig leaves sideways and finishes upright.
        const twig = curve(
          [fromX, fromY],
          [fromX + side * reach * 0.5, fromY],
          [fromX + side * reach, fromY - lift * 0.3],
          [fromX + side * reach, fromY - lift],
          14,
        );
        ctx.strokeStyle = gold;
        ctx.lineWidth = 4.5;
        ctx.stroke(smoothPath(twig));
        // Sample 5 is partway along the twig and sample 14 its tip. The tip index depends on the
        // 14 passed to `curve`, so change them together.
        leaf(ctx, ...twig[5], 50, side > 0 ? 0.5 : 2.64, "#7d9350", { outline: dark, bend: side * 0.3 });
        if (kind === 0)
          carnation(ctx, ...twig[14], 36, -Math.PI / 2 + side * 0.3, [pink, "#f6d9b8", "#7d9350"], dark);
        if (kind === 1) blossom(ctx, ...twig[14], 33, ["#f3d9a2", pink, gold, red], { outline: dark });
        if (kind === 2) tulip(ctx, ...twig[14], 44, -Math.PI / 2 + side * 0.4, [gold, "#f6dfa8"], dark);
      }
    blossom(ctx, x, 250, 62, ["#f6dfb0", pink, "#f3c98c", red, gold], { petals: 10, outline: dark });
    for (const side of [-1, 1])
      leaf(ctx, x, 644, 96, -Math.PI / 2 + side * 1.05, "#7d9350", {
        outline: dark,
        bend: -side * 0.3,
        wide: 0.26,
      });
  }
  // The bands cover 4 to 60 and 660 to 716, leaving 6 pixels of ground between them and the
  // niches, which span 66 to 654.
  for (const y of [4, 660]) {
    ctx.fillStyle = red;
    ctx.fillRect(0, y, width, 56);
    for (let x = 40; x < width; x += 80) {
      blossom(ctx, x, y + 28, 20, [gold, "#f3dcae", pink], { petals: 6, outline: dark });
      leaf(ctx, x + 24, y + 28, 34, 0, "#9aa762", { outline: dark, bend: (x / 80) % 2 ? 0.4 : -0.4 });
    }
  }
  worn(scene, { knot: 3 });
}
