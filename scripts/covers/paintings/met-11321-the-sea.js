/*
 * Paints an open sea under streaked clouds, sets two tiny boats just below the horizon at y 330,
 * and returns what paintInOil makes of the canvas.
 */
import { clouds, sea, sky } from "../airAndWater.js";
import { fineBrushes, paintInOil } from "../oil.js";
import { sailBoat } from "../people.js";

/**
 * Gives paintInOil one constant flow, whatever arguments it is called with.
 */
const level = () => 0.02;

export function paint(scene) {
  const { ctx, random } = scene;
  sky(
    scene,
    [
      [0, "#8fb0bd"],
      [0.55, "#cfd9d2"],
      [1, "#f1e6cc"],
    ],
    330,
  );
  clouds(scene, {
    bottom: 320,
    scale: 190,
    stretch: 4,
    cover: 0.02,
    light: "#faf4e4",
    dark: "#b4c2c6",
    seed: 8,
  });
  sea(scene, 330, ["#a9c4bb", "#6d9f9c", "#3d7379"], {
    foam: "#eef3e6",
    rough: 1.5,
    glint: "#fbf3da",
    glintAt: 980,
  });
  sailBoat(scene, 1180, 344, 30, { sail: "#f9f5ea", hull: "#6b6a66" });
  sailBoat(scene, 420, 340, 20, { sail: "#ece7da", hull: "#77777a" });
  return paintInOil(ctx, random, { ...fineBrushes, flow: level });
}
