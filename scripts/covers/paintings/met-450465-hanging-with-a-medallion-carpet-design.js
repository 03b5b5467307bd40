/*
 * Lays out a medallion carpet by drawing its upper-left quarter in a callback and relying on
 * `mirrored` for the rest. Within the quarter the order runs from border to field, vines, corner
 * piece and medallion, each covering part of what came before. Ornaments that sit on the axes are
 * added afterwards on the full canvas, so they are drawn whole. `worn` follows once both stages
 * are complete.
 */
import { height, width } from "../canvas.js";
import { blossom, leaf, mirrored, paintShape, spiral, worn } from "../ornament.js";

export function paint(scene) {
  const { ctx } = scene;
  const [red, navy, ivory, gold, green, sky] = [
    "#9e2b2a",
    "#1f3657",
    "#f0e2c0",
    "#d9a94e",
    "#5d7f57",
    "#86afb8",
  ];
  mirrored(scene, ({ ctx: quarter }) => {
    const [centerX, centerY] = [width / 2, height / 2];
    quarter.fillStyle = navy;
    quarter.fillRect(0, 0, centerX, centerY);
    // The row continues up to 40 pixels past the centre line, so a blossom that straddles the fold
    // still gets its near half.
    for (let x = 60; x < centerX + 40; x += 92) {
      blossom(quarter, x, 42, 27, [gold, ivory, red, sky], { petals: 8, outline: "#14233a" });
      leaf(quarter, x + 30, 42, 36, 0, green, { outline: "#14233a", bend: 0.4 });
    }
    for (let y = 134; y < centerY + 40; y += 92) {
      blossom(quarter, 42, y, 27, [sky, ivory, gold, red], { petals: 8, outline: "#14233a" });
      leaf(quarter, 42, y + 30, 36, Math.PI / 2, green, { outline: "#14233a", bend: 0.4 });
    }
    // The red field starts 8 pixels inside the gold one, which leaves a thin gold line between
    // border and field. Both run beyond the quarter, so no navy shows at the centre.
    quarter.fillStyle = gold;
    quarter.fillRect(80, 80, centerX, centerY);
    quarter.fillStyle = red;
    quarter.fillRect(88, 88, centerX, centerY);
    const vines = { color: gold, thick: 4, leaves: [green, sky, ivory], every: 7, outline: "#6d1b1c" };
    // Each row holds centre, radius, starting angle and turns; a negative number of turns winds
    // the other way. The blossom scales with its vine, so a radius of 86 gets a flower of about
    // 36.
    for (const [x, y, radius, start, turns] of [
      [300, 190, 86, 2, 1.4],
      [470, 290, 78, 0, -1.4],
      [180, 300, 66, 1, -1.3],
      [560, 150, 62, 3, 1.3],
      [700, 116, 46, 4, -1.2],
      [390, 120, 40, 1, 1.2],
    ]) {
      spiral(quarter, x, y, radius, start, turns, vines);
      blossom(quarter, x, y, radius * 0.42, [ivory, sky, gold, red], { petals: 8, outline: "#6d1b1c" });
    }
    // The corner piece starts exactly at the red field's corner, 88 by 88, and must move with it
    // if the border width changes.
    const corner = new Path2D();
    corner.moveTo(88, 88);
    corner.lineTo(300, 88);
    corner.bezierCurveTo(290, 130, 240, 120, 226, 150);
    corner.bezierCurveTo(210, 186, 160, 170, 146, 204);
    corner.bezierCurveTo(134, 232, 110, 226, 88, 250);
    paintShape(quarter, corner, sky, ivory, 5);
    blossom(quarter, 142, 134, 32, [navy, ivory, gold, red], { petals: 8, outline: navy });
    leaf(quarter, 178, 122, 70, -0.1, navy, { outline: ivory });
    leaf(quarter, 128, 170, 52, 1.6, navy, { outline: ivory });
    // Traces a quarter of a lobed medallion from its left tip to its top, then back through the
    // centre. Each control point lies farther out than the point it leads to, which makes the edge
    // bulge in scallops. With size 330 and height 236, the first lobe ends 264 left of the centre
    // and about 85 above it.
    const medallion = (size, tall) => {
      const path = new Path2D();
      path.moveTo(centerX - size, centerY);
      for (const [u, v] of [
        [-0.8, -0.36],
        [-0.53, -0.62],
        [-0.26, -0.83],
        [0, -1],
      ])
        path.quadraticCurveTo(
          centerX + (u - 0.15) * size,
          centerY + (v - 0.11) * tall,
          centerX + u * size,
          centerY + v * tall,
        );
      path.lineTo(centerX, centerY);
      path.closePath();
      return path;
    };
    // The larger shape goes first, so an ivory band stays visible around the navy one, 30 pixels
    // wide at the side tip and 24 at the top.
    paintShape(quarter, medallion(330, 236), ivory, gold, 6);
    paintShape(quarter, medallion(300, 212), navy, gold, 4);
    const inner = { color: gold, thick: 3.5, leaves: [sky, green, ivory], every: 6 };
    spiral(quarter, centerX - 150, centerY - 62, 60, 1, 1.4, inner);
    spiral(quarter, centerX - 60, centerY - 128, 44, 3, -1.3, inner);
    blossom(quarter, centerX - 150, centerY - 62, 26, [ivory, red, gold], {
      petals: 8,
      outline: "#14233a",
    });
    blossom(quarter, centerX - 60, centerY - 128, 20, [ivory, red, gold], {
      petals: 8,
      outline: "#14233a",
    });
    // Painted after the vines so that the red centre covers any tendrils reaching into it.
    paintShape(quarter, medallion(106, 84), red, ivory, 4);
  });
  blossom(ctx, width / 2, height / 2, 62, [ivory, sky, gold, navy, ivory], {
    petals: 12,
    outline: "#4d1515",
  });
  // The distance of 330 matches the half width of the outer medallion, so each leaf grows from its
  // tip. Turning the left one by half a circle points both outward, towards the blossoms at 446.
  for (const side of [-1, 1]) {
    leaf(ctx, width / 2 + side * 330, height / 2, 100, side > 0 ? 0 : Math.PI, ivory, {
      outline: gold,
      bend: 0,
      wide: 0.5,
    });
    blossom(ctx, width / 2 + side * 446, height / 2, 30, [gold, navy, ivory], { petals: 8, outline: navy });
  }
  worn(scene, { knot: 4 });
}
