import { clouds, sky } from "../airAndWater.js";
import { ground, mountains, peak, ridgeLine, together } from "../land.js";
import { paintInOil } from "../oil.js";
import { house } from "../people.js";
import { foliage } from "../trees.js";

export function paint(scene) {
  const { ctx, random } = scene;
  sky(
    scene,
    [
      [0, "#86a9c4"],
      [0.6, "#b7cbd0"],
      [1, "#d8dccb"],
    ],
    400,
  );
  clouds(scene, { bottom: 380, scale: 200, cover: -0.12, light: "#dbe6df", dark: "#86a5bd", seed: 5 });
  const far = ridgeLine(scene, {
    base: 380,
    rise: 24,
    scale: 260,
    seed: 2,
    shape: together(peak(990, 215, 520, 1.25), peak(560, 60, 330, 1.4)),
  });
  mountains(scene, far, {
    light: "#d9cfcb",
    dark: "#6b87ae",
    haze: "#a9b7b2",
    hazeFrom: 110,
    hazeTo: 260,
    grain: 110,
    contrast: 3,
  });
  ground(
    scene,
    396,
    [
      [0, "#86a08c"],
      [0.18, "#c9a765"],
      [0.34, "#5d8b5c"],
      [0.52, "#cfae6c"],
      [0.72, "#3f6e52"],
      [1, "#24453f"],
    ],
    { patch: 0.95, scale: 2.6, seed: 4 },
  );
  for (let index = 0; index < 26; index++) {
    const y = 420 + random.next() ** 2 * 200;
    const size = 10 + (y - 410) * 0.2;
    const tones = random.pick([
      { wall: "#e6cf9a", side: "#b98e63", roof: "#c4693e" },
      { wall: "#f0dcae", side: "#a7866f", roof: "#b9583a" },
    ]);
    house(scene, random.range(80, 1560), y, size, { ...tones, chimney: false });
  }
  for (let index = 0; index < 60; index++) {
    const y = 440 + random.next() ** 1.4 * 300;
    const size = 12 + (y - 430) * 0.24;
    foliage(scene, random.range(-20, 1620), y, size * 1.3, size, ["#1f4640", "#3f7450", "#93ab62"], {
      count: 46,
      dab: size / 3.4,
    });
  }
  return paintInOil(ctx, random, {
    layers: [44, 24, 14, 9],
    jitter: 17,
    finest: 22,
    curl: 0.2,
    flow: (x, y) => (y < 400 ? -0.9 : Math.sin(x / 210 + y / 90) > 0 ? -0.75 : -1.35),
  });
}
