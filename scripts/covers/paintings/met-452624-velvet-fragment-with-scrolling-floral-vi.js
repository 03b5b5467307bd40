/*
 * Fills a pale ground with scrolling vines, three rows of them, each curling around a large
 * blossom with leaves and two smaller flowers beside it. Direction, position and colours all come
 * from the row and column numbers, so the pattern is fixed. Later cells paint over their
 * neighbours' edges.
 */
import { height, width } from "../canvas.js";
import { blossom, carnation, leaf, spiral, tulip, worn } from "../ornament.js";

export function paint(scene) {
  const { ctx } = scene;
  ctx.fillStyle = "#e5cf9c";
  ctx.fillRect(0, 0, width, height);
  const [vine, blue, rose, green, dark] = ["#7b4a2c", "#3b6287", "#b8443a", "#5f7d55", "#4d2f20"];
  const options = { color: vine, thick: 6, leaves: [green, "#86986a", blue], every: 5 };
  for (let column = -1; column < 6; column++)
    for (let row = 0; row < 3; row++) {
      // Neighbouring scrolls wind in opposite directions. Column -1 can give a remainder of -1,
      // which still counts as true.
      const turns = (column + row) % 2 ? 1.3 : -1.3;
      // Odd rows shift right by 150, half a repeat. Column -1 then lands at x = 0 and fills the
      // left edge.
      const [x, y] = [column * 300 + 150 + (row % 2) * 150, row * 250 + 108];
      spiral(ctx, x, y, 138, row % 2 ? 0 : Math.PI, turns, options);
      const tones =
        (column + row * 2) % 3 === 0
          ? [rose, "#f0d7b0", "#dd7a5c", blue]
          : (column + row) % 2
            ? [blue, "#eadfbe", "#7fa0ae", rose]
            : ["#c98a3a", "#f4e4bb", rose, green];
      blossom(ctx, x, y, 62, tones, { petals: 9, outline: dark });
      for (const angle of [0.8, 2.4, 4, 5.5])
        leaf(ctx, x + Math.cos(angle) * 58, y + Math.sin(angle) * 58, 42, angle + 0.4, green, {
          outline: dark,
        });
      tulip(ctx, x + 150, y + 108, 52, -Math.PI / 2 + 0.5, [rose, "#efc39a"], dark);
      carnation(ctx, x + 150, y - 110, 32, Math.PI / 2, [blue, "#e8dcb8", green], dark);
    }
  worn(scene, { knot: 3, relief: 0.08, fade: 0.12 });
}
