/*
 * Paints an ink landscape on a silk ground, with three ranges separated by mist and water, then
 * pines, pavilions, boats and two seals. The ranges run from pale to strong ink as they come
 * nearer, and each mist has to follow the range it veils and precede the next. Unlike an oil
 * picture, this one has no closing paintInOil pass, and paint returns nothing.
 */
import { mist } from "../airAndWater.js";
import { curve } from "../canvas.js";
import { inkStroke, pavilion, punt, seal, silk, washedRange } from "../ink.js";
import { crag, pine } from "../inkPlants.js";
import { ridgeLine, together } from "../land.js";

export function paint(scene) {
  silk(scene, "#e4d7b8", "#b7a37d");
  const { random } = scene;
  washedRange(
    scene,
    ridgeLine(scene, {
      base: 280,
      rise: 70,
      scale: 150,
      seed: 2,
      shape: together(crag(420, 110, 260), crag(1100, 150, 300), crag(760, 60, 200)),
    }),
    { ink: "#5d6c74", strength: 0.42, fade: 110 },
  );
  mist(scene, 230, 400, "#eadfc3", 0.75, 5);
  washedRange(
    scene,
    ridgeLine(scene, {
      base: 390,
      rise: 90,
      scale: 130,
      seed: 8,
      shape: together(crag(160, 260, 300), crag(420, 140, 200), crag(1420, 270, 330), crag(1180, 120, 180)),
    }),
    { ink: "#2c3438", tint: "#a9ad8c", strength: 0.85, fade: 190 },
  );
  mist(scene, 330, 500, "#ece2c8", 0.7, 8);
  // Sixty thin ripples fill the water between y 430 and 630. They are drawn before the nearest
  // range, which therefore covers those that fall behind it.
  for (let line = 0; line < 60; line++) {
    const y = 430 + random.next() * 200;
    const x = random.range(100, 1400);
    inkStroke(
      scene,
      curve([x, y], [x + 50, y - 5], [x + 90, y + 5], [x + 150, y], 10),
      (t) => 1.8 * Math.sin(Math.PI * t),
      { ink: "#5c6a6c", alpha: 0.5 },
    );
  }
  washedRange(
    scene,
    ridgeLine(scene, {
      base: 720,
      rise: 70,
      scale: 110,
      seed: 17,
      shape: together(crag(80, 220, 420, 1.5), crag(1540, 200, 460, 1.5), crag(820, 60, 240)),
    }),
    { ink: "#23282a", tint: "#a39c74", strength: 0.95, fade: 220 },
  );
  // The sign of lean sets which way a pine tilts, and the mix of signs keeps neighbours from
  // standing parallel.
  for (const [x, y, size, lean] of [
    [190, 560, 90, 0.15],
    [260, 590, 70, -0.2],
    [1370, 580, 90, -0.1],
    [1460, 560, 100, 0.14],
    [820, 690, 56, 0.1],
  ])
    pine(scene, x, y, size, lean);
  for (const [x, y, size] of [
    [330, 610, 60],
    [1290, 610, 56],
    [1240, 630, 44],
  ])
    pavilion(scene, x, y, size, "#3b342c", "#7c5a42");
  for (const [x, y, size] of [
    [640, 520, 44],
    [760, 480, 30],
    [980, 560, 52],
    [900, 450, 22],
  ])
    punt(scene, x, y, size);
  // Both seals share their x, so they line up in one column.
  seal(scene, 60, 60, 38);
  seal(scene, 60, 106, 30);
}
