/*
 * Draws small houses, sailing boats and field people from plain filled shapes. Each takes a point
 * at its foot and a size, and measures its parts in shares of that size, so a figure scales as a
 * whole. Later fills cover earlier ones, which puts windows on walls and hats on heads.
 */
import { taperedPath } from "./canvas.js";

/** A small house seen from the front corner. */
export function house({ ctx }, x, y, size, { wall, side, roof, roofSide = roof, chimney = true }) {
  // The point given is the foot of the front corner: at size 100 the wall reaches 100 to the left,
  // the gable side 55 to the right, and the ridge stands 89 above.
  const depth = size * 0.55;
  const tall = size * 0.55;
  const polygon = (color, ...points) => {
    ctx.fillStyle = color;
    ctx.beginPath();
    // Index 0 is falsy, so the first point starts the path and the others draw lines; fill closes
    // it.
    for (const [index, [px, py]] of points.entries()) ctx[index ? "lineTo" : "moveTo"](x + px, y + py);
    ctx.fill();
  };
  polygon(side, [0, 0], [0, -tall], [depth / 2, -tall - size * 0.34], [depth, -tall], [depth, 0]);
  polygon(wall, [0, 0], [0, -tall], [-size, -tall], [-size, 0]);
  polygon(
    roof,
    [0, -tall],
    [depth / 2, -tall - size * 0.34],
    [depth / 2 - size, -tall - size * 0.34],
    [-size, -tall],
  );
  // A thin edge along the gable, 3 beyond the wall, as an overhanging roof.
  polygon(roofSide, [depth / 2, -tall - size * 0.34], [depth + 3, -tall + 2], [depth, -tall - 2]);
  if (chimney)
    polygon(
      side,
      [-size * 0.3, -tall - size * 0.3],
      [-size * 0.3, -tall - size * 0.5],
      [-size * 0.18, -tall - size * 0.5],
      [-size * 0.18, -tall - size * 0.3],
    );
  polygon(
    side,
    [-size * 0.7, -tall * 0.35],
    [-size * 0.7, -tall * 0.7],
    [-size * 0.58, -tall * 0.7],
    [-size * 0.58, -tall * 0.35],
  );
  polygon(
    side,
    [-size * 0.35, -tall * 0.35],
    [-size * 0.35, -tall * 0.7],
    [-size * 0.23, -tall * 0.7],
    [-size * 0.23, -tall * 0.35],
  );
}

export function sailBoat({ ctx }, x, y, size, { sail, hull, lean = 0.04 }) {
  ctx.save();
  ctx.translate(x, y);
  // Turning after moving makes the boat lean about its own point instead of the corner of the
  // canvas.
  ctx.rotate(lean);
  ctx.fillStyle = hull;
  ctx.beginPath();
  ctx.moveTo(-size * 0.36, -size * 0.07);
  ctx.quadraticCurveTo(0, size * 0.09, size * 0.4, -size * 0.1);
  ctx.fill();
  ctx.fillStyle = sail;
  ctx.beginPath();
  ctx.moveTo(size * 0.02, -size);
  ctx.quadraticCurveTo(size * 0.34, -size * 0.45, size * 0.3, -size * 0.14);
  ctx.lineTo(size * 0.02, -size * 0.12);
  ctx.fill();
  ctx.beginPath();
  // The smaller sail begins at -0.02 and the larger at 0.02, which leaves a narrow gap between
  // them.
  ctx.moveTo(-size * 0.02, -size * 0.9);
  ctx.quadraticCurveTo(-size * 0.12, -size * 0.4, -size * 0.32, -size * 0.14);
  ctx.lineTo(-size * 0.02, -size * 0.12);
  ctx.fill();
  ctx.restore();
}

/** A little person of the fields: coat, head and hat. */
export function peasant({ ctx }, x, y, size, coat, hat, lying = 0) {
  ctx.save();
  ctx.translate(x, y);
  // The figure turns about its feet, by radians: Math.PI / 2 lays it flat.
  ctx.rotate(lying);
  ctx.fillStyle = coat;
  ctx.fill(
    taperedPath(
      [
        [0, -size * 0.78],
        [0, 0],
      ],
      (t) => size * (0.24 + 0.2 * t),
    ),
  );
  ctx.fillStyle = "#e3b38a";
  ctx.beginPath();
  ctx.arc(0, -size * 0.9, size * 0.14, 0, 7);
  ctx.fill();
  ctx.fillStyle = hat;
  ctx.beginPath();
  // The brim's middle is 0.1 above that of the head, so it hides the upper part of the face.
  ctx.ellipse(0, -size * 1.0, size * 0.24, size * 0.1, 0, 0, 7);
  ctx.fill();
  ctx.restore();
}
