import type { GraphNode } from "../../../model/graph/linkGraph.ts";
import type { SceneNode } from "./scene.ts";

const longest = 34;

const letters = new Intl.Segmenter(undefined, { granularity: "grapheme" });

/** A long name ends early, and never in half a sign. */
export function labelText({ label, icon }: Pick<GraphNode, "label" | "icon">): string {
  let text = label;
  if (label.length > longest) {
    const signs = Array.from(letters.segment(label), ({ segment }) => segment);
    if (signs.length > longest) text = `${signs.slice(0, longest - 1).join("")}…`;
  }
  return icon ? `${icon} ${text}` : text;
}

const rightToLeft = /^\P{L}*[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/u;

/** What is written below a node; measuring takes its time, and happens once. */
export function labelOf(node: SceneNode, context: CanvasRenderingContext2D): NonNullable<SceneNode["label"]> {
  if (node.label) return node.label;
  const text = labelText(node.data);
  const halfWidth = context.measureText(text).width / 2;
  node.label = { text, halfWidth, direction: rightToLeft.test(text) ? "rtl" : "ltr" };
  return node.label;
}
