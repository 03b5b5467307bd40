/*
 * Paints a red field of big fan-shaped carnations with a green strip of six small arches at each
 * end. The strips go first, so leaves from the outer columns may lie over them. Within a motif,
 * leaves come before the carnation, and the blossom and tulips sit on top of it.
 */
import { height, width } from "../canvas.js";
import { blossom, carnation, leaf, lobedArch, paintShape, tulip, worn } from "../ornament.js";

export function paint(scene) {
  const { ctx } = scene;
  const [red, silver, green, dark] = ["#a3202b", "#ead9b4", "#3f6a4f", "#5c1018"];
  ctx.fillStyle = red;
  ctx.fillRect(0, 0, width, height);
  for (const end of [0, 1]) {
    ctx.fillStyle = green;
    ctx.fillRect(end ? width - 132 : 0, 0, 132, height);
    for (let row = 0; row < 6; row++) {
      // The arch is built upright at the origin, then moved and turned a quarter circle, clockwise
      // on the left and the other way on the right. Both rows therefore point towards the middle.
      const arch = lobedArch(0, 0, 50, 112);
      ctx.save();
      ctx.translate(end ? width - 8 : 8, 60 + row * 120);
      ctx.rotate(end ? -Math.PI / 2 : Math.PI / 2);
      paintShape(ctx, arch, red, silver, 5);
      tulip(ctx, 0, -12, 66, -Math.PI / 2, [silver, "#d98a5c"], dark);
      ctx.restore();
    }
  }
  for (let column = 0; column < 5; column++)
    for (let row = -1; row < 3; row++) {
      const x = 266 + column * 267;
      // Even columns sit at 380 and odd ones at 215, half of the 330 repeat apart. Row -1 fills
      // the top edge.
      const y = row * 330 + (column % 2 ? 195 : 360) + 20;
      for (const side of [-1, 1])
        for (const [angle, length] of [
          [0.95, 150],
          [1.5, 116],
        ])
          leaf(ctx, x, y + 24, length, -Math.PI / 2 + side * angle, green, {
            outline: silver,
            bend: -side * 0.35,
            wide: 0.2,
            line: 3,
          });
      carnation(ctx, x, y, 146, -Math.PI / 2, [silver, red, green], dark, 4);
      blossom(ctx, x, y - 66, 27, [green, silver, red], { petals: 6, outline: dark });
      // Five tulips stand on an arc of radius 92, half a radian apart. The same angle sets place
      // and direction, so each points away from the carnation's base.
      for (const ray of [-2, -1, 0, 1, 2])
        tulip(
          ctx,
          x + Math.sin(ray * 0.5) * 92,
          y - Math.cos(ray * 0.5) * 92,
          30,
          -Math.PI / 2 + ray * 0.5,
          [red, green],
          dark,
          1.5,
        );
    }
  worn(scene, { knot: 4, relief: 0.1, fade: 0.12 });
}
