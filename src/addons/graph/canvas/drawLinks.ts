/*
 * Draws the links of a frame as lines with optional arrowheads. Links that touch the hovered node
 * are set apart, and the rest are gathered by kind, so that each kind needs one stroke and one
 * fill. The hovered node's links follow in the accent colour on top, with moving dots if motion is
 * on. Zoom, the number of links and the highlight decide together how strong the ordinary lines
 * are.
 */
import { edgeKinds, edgeStyles } from "../edgeStyles.ts";
import type { Picture } from "./picture.ts";
import type { SceneLink } from "./scene.ts";

/** So many lines are thin and faint, or they would cover everything and take long to paint. */
const manyLinks = 3000;
/** From so close they are drawn like others. */
const closeZoom = 1.3;
/** Of many links, those between branches are hidden from farther away than this, unless somebody points at them. */
const bridgeZoom = 0.5;

type Side = "left" | "right" | "above" | "below";

/** Whether a line lies beyond one side of the canvas. */
function isOutside({ source, target }: SceneLink, { width, height }: Picture["camera"]): Side | null {
  // Only a line with both ends beyond the same side is surely out of sight. One from beyond the
  // left to beyond the top may cross a corner, so it is kept.
  if (source.screenX < 0 && target.screenX < 0) return "left";
  if (source.screenX > width && target.screenX > width) return "right";
  if (source.screenY < 0 && target.screenY < 0) return "above";
  return source.screenY > height && target.screenY > height ? "below" : null;
}

export function linkWidth({ settings }: Picture): number {
  return 0.6 + settings.linkWidth * 1.6;
}

function arrow(context: CanvasRenderingContext2D, { source, target }: SceneLink, k: number, width: number) {
  const [dx, dy] = [target.screenX - source.screenX, target.screenY - source.screenY];
  const length = Math.hypot(dx, dy);
  const radius = target.shown * k;
  // A link shorter than the target's diameter leaves no room for a head, and a length of zero
  // would divide by zero below.
  if (length < 2 * radius || length === 0) return;
  const [ux, uy] = [dx / length, dy / length];
  // The tip stops 1.5 pixels before the rim of the target, so the node drawn later does not cover
  // it.
  const [x, y] = [target.screenX - ux * (radius + 1.5), target.screenY - uy * (radius + 1.5)];
  // On short lines they would cover each other and the nodes.
  const size = Math.min(length / 3, Math.max(3.5, width * 4.5));
  const [backX, backY] = [x - ux * size, y - uy * size];
  const half = size * 0.55;
  context.moveTo(x, y);
  context.lineTo(backX - uy * half, backY + ux * half);
  context.lineTo(backX + uy * half, backY - ux * half);
  context.closePath();
}

/** Dots travel along the links of the node that somebody points at. */
function drawTravellers(context: CanvasRenderingContext2D, links: readonly SceneLink[], picture: Picture) {
  const { k } = picture.camera.place;
  const radius = 2.2 * Math.sqrt(k);
  for (const { source, target } of links) {
    const [dx, dy] = [target.screenX - source.screenX, target.screenY - source.screenY];
    // Dividing by k takes the zoom out of the length: 100 units of the graph give a period of 1300
    // at any zoom.
    const period = 900 + (Math.hypot(dx, dy) / k) * 4;
    for (const start of [0, 0.5]) {
      const place = (picture.time / period + start) % 1;
      // The sine is 0 at both ends, so nobody sees a dot jump from the target back to the source.
      context.globalAlpha = Math.sin(place * Math.PI) * 0.95;
      context.beginPath();
      context.arc(source.screenX + dx * place, source.screenY + dy * place, radius, 0, 2 * Math.PI);
      context.fill();
    }
  }
}

/** One path for each kind: thousands of lines cost little more than one. */
export function drawLinks(context: CanvasRenderingContext2D, picture: Picture): void {
  const { scene, camera, settings, theme, time, hovered, highlight, highlightLevel, matches } = picture;
  const { k } = camera.place;
  const isMany = scene.links.length > manyLinks;
  const isFaint = isMany && k < closeZoom;
  const width = linkWidth(picture);
  const litWidth = width * 1.6;

  const lit: SceneLink[] = [];
  const byKind = new Map(edgeKinds.map((kind) => [kind, [] as SceneLink[]]));
  for (const link of scene.links) {
    const { source, target } = link;
    if (time < source.revealAt || time < target.revealAt || isOutside(link, camera)) continue;
    // This comes before the test for bridges, so the hovered node's links show even from far away.
    if (hovered && (source === hovered || target === hovered)) lit.push(link);
    else if (!isMany || !link.isBridge || k >= bridgeZoom) byKind.get(link.kind)?.push(link);
  }

  // A highlight outranks matches: it dims gradually down to 0.1, while matches alone dim at once
  // to 0.25.
  const dimming = highlight ? 1 - highlightLevel * 0.9 : matches ? 0.25 : 1;
  const distanceFade = Math.min(1, Math.max(0.35, 0.35 + k * 0.5));
  // Below closeZoom this is negative, and the check of arrowAlpha then skips the heads. They reach
  // full strength half a step of zoom later, at 1.8.
  const arrowFade = settings.arrows ? Math.min(1, (k - closeZoom) * 2) : 0;
  context.strokeStyle = context.fillStyle = theme.line;
  for (const [kind, links] of byKind) {
    const [first] = links;
    if (!first) continue;
    const { alpha, dash } = edgeStyles[kind];
    context.lineWidth = isFaint ? 0.9 / picture.ratio : width;
    context.setLineDash(isFaint ? [] : [...dash]);
    // One stroke has one opacity, so the first link's source speaks for its whole kind while nodes
    // fade in.
    context.globalAlpha =
      alpha * distanceFade * dimming * Math.min(1, first.source.appear) * (isFaint ? 1 / 3 : 1);
    context.beginPath();
    for (const { source, target } of links) {
      context.moveTo(source.screenX, source.screenY);
      context.lineTo(target.screenX, target.screenY);
    }
    context.stroke();
    const arrowAlpha = alpha * arrowFade * (highlight ? dimming : 1);
    if (arrowAlpha <= 0.01) continue;
    context.globalAlpha = arrowAlpha;
    context.beginPath();
    for (const link of links) arrow(context, link, k, width);
    context.fill();
  }

  context.strokeStyle = context.fillStyle = theme.accent;
  context.globalAlpha = 0.95;
  context.lineWidth = litWidth;
  for (const link of lit) {
    context.setLineDash([...edgeStyles[link.kind].dash]);
    context.beginPath();
    context.moveTo(link.source.screenX, link.source.screenY);
    context.lineTo(link.target.screenX, link.target.screenY);
    context.stroke();
  }
  // The dash pattern stays on the context, and the rings around nodes are stroked after this: they
  // would come out dashed.
  context.setLineDash([]);
  if (settings.arrows) {
    context.beginPath();
    for (const link of lit) arrow(context, link, k, litWidth);
    context.fill();
  }
  if (settings.motion) drawTravellers(context, lit, picture);
}
