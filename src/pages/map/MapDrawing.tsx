import { memo, type Ref } from "react";
import type { MapLayout, MapNode } from "./layoutMap.ts";
import { type Bridge, branchPath, bridgePath } from "./mapGeometry.ts";

/** How a page stands out among the others. */
export interface MapMarks {
  /** The page being written. */
  here: string;
  selected: string;
  /** What the selected page hangs together with. */
  near: ReadonlySet<string>;
  /** What is searched for; nothing while there is no search. */
  matches: ReadonlySet<string> | null;
}

interface MapDrawingProps extends MapLayout {
  nodesById: ReadonlyMap<string, MapNode>;
  bridges: readonly Bridge[];
  workspaceName: string;
  marks: MapMarks;
  /** The group that the camera moves. */
  ref: Ref<SVGGElement>;
}

/** The whole map around the point (0, 0). */
export function MapDrawing({ nodes, rings, nodesById, bridges, workspaceName, marks, ref }: MapDrawingProps) {
  const { here, selected, near, matches } = marks;
  return (
    <svg className="map-drawing" aria-hidden="true">
      <g ref={ref}>
        {rings.map((radius) => (
          <circle key={radius} className="map-ring" r={radius} />
        ))}
        {nodes.map((node) => (
          <Line
            key={node.id}
            className="map-branch"
            path={branchPath(node, nodesById.get(node.parentId ?? ""))}
            isLit={near.has(node.id)}
          />
        ))}
        {bridges.map((bridge) => (
          <Line
            key={bridge.id}
            className="map-bridge"
            path={bridgePath(bridge)}
            isLit={bridge.a.id === selected || bridge.b.id === selected}
          />
        ))}
        <g className="map-mark map-centre">
          <circle r={2.5} />
          <text y={-12}>{workspaceName}</text>
        </g>
        {nodes.map((node) => (
          <MapPage
            key={node.id}
            node={node}
            state={[
              node.id === here && "here",
              node.id === selected && "selected",
              near.has(node.id) && "near",
              matches && (matches.has(node.id) ? "match" : "dim"),
            ]
              .filter(Boolean)
              .join(" ")}
          />
        ))}
      </g>
    </svg>
  );
}

const Line = memo(({ className, path, isLit }: { className: string; path: string; isLit: boolean }) => (
  <path className={isLit ? `${className} lit` : className} d={path} />
));

const longestLabel = 42;

function shortened(title: string): string {
  const letters = [...title];
  return letters.length > longestLabel ? `${letters.slice(0, longestLabel - 1).join("")}…` : title;
}

const MapPage = memo(({ node, state }: { node: MapNode; state: string }) => {
  const { id, title, x, y, depth } = node;
  const isLeft = x < 0;
  return (
    <g
      className={`map-page ${state}`}
      data-page-id={id}
      data-depth={Math.min(depth, 2)}
      transform={`translate(${x} ${y})`}
    >
      <g className="map-mark">
        <circle className="map-reach" r={16} />
        {/\bhere\b/.test(state) && <circle className="map-halo" r={11} />}
        <circle className="map-dot" r={depth === 0 ? 4.5 : 3} />
        <text x={isLeft ? -11 : 11} y={4} textAnchor={isLeft ? "end" : "start"}>
          {shortened(title)}
        </text>
      </g>
    </g>
  );
});
