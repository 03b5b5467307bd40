/*
 * Draws the nodes in sight and then the rings around some of them. Nodes of the same colour and
 * nearly the same opacity share a batch, which is filled as one path, and the locked ones among
 * them get a small mark on top. Rings come last, so that no node covers them. Emphasis and drawn
 * radius are worked out the same way for the centre's ring as for its node, so both fade and grow
 * together.
 */
import { nodeShapes } from "./nodeShapes.ts";
import { isLit, type Picture, pulseTime } from "./picture.ts";
import type { SceneNode } from "./scene.ts";

/** Opacities are told apart in so many steps: each costs a path of its own. */
const opacitySteps = 24;

const emphasis = (picture: Picture, node: SceneNode): number => {
  const { highlight, highlightLevel, matches } = picture;
  // Lit nodes keep full strength. Without a highlight or matches nothing steps back, although
  // isLit answers false for every node then.
  if ((!highlight && !matches) || isLit(picture, node)) return 1;
  return highlight ? 1 - highlightLevel * 0.88 : 0.18;
};

/** A node grows in as it fades in. */
const drawnRadius = ({ shown, appear }: SceneNode, k: number) =>
  shown * k * (0.6 + 0.4 * (1 - (1 - appear) ** 3));

interface Batch {
  colour: string;
  alpha: number;
  nodes: SceneNode[];
}

/** The nodes in sight, those together that one path can draw. */
function batchesOf(picture: Picture): Iterable<Batch> {
  const { scene, camera, time } = picture;
  const { width, height, place } = camera;
  const batches = new Map<string, Map<number, Batch>>();
  for (const node of scene.nodes) {
    const reach = node.shown * place.k;
    // The reach is the full radius, which the drawn one does not exceed while a node grows in, so
    // none vanishes with its rim still in sight.
    if (time < node.revealAt || node.screenX < -reach || node.screenX > width + reach) continue;
    if (node.screenY < -reach || node.screenY > height + reach) continue;
    // A node that has stepped back fully has 0.12 of its opacity: 0.12 × 24 = 2.88 becomes step 3,
    // drawn at 0.125.
    const step = Math.round(emphasis(picture, node) * node.appear * opacitySteps);
    // Below half a step a node would be invisible, so it costs no path.
    if (step === 0) continue;
    const { colour } = node;
    const shades = batches.get(colour) ?? new Map<number, Batch>();
    batches.set(colour, shades);
    const batch = shades.get(step);
    if (batch) batch.nodes.push(node);
    else shades.set(step, { colour, alpha: step / opacitySteps, nodes: [node] });
  }
  return Array.from(batches.values(), (shades) => [...shades.values()]).flat();
}

function drawRing(context: CanvasRenderingContext2D, node: SceneNode, radius: number, width: number): void {
  context.lineWidth = width;
  context.beginPath();
  context.arc(node.screenX, node.screenY, radius, 0, 2 * Math.PI);
  context.stroke();
}

/** The centre, what a search found, and what somebody was just led to. */
function drawRings(context: CanvasRenderingContext2D, picture: Picture): void {
  const { scene, camera, theme, time, highlight, matches, centre, pulse } = picture;
  const { k } = camera.place;
  context.strokeStyle = theme.accent;
  if (centre && time >= centre.revealAt) {
    context.globalAlpha = emphasis(picture, centre) * centre.appear;
    drawRing(context, centre, drawnRadius(centre, k) + 4, 2.2);
  }
  // While a node is highlighted the matches lose their rings, since the highlight then decides
  // what is lit.
  if (matches && !highlight) {
    context.globalAlpha = 0.9;
    for (const id of matches) {
      const node = scene.byId.get(id);
      if (node && time >= node.revealAt) drawRing(context, node, drawnRadius(node, k) + 3, 1.6);
    }
  }
  if (!pulse) return;
  // Two waves run at once, the second 0.35 ahead. Each widens from 6 to 40 pixels beyond the node
  // while it fades to nothing, and past its end it is no longer drawn.
  for (const offset of [0, 0.35]) {
    const progress = (time - pulse.start) / pulseTime + offset;
    if (progress < 0 || progress > 1) continue;
    context.globalAlpha = (1 - progress) * 0.55;
    drawRing(context, pulse.node, drawnRadius(pulse.node, k) + 6 + progress * 34, 2);
  }
}

export function drawNodes(context: CanvasRenderingContext2D, picture: Picture): void {
  const { k } = picture.camera.place;
  for (const { colour, alpha, nodes } of batchesOf(picture)) {
    context.globalAlpha = alpha;
    context.fillStyle = colour;
    context.beginPath();
    for (const node of nodes)
      nodeShapes[node.data.kind](context, node.screenX, node.screenY, drawnRadius(node, k));
    context.fill();
    // The marks need another colour and so a second path. It is filled after the whole batch, or
    // nodes of the batch could cover them.
    const locked = nodes.filter(({ data }) => data.locked);
    if (locked.length === 0) continue;
    context.fillStyle = picture.theme.background;
    context.beginPath();
    for (const node of locked)
      nodeShapes.page(context, node.screenX, node.screenY, 0.35 * drawnRadius(node, k));
    context.fill();
  }
  drawRings(context, picture);
}
