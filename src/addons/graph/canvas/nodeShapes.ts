/*
 * Adds the outline of a node to a path that the caller has begun and will fill, one shape for each
 * kind of node. Since many nodes share one path, a shape must neither begin nor fill it.
 */
import type { GraphNode } from "../../../model/graph/linkGraph.ts";

const turn = 2 * Math.PI;

/** Each shape in the direction of a clock: where two lie upon each other, both stay filled. */
type Shape = (path: CanvasRenderingContext2D, x: number, y: number, radius: number) => void;

const disc: Shape = (path, x, y, radius) => {
  // What is hardly larger than a pixel needs no curve.
  if (radius < 0.9) path.rect(x - radius, y - radius, 2 * radius, 2 * radius);
  else {
    // Without this move a line would join the previous shape to the arc.
    path.moveTo(x + radius, y);
    path.arc(x, y, radius, 0, turn);
  }
};

function ring(path: CanvasRenderingContext2D, x: number, y: number, radius: number, width: number): void {
  disc(path, x, y, radius + width / 2);
  const inner = Math.max(0, radius - width / 2);
  path.moveTo(x + inner, y);
  // The inner circle runs the other way, which cancels the fill and leaves a hole.
  path.arc(x, y, inner, 0, turn, true);
}

export const nodeShapes: Record<GraphNode["kind"], Shape> = {
  page: disc,
  record: disc,
  database(path, x, y, radius) {
    const half = 0.92 * radius;
    if (radius < 2) path.rect(x - half, y - half, 2 * half, 2 * half);
    else path.roundRect(x - half, y - half, 2 * half, 2 * half, 0.38 * half);
  },
  person(path, x, y, radius) {
    // At radius 10 the ring spans 6.8 to 10 around a disc of 3.4; the minimum width keeps it
    // visible on small nodes.
    ring(path, x, y, 0.84 * radius, Math.max(1.6, 0.32 * radius));
    disc(path, x, y, 0.34 * radius);
  },
  date(path, x, y, radius) {
    path.moveTo(x, y - radius);
    path.lineTo(x + radius, y);
    path.lineTo(x, y + radius);
    path.lineTo(x - radius, y);
    path.closePath();
  },
  web(path, x, y, radius) {
    ring(path, x, y, 0.86 * radius, Math.max(1.4, 0.28 * radius));
  },
};
