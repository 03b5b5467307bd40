/*
 * Chooses which names a frame shows and writes them below their nodes. Candidates get an opacity
 * and a priority, are sorted and cut to a limit, and then placed one after another, each giving
 * way to those already standing. It reads the screen places and fade values that the nodes carry,
 * so these must be up to date before drawing.
 */
import { labelOf } from "./nodeLabel.ts";
import { isLit, type Picture } from "./picture.ts";
import { otherEnd, type SceneNode } from "./scene.ts";

/**
 * Each name is tested against all that were placed before it, so this limit also bounds the cost
 * of a frame.
 */
const mostLabels = 400;

/** From this zoom on a node has its name: the more links it has, the earlier. */
export const namingZoom = ({ links }: SceneNode, labelZoom: number): number =>
  (0.35 + labelZoom * 1.6) / (1 + Math.log2(1 + links.length) * 0.55);

interface Label {
  node: SceneNode;
  alpha: number;
  priority: number;
}

/** The names that could stand in the picture, the most important first. */
function wantedLabels(picture: Picture): Label[] {
  const { scene, camera, hovered, highlight, highlightLevel, matches, centre, isAroundCentre } = picture;
  const { width, height } = camera;
  const besideCentre = new Set(
    centre && isAroundCentre ? centre.links.map((link) => otherEnd(link, centre)) : [],
  );
  const labels: Label[] = [];
  for (const node of scene.nodes) {
    const { screenX, screenY, appear } = node;
    if (appear < 0.3 || picture.time < node.revealAt) continue;
    // The margin is wider at the sides because a centred name reaches farther sideways than its
    // node.
    if (screenX < -200 || screenX > width + 200 || screenY < -40 || screenY > height + 40) continue;
    const isFirst = node === hovered || node === centre;
    const lit = isLit(picture, node);
    const isAlwaysNamed = lit || node.isTop || besideCentre.has(node);
    let alpha = isFirst ? 1 : isAlwaysNamed ? 0.95 : node.named * 0.95;
    // At full highlight a name of 0.95 falls to about 0.14, which is still above the cut at 0.05.
    if (highlight && !lit) alpha *= 1 - highlightLevel * 0.85;
    else if (matches && !highlight && !lit && node !== centre) alpha *= 0.3;
    if (alpha < 0.05) continue;
    // The weights are ranks: a node with 30 links gains 300 for them, far less than the 10,000 of
    // a branch top.
    const priority =
      (node === hovered ? 1_000_000 : 0) +
      (node === centre ? 500_000 : 0) +
      (highlight && lit ? 100_000 : 0) +
      (matches?.has(node.id) ? 50_000 : 0) +
      (node.isTop ? 10_000 : 0) +
      node.links.length * 10 +
      node.radius;
    labels.push({ node, alpha: alpha * appear, priority });
  }
  return labels.sort((a, b) => b.priority - a.priority).slice(0, mostLabels);
}

/** Writes names below nodes. Where two would overlap, the more important one stands. */
export function drawLabels(context: CanvasRenderingContext2D, picture: Picture): void {
  const { camera, theme, hovered, centre } = picture;
  context.font = `500 12px ${theme.font}`;
  context.textAlign = "center";
  context.textBaseline = "top";
  context.lineJoin = "round";
  context.lineWidth = 3.5;
  context.strokeStyle = theme.background;
  const placed: { left: number; right: number; top: number; bottom: number }[] = [];
  for (const { node, alpha } of wantedLabels(picture)) {
    const { text, halfWidth, direction } = labelOf(node, context);
    const { screenX: x } = node;
    const y = node.screenY + node.shown * camera.place.k + 5;
    const box = { left: x - halfWidth - 3, right: x + halfWidth + 3, top: y - 1, bottom: y + 15 };
    const isCovered = placed.some(
      ({ left, right, top, bottom }) =>
        box.left < right && box.right > left && box.top < bottom && box.bottom > top,
    );
    if (isCovered && node !== hovered) continue;
    placed.push(box);
    context.globalAlpha = alpha;
    context.direction = direction;
    // The outline in the background colour goes first, so that lines behind the letters do not
    // disturb them; stroked afterwards, it would eat into the letters.
    context.strokeText(text, x, y);
    context.fillStyle = node === hovered || node === centre || node.isTop ? theme.text : theme.muted;
    context.fillText(text, x, y);
  }
}
