import type { GraphNode, LinkGraph } from "../../model/graph/linkGraph.ts";
import type { GroupSlots } from "./canvas/groupColours.ts";

/*
 * What the view and the blocks say to the drawing of a graph (`canvas/GraphRenderer.ts`), and what it tells them.
 * The drawing knows nothing of pages, of the add-on's storage or of React.
 */

/** What people set: numbers from 0 to 1. The first six move the nodes, the others are about the look. */
export interface GraphSettings {
  center: number;
  repel: number;
  linkStrength: number;
  linkDistance: number;
  cluster: number;
  nodeSize: number;
  linkWidth: number;
  labelZoom: number;
  arrows: boolean;
  motion: boolean;
}

/** Where each node lies, by its id, in whole numbers: what is stored of a graph. */
export type GraphLayout = Readonly<Record<string, readonly [x: number, y: number]>>;

/** CSS colours and a font family. */
export interface GraphTheme {
  background: string;
  text: string;
  muted: string;
  accent: string;
  line: string;
  font: string;
  dark: boolean;
}

/** A place on the canvas in CSS pixels. */
export interface ScreenPoint {
  x: number;
  y: number;
}

export interface GraphEvents {
  /** Somebody pressed a node. */
  onOpen?(node: GraphNode, how: { newTab: boolean }): void;
  /** The pointer came to a node, or left the last one. */
  onHover?(node: GraphNode | null, point: ScreenPoint | null): void;
  /** The camera moved, or what is hovered: `nodeScreen` answers anew. */
  onViewChange?(): void;
  /** The layout has come to rest after it moved: the time to store it. */
  onRest?(): void;
  /** In a page: somebody turned the wheel without Ctrl, and scrolls. */
  onWheelHint?(): void;
}

export interface GraphPlacement {
  /** The node that is marked with a ring. */
  centre: string | null;
  /** Whether it is held in the middle of the layout. */
  pinCentre: boolean;
  /** By which branches are coloured, where only a part of them is shown. */
  slots?: GroupSlots;
  /** Where the nodes lay when they were stored; for the first graph. */
  positions?: GraphLayout | undefined;
}

export interface GraphControls {
  /** Shows a graph. What was shown before keeps its place, and what is new grows beside it. */
  setGraph(graph: LinkGraph, placement: GraphPlacement): void;
  /** Takes new names, icons and counts of the same nodes and links; nothing moves. */
  updateData(graph: LinkGraph): void;
  setSettings(settings: GraphSettings): void;
  setTheme(theme: GraphTheme): void;
  /** Lights up some nodes; none, or null, ends that. */
  setMatches(ids: ReadonlySet<string> | null): void;
  positions(): GraphLayout;
  /** Whether anything has moved since the stored layout was shown or `positions` was last read. */
  readonly hasMoved: boolean;
  /** Shows all of it. */
  fit(animate?: boolean): void;
  /** Flies to a node, at least that close, and points at it. */
  focus(id: string, zoom?: number): void;
  zoomBy(factor: number): void;
  /** Lets the nodes appear in the order in which they were made. */
  replay(duration?: number): void;
  /** Where a node is drawn, and how large. */
  nodeScreen(id: string): (ScreenPoint & { radius: number }) | null;
  /** The colour of a branch, as the legend shows it. */
  groupColour(group: string): string;
  destroy(): void;
}

/** What a canvas lies in: a page scrolls beneath one finger and the wheel, a view belongs to the graph alone. */
export type GraphSurroundings = "view" | "page";
