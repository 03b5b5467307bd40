import type { GraphLink } from "../../model/graph/linkGraph.ts";

interface EdgeStyle {
  /** How long the layout makes such links, against others. */
  length: number;
  alpha: number;
  /** Pixels of line and of gap; none: a whole line. */
  dash: readonly number[];
}

export const edgeStyles: Record<GraphLink["kind"], EdgeStyle> = {
  child: { length: 0.8, alpha: 0.55, dash: [] },
  link: { length: 1.15, alpha: 0.85, dash: [] },
  database: { length: 0.7, alpha: 0.6, dash: [] },
  record: { length: 0.55, alpha: 0.4, dash: [] },
  relation: { length: 1.3, alpha: 0.75, dash: [5, 4] },
  person: { length: 1, alpha: 0.45, dash: [1.5, 3] },
  date: { length: 1, alpha: 0.45, dash: [1.5, 3] },
  web: { length: 1.1, alpha: 0.4, dash: [1.5, 3] },
};

export const edgeKinds = Object.keys(edgeStyles) as GraphLink["kind"][];
