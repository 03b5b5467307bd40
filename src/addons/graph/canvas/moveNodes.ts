import { namingZoom } from "./drawLabels.ts";
import type { Picture } from "./picture.ts";

/** How far nodes sway, in units of the graph. */
const swaying = 2.6;

/** From far away nobody sees it: then nothing has to be drawn for it. */
export const canSway = ({ settings, camera }: Picture): boolean =>
  settings.motion && swaying * camera.place.k >= 0.5;

/** A stored layout opens from so small. */
const folded = 0.28;

/** Comes nearer to a value, and reaches it. */
export function approach(value: number, target: number, share: number, nearness: number): number {
  const next = value + (target - value) * Math.min(1, share);
  return Math.abs(target - next) <= nearness ? target : next;
}

/** Lets nodes and names fade in, and the hovered node grow. Answers whether anything changed. */
export function fadeNodes({ scene, camera, settings, hovered, time }: Picture, passed: number): boolean {
  const { motion, labelZoom } = settings;
  let hasChanged = false;
  for (const node of scene.nodes) {
    if (time < node.revealAt) {
      hasChanged = true;
      continue;
    }
    const radius = node === hovered ? 1.35 * node.radius : node.radius;
    // A name is there or it is not: half of one is only seen while it comes and goes.
    const named = camera.place.k > namingZoom(node, labelZoom) ? 1 : 0;
    if (node.appear === 1 && node.shown === radius && node.named === named) continue;
    hasChanged = true;
    node.appear = motion ? Math.min(1, node.appear + passed / 420) : 1;
    node.shown = motion ? approach(node.shown, radius, passed / 90, 0.05) : radius;
    node.named = motion ? approach(node.named, named, passed / 90, 0.05) : named;
  }
  return hasChanged;
}

interface Movement {
  /** From 0 to 1: how much the nodes sway. */
  sway: number;
  /** For how many milliseconds they have done so. */
  swayed: number;
  /** From 0 to 1: how far the layout has opened. */
  opened: number;
}

/** Finds where nodes are drawn. */
export function placeNodes(picture: Picture, { sway, swayed, opened }: Movement): void {
  const { scene, camera, hovered } = picture;
  const { place, width, height } = camera;
  const { k } = place;
  const spread = folded + (1 - folded) * (1 - (1 - opened) ** 3);
  const reach = swaying * sway;
  const pinned = picture.isAroundCentre ? picture.centre : null;
  for (const node of scene.nodes) {
    let { x, y } = node;
    if (reach > 0 && node !== hovered && node !== pinned) {
      x += Math.sin(swayed * 0.00052 + node.phase) * reach;
      y += Math.cos(swayed * 0.00043 + node.phase * 1.7) * reach;
    }
    node.screenX = (x * spread - place.x) * k + width / 2;
    node.screenY = (y * spread - place.y) * k + height / 2;
  }
}
