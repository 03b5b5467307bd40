/*
 * Paints one whole frame in canvas units scaled by the ratio: the old picture is cleared, then
 * links, nodes and names are laid over each other.
 */
import { drawLabels } from "./drawLabels.ts";
import { drawLinks } from "./drawLinks.ts";
import { drawNodes } from "./drawNodes.ts";
import type { Picture } from "./picture.ts";

export function drawGraph(context: CanvasRenderingContext2D, picture: Picture): void {
  const { camera, ratio } = picture;
  context.setTransform(ratio, 0, 0, ratio, 0, 0);
  context.clearRect(0, 0, camera.width, camera.height);
  drawLinks(context, picture);
  drawNodes(context, picture);
  drawLabels(context, picture);
  context.globalAlpha = 1;
}
