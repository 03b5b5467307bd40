import { type Force, forceCollide, forceLink, forceRadial, forceX, forceY, type Simulation } from "d3-force";
import type { GraphSettings } from "../graphTypes.ts";
import { chargeForce } from "./chargeForce.ts";
import { clusterForce } from "./clusterForce.ts";
import { isLarge } from "./heat.ts";
import type { LayoutLink, LayoutNode } from "./layoutNode.ts";

/** In large graphs nodes may lie upon each other until they have nearly found their places. */
const collidingHeat = 0.03;

/** Nodes keep their distance. */
function collisionForce(isLate: boolean): Force<LayoutNode, LayoutLink> {
  const collide = forceCollide<LayoutNode>(({ radius }) => radius + 3).strength(0.75);
  const force = (alpha: number) => {
    if (!isLate || alpha < collidingHeat) collide(alpha);
  };
  force.initialize = collide.initialize;
  return force;
}

/** What moves the nodes, for these settings and this graph. The order counts: each sees what those before did. */
export function applyForces(
  simulation: Simulation<LayoutNode, LayoutLink>,
  links: LayoutLink[],
  { center, repel, linkStrength, linkDistance, cluster }: GraphSettings,
): void {
  const { length } = simulation.nodes();
  const isInside = ({ source, target }: LayoutLink) => source.group === target.group;
  const inwards = 0.006 + center * 0.09;
  simulation
    .force(
      "link",
      forceLink<LayoutNode, LayoutLink>(links)
        .distance(
          (link) =>
            (24 + linkDistance * 110) * link.length * (isInside(link) ? 0.75 : 1.7) +
            link.source.radius +
            link.target.radius,
        )
        .strength(
          (link) =>
            ((0.15 + linkStrength * 1.1) / Math.max(1, Math.min(link.source.degree, link.target.degree))) *
            (isInside(link) ? 1 : 0.45),
        ),
    )
    .force(
      "charge",
      chargeForce(({ radius }) => -(40 + repel * 520) * (0.6 + radius / 12)),
    )
    .force("collide", collisionForce(isLarge(length)))
    .force("x", forceX<LayoutNode>().strength(inwards))
    .force("y", forceY<LayoutNode>().strength(inwards))
    .force("cluster", clusterForce(cluster))
    // What has no links lies on a ring around the others.
    .force(
      "orphans",
      forceRadial<LayoutNode>(Math.max(220, Math.sqrt(length) * 34)).strength(({ degree }) =>
        degree === 0 ? 0.09 : 0,
      ),
    );
}
