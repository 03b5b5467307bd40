/*
 * Covers a crimson ground with large pinecone motifs in staggered columns. `cone` builds one motif
 * from back to front around its centre: two nested ogee frames, side leaves, a petal fan, a scaled
 * body and two blossoms. That order matters, because later shapes hide the bases of earlier ones.
 * `worn` runs once, after the last cone.
 */
import { height, width } from "../canvas.js";
import { blossom, leaf, paintShape, worn } from "../ornament.js";

export function paint(scene) {
  const { ctx } = scene;
  const [crimson, deep, gold, pale] = ["#9a1b2c", "#6d1020", "#d8a545", "#f2d58b"];
  ctx.fillStyle = crimson;
  ctx.fillRect(0, 0, width, height);
  const cone = (x, y) => {
    // Traces a pointed oval, `half` wide and `tall` high on either side of the centre. The last
    // curve ends where the first began, so the outline is closed.
    const lattice = (half, tall) => {
      const path = new Path2D();
      path.moveTo(x, y - tall);
      path.bezierCurveTo(x + half * 0.2, y - tall * 0.62, x + half, y - tall * 0.5, x + half, y);
      path.bezierCurveTo(x + half, y + tall * 0.5, x + half * 0.2, y + tall * 0.62, x, y + tall);
      path.bezierCurveTo(x - half * 0.2, y + tall * 0.62, x - half, y + tall * 0.5, x - half, y);
      path.bezierCurveTo(x - half, y - tall * 0.5, x - half * 0.2, y - tall * 0.62, x, y - tall);
      return path;
    };
    paintShape(ctx, lattice(193, 350), deep, gold, 13);
    paintShape(ctx, lattice(172, 318), crimson, pale, 3);
    for (const side of [-1, 1])
      for (const [from, length, angle] of [
        [130, 150, 0.62],
        [150, 120, 1.1],
        [120, 120, 0.16],
      ])
        leaf(ctx, x, y + from, length, -Math.PI / 2 + side * angle, gold, {
          outline: deep,
          bend: side * -0.3,
          wide: 0.26,
        });
    // Seven petals fan out 0.27 radians apart, the middle one 196 long and the outermost 145. Odd
    // negative numbers leave a remainder of -1, which still counts as true, so the colours
    // alternate on both sides.
    for (let petal = -3; petal <= 3; petal++)
      leaf(ctx, x, y + 96, 196 - Math.abs(petal) * 17, -Math.PI / 2 + petal * 0.27, petal % 2 ? gold : pale, {
        outline: deep,
        wide: 0.3,
        bend: -petal * 0.05,
        vein: null,
      });
    const body = new Path2D();
    body.moveTo(x, y - 104);
    body.bezierCurveTo(x + 84, y - 44, x + 76, y + 76, x, y + 104);
    body.bezierCurveTo(x - 76, y + 76, x - 84, y - 44, x, y - 104);
    paintShape(ctx, body, gold, deep, 5);
    // The clip keeps the scales inside the body, and the restore lifts it before the blossoms are
    // drawn.
    ctx.save();
    ctx.clip(body);
    // Scales rise from the bottom, so each row overlaps the one below. Odd rows shift by half a
    // step, 11.5 pixels.
    for (let row = 0; row < 12; row++)
      for (let column = -4; column <= 4; column++)
        leaf(
          ctx,
          x + (column + (row % 2) / 2) * 23,
          y + 112 - row * 19,
          29,
          -Math.PI / 2,
          row % 2 ? pale : gold,
          { outline: crimson, wide: 0.7, bend: 0, vein: null, line: 2 },
        );
    ctx.restore();
    blossom(ctx, x, y + 150, 27, [pale, gold, crimson], { petals: 6, outline: deep });
    blossom(ctx, x, y - 272, 20, [gold, pale], { petals: 6, outline: deep });
  };
  // Odd columns are centred at 0 and 720, even ones at 360, which puts neighbours half a repeat
  // apart.
  for (let column = 0; column <= 8; column++)
    for (const y of column % 2 ? [0, 720] : [360]) cone(column * 200, y);
  worn(scene, { knot: 3, relief: 0.09, wobble: 1.6, fade: 0.07 });
}
