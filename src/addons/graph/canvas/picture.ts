import type { GraphSettings, GraphTheme } from "../graphTypes.ts";
import type { GraphCamera } from "./GraphCamera.ts";
import type { Scene, SceneNode } from "./scene.ts";

/** All that one frame is drawn from. Lengths are pixels of the canvas. */
export interface Picture {
  scene: Scene;
  camera: GraphCamera;
  settings: GraphSettings;
  theme: GraphTheme;
  /** How many pixels of the screen one of the canvas takes. */
  ratio: number;
  time: number;
  /** The node under the pointer. */
  hovered: SceneNode | null;
  /** It and all it is linked with, while the others step back, and until they have come back. */
  highlight: ReadonlySet<SceneNode> | null;
  /** From 0 to 1: how far the others have stepped back. */
  highlightLevel: number;
  /** What a search or the legend lights up. */
  matches: ReadonlySet<string> | null;
  centre: SceneNode | null;
  /** The graph shows what lies around its centre. */
  isAroundCentre: boolean;
  pulse: { node: SceneNode; start: number } | null;
}

export const pulseTime = 1800;

export const isLit = ({ highlight, matches }: Picture, node: SceneNode): boolean =>
  highlight ? highlight.has(node) : (matches?.has(node.id) ?? false);
