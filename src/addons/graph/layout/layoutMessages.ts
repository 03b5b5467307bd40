import type { GraphSettings } from "../graphTypes.ts";

/** A graph on its way to the worker: nodes are numbers there. */
export interface SentGraph {
  /** The place of each node in the graph before, or -1: who was there goes on from where they are. */
  before: Int32Array;
  /** Where new nodes begin: x and y of each. */
  starts: Float32Array;
  radii: Float32Array;
  groups: Int32Array;
  /** The two ends of each link. */
  ends: Int32Array;
  lengths: Float32Array;
  /** The node that is held in the middle, or -1. */
  pinned: number;
}

/** What a layout is asked for. */
export type LayoutRequest =
  /** With `isSettled` nothing is told before the layout is at rest. */
  | { type: "show"; graph: SentGraph; settings: GraphSettings; heat: number; isSettled: boolean }
  | { type: "settings"; settings: GraphSettings; radii: Float32Array; heat: number }
  /** Moves the nodes for a while, and changes nothing else. */
  | { type: "warm"; heat: number }
  /** Somebody drags a node, and lets it go. */
  | { type: "hold"; node: number; x: number; y: number }
  | { type: "release" }
  /** Nobody sees the graph: it waits. */
  | { type: "pause"; isPaused: boolean }
  | { type: "end" };

/** Where all nodes of a graph are by now. */
export interface LayoutState {
  /** The number of the graph that was shown: an older one has other nodes. */
  graph: number;
  places: Float32Array;
  heat: number;
}

/** One worker lays out all graphs of the window. */
export type ToWorker = LayoutRequest & { layout: number };
export type FromWorker = LayoutState & { layout: number };
