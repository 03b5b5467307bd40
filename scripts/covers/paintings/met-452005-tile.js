/*
 * Repeats one 400-pixel floral tile over a white ground, flipping every other tile so that
 * neighbours mirror each other. `paintTile` works from a tile's top-left corner and knows nothing
 * of the flip, which lives in the canvas transform. `worn` and then `glazed` treat the whole wall,
 * the latter receiving the same tile size.
 */
import { height, width } from "../canvas.js";
import { blossom, carnation, glazed, leaf, spiral, tulip, worn } from "../ornament.js";

const outline = "#1d2c4d";

export function paint(scene) {
  const { ctx } = scene;
  const [white, cobalt, turquoise, red, green] = ["#f4f1e6", "#24489b", "#3aa6b4", "#c2402f", "#3d8a5f"];
  ctx.fillStyle = white;
  ctx.fillRect(0, 0, width, height);
  const tile = 400;
  const paintTile = (x, y) => {
    const vine = { color: cobalt, thick: 4, leaves: [turquoise, green, cobalt], every: 8 };
    // The vines wind around the same two centres as the large blossoms, which are painted later
    // and hide their inner ends.
    spiral(ctx, x + 105, y + 120, 92, 2.2, 1.3, vine);
    spiral(ctx, x + 290, y + 285, 92, 5.3, 1.3, vine);
    leaf(ctx, x + 20, y + 382, 350, -0.9, cobalt, {
      outline,
      wide: 0.19,
      bend: 0.26,
      vein: white,
      line: 2,
    });
    leaf(ctx, x + 386, y + 22, 250, 2.4, turquoise, {
      outline,
      wide: 0.2,
      bend: -0.3,
      vein: white,
      line: 2,
    });
    blossom(ctx, x + 105, y + 120, 58, [cobalt, white, turquoise, white, red], { petals: 10, outline });
    blossom(ctx, x + 290, y + 285, 62, [red, white, cobalt, turquoise, white], { petals: 10, outline });
    carnation(ctx, x + 285, y + 120, 46, -0.7, [red, white, green], outline);
    tulip(ctx, x + 110, y + 300, 62, -2, [cobalt, red], outline);
    for (const [dotX, dotY] of [
      [200, 40],
      [40, 215],
      [365, 190],
      [190, 366],
    ])
      blossom(ctx, x + dotX, y + dotY, 17, [turquoise, white, red], { petals: 6, outline, line: 1.5 });
  };
  for (let x = 0; x < width; x += tile)
    for (const [row, y] of [-40, 360].entries()) {
      ctx.save();
      if ((x / tile + row) % 2) {
        // Flips the tile in place: x becomes 2x + 400 minus itself. For the tile at 400, its edges
        // 400 and 800 swap, so it still fills the same square. The save and restore around it keep
        // flips from adding up.
        ctx.translate(2 * x + tile, 0);
        ctx.scale(-1, 1);
      }
      paintTile(x, y);
      ctx.restore();
    }
  worn(scene, { wobble: 2.5, knot: 90, relief: 0.012, fade: 0.03, dust: "#dfe6e2" });
  glazed(scene, tile);
}
