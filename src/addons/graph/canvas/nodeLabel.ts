import { localize } from "../../../i18n/localize.ts";
import type { GraphNode } from "../../../model/graph/linkGraph.ts";
import { letterDirection } from "../../../model/text/textDirection.ts";
import type { SceneNode } from "./scene.ts";

const longest = 34;

const letters = new Intl.Segmenter(undefined, { granularity: "grapheme" });

/** What stands for a missing name; on a canvas nothing is translated by itself. */
const placeholders = new Set(["Untitled", "Untitled database", "Someone"]);

/** What is called so, or how the interface calls what has no name. */
export const writtenName = (label: string): string => (placeholders.has(label) ? localize(label) : label);

/** A long name ends early, and never in half a sign. */
export function labelText({ label, icon }: Pick<GraphNode, "label" | "icon">): string {
  let text = writtenName(label);
  if (label.length > longest) {
    const signs = Array.from(letters.segment(label), ({ segment }) => segment);
    if (signs.length > longest) text = `${signs.slice(0, longest - 1).join("")}…`;
  }
  return icon ? `${icon} ${text}` : text;
}

/** What is written below a node; measuring takes its time, and happens once. */
export function labelOf(node: SceneNode, context: CanvasRenderingContext2D): NonNullable<SceneNode["label"]> {
  if (node.label) return node.label;
  const text = labelText(node.data);
  const halfWidth = context.measureText(text).width / 2;
  node.label = { text, halfWidth, direction: letterDirection(text) ?? "ltr" };
  return node.label;
}
