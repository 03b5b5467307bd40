/*
 * Works out a carpet knot by knot: each 5-pixel square gets one palette index, a slight change of
 * dye and a flat fill. `pick` turns the knot's position into a border, medallion or ground zone,
 * and most zones pass local coordinates on to `star`, which returns the index. `worn` comes last
 * because it needs the finished picture.
 */
import { clamp, css, height, rgb, width } from "../canvas.js";
import { worn } from "../ornament.js";

/**
 * Distance measured in regular octagons: the result is 1 on the edge of the unit octagon, so (1,
 * 0) gives 1 and (1, 1) gives about 1.41, outside it.
 */
const octagon = (u, v) => Math.max(Math.abs(u), Math.abs(v), (Math.abs(u) + Math.abs(v)) * Math.SQRT1_2);

export function paint(scene) {
  const { ctx, random } = scene;
  const colors = ["#8f2a2c", "#2f6a56", "#7fb0bd", "#b23a34", "#d9b25a", "#244f6b"].map(rgb);
  const knot = 5;
  /** Rays and rings of one medallion, folded eight times. */
  const star = (u, v, rings, petals) => {
    const far = octagon(u, v) * rings;
    const angle = Math.atan2(v, u);
    // Folds the angle to 0 on each multiple of 45 degrees and 1 midway between. Adding 100.5 keeps
    // the remainder positive for negative angles.
    const fold = Math.abs(((angle / (Math.PI / 4) + 100.5) % 1) - 0.5) * 2;
    const ring = Math.floor(far);
    const inside = far - ring;
    if (inside < 0.13) return 4;
    const wave = Math.cos(fold * Math.PI * (petals + (ring % 3))) * Math.sin(inside * Math.PI);
    if (wave > 0.46) return ring % 2 ? 2 : 4;
    if (wave < -0.42) return ring % 2 ? 0 : 1;
    return [0, 1, 3, 5][ring % 4];
  };
  const pick = (x, y) => {
    const edge = Math.min(x, y, width - knot - x, height - knot - y);
    if (edge < 12) return 1;
    if (edge < 20) return 4;
    if (edge < 82) {
      // Near the top or bottom the pattern runs along x, otherwise along y. Its absolute distance
      // from the centre makes both halves mirror each other.
      const along = edge === Math.min(y, height - knot - y) ? x - width / 2 : y - height / 2;
      const place = ((Math.abs(along) + 45) % 90) / 45 - 1;
      return star(place, (edge - 51) / 31, 3, 2);
    }
    if (edge < 92) return 2;
    const [u, v] = [(x - width / 2) / 262, (y - height / 2) / 262];
    if (octagon(u, v) < 1) return star(u, v, 9, 3);
    const [cornerU, cornerV] = [(Math.abs(x - width / 2) - 488) / 205, (y - height / 2) / 205];
    if (octagon(cornerU, cornerV) < 1) return star(cornerU, cornerV, 7, 2);
    const [tileU, tileV] = [((x - width / 2 + 8030) % 60) / 30 - 1, ((y - height / 2 + 6030) % 60) / 30 - 1];
    return octagon(tileU, tileV) < 0.78 ? star(tileU, tileV, 3, 1) : 0;
  };
  for (let y = 0; y < height; y += knot)
    for (let x = 0; x < width; x += knot) {
      const [r, g, b] = colors[pick(x, y)];
      const dye = 1 + random.spread() * 0.07;
      ctx.fillStyle = css([r * dye, g * dye, b * dye].map((part) => clamp(part, 0, 255)));
      ctx.fillRect(x, y, knot, knot);
    }
  worn(scene, { wobble: 1.5, knot: 5, relief: 0.05, fade: 0.08 });
}
