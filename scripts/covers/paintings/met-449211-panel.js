/*
 * Builds an inlaid panel: two mosaic strips along the top and bottom, and eight arches standing on
 * mosaic grounds between them. `mosaic` does the repeated work by splitting square cells into four
 * triangles with small random differences in shape and tone. Each arch is painted over its own
 * ground and then used as a clip for its inlay. The random draws follow the drawing order, so
 * moving a call changes the pieces after it.
 */
import { clamp, css, height, rgb, width } from "../canvas.js";
import { blossom, paintShape, worn } from "../ornament.js";

export function paint(scene) {
  const { ctx, random } = scene;
  const [bone, ebony, walnut, rust] = ["#ecdfc0", "#2c211b", "#8a5b34", "#b9693a"];
  ctx.fillStyle = walnut;
  ctx.fillRect(0, 0, width, height);
  /** A field of small lozenges and triangles, each cut a little differently. */
  const mosaic = (x, y, wide, tall, size, tones) => {
    // Cells start one step before the rectangle and continue past its far side, and this clip
    // trims them to a straight border.
    ctx.save();
    ctx.beginPath();
    ctx.rect(x, y, wide, tall);
    ctx.clip();
    for (let row = -1; row * size < tall + size; row++)
      for (let column = -1; column * size < wide + size; column++) {
        const [left, top] = [x + column * size, y + row * size];
        const corners = [
          [left, top],
          [left + size, top],
          [left + size, top + size],
          [left, top + size],
        ];
        // The four triangles of a cell share this shifted point, so the jitter changes their shape
        // without opening gaps between them.
        const middle = [left + size / 2 + random.spread(), top + size / 2 + random.spread()];
        for (let side = 0; side < 4; side++) {
          // Neighbouring cells start one tone apart. With two tones, even cells run 0, 1, 0, 1 and
          // odd cells 1, 0, 1, 0; the bitwise test also works for row and column -1.
          const tone = rgb(tones[(side + ((row + column) & 1)) % tones.length]);
          const path = new Path2D();
          for (const [index, point] of [corners[side], corners[(side + 1) % 4], middle].entries())
            path[index ? "lineTo" : "moveTo"](...point);
          ctx.fillStyle = css(tone.map((part) => clamp(part * (1 + random.spread() * 0.09), 0, 255)));
          ctx.fill(path);
        }
      }
    // The clip must go before the frame is stroked, or the outer half of its line would be cut
    // away.
    ctx.restore();
    ctx.strokeStyle = ebony;
    ctx.lineWidth = 3;
    ctx.strokeRect(x, y, wide, tall);
  };
  mosaic(0, 0, width, 40, 20, [bone, ebony, rust]);
  mosaic(0, height - 40, width, 40, 20, [bone, ebony, rust]);
  for (let arch = 0; arch < 8; arch++) {
    const x = 100 + arch * 200;
    mosaic(x - 92, 62, 184, 596, 23, arch % 2 ? [walnut, rust, ebony] : [rust, walnut, bone]);
    const path = new Path2D();
    path.moveTo(x - 70, 640);
    path.lineTo(x - 70, 270);
    path.bezierCurveTo(x - 84, 120, x + 84, 120, x + 70, 270);
    path.lineTo(x + 70, 640);
    path.closePath();
    paintShape(ctx, path, arch % 2 ? "#6d4427" : "#7c4f2c", bone, 9);
    ctx.save();
    ctx.clip(path);
    // The strips cover 43 to 65 pixels on each side of the arch's centre, inside its straight
    // walls at 70.
    for (const side of [-1, 1]) mosaic(x + side * 54 - 11, 280, 22, 360, 11, [bone, ebony]);
    for (let stone = 0; stone < 3; stone++) {
      const y = 300 + stone * 120;
      // Sizes run from large to small because each diamond covers the middle of the last, leaving
      // a ring. The largest reaches about 51 pixels up and down, so stones 120 apart don't touch.
      for (const [size, tone] of [
        [44, bone],
        [36, ebony],
        [30, rust],
        [20, bone],
        [11, ebony],
      ]) {
        ctx.fillStyle = tone;
        ctx.beginPath();
        for (const [index, [u, v]] of [
          [0, -1],
          [1, 0],
          [0, 1],
          [-1, 0],
        ].entries())
          ctx[index ? "lineTo" : "moveTo"](x + u * size * 0.82, y + v * size * 1.15);
        ctx.fill();
      }
    }
    blossom(ctx, x, 208, 30, [bone, ebony, rust, bone], { petals: 8 });
    ctx.restore();
  }
  worn(scene, { wobble: 2.6, knot: 60, relief: 0.02, fade: 0.16, dust: "#6d4a30" });
}
