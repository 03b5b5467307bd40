import { localize } from "../../../i18n/localize.ts";
import type { GraphNode } from "../../../model/graph/linkGraph.ts";
import type { Time } from "../../../model/records.ts";
import { writtenName } from "../canvas/nodeLabel.ts";
import type { ScreenPoint } from "../graphTypes.ts";
import { graphTimeAgo } from "./graphTimeAgo.ts";

const kindLabels: Record<Exclude<GraphNode["kind"], "record">, string> = {
  page: "Page",
  database: "Database",
  person: "Person",
  date: "Date",
  web: "Website",
};

/** Voices are recorded, too: other languages have another word for that, and look this one up by its place. */
const recordLabel = () => localize("{0}Record", "");

/** In pixels: the widest card, its distance from the node, and the room it keeps below. */
const [widest, distance, roomBelow] = [260, 14, 140];

export interface HoveredNode extends ScreenPoint {
  node: GraphNode;
  radius: number;
  /** Within which the card stays. */
  bounds: { width: number; height: number };
}

interface GraphHoverCardProps extends HoveredNode {
  editedAt: Time | undefined;
}

/** Says what a node is, beside it. */
export function GraphHoverCard({ node, x, y, radius, editedAt, bounds }: GraphHoverCardProps) {
  const beside = radius + distance;
  const { label, icon, path, inbound, outbound, pageId } = node;
  const kind = [
    node.kind === "record" ? recordLabel() : kindLabels[node.kind],
    node.daily && "Daily note",
    node.locked && "Locked",
  ].filter(Boolean);
  return (
    <div
      className="graph-card"
      role="tooltip"
      style={{
        top: Math.min(Math.max(8, y - 30), bounds.height - roomBelow),
        ...(x + widest > bounds.width ? { right: bounds.width - x + beside } : { left: x + beside }),
      }}
    >
      <p className="graph-card-kind">
        {kind.map((word) => (
          <span key={String(word)}>{word}</span>
        ))}
      </p>
      <strong dir="auto">{[icon, writtenName(label)].filter(Boolean).join(" ")}</strong>
      {path.length > 0 && <p dir="auto">{path.map(writtenName).join(" › ")}</p>}
      <p className="graph-card-facts">
        <span>{`${inbound} in`}</span>
        <span>{`${outbound} out`}</span>
        {node.kind === "page" && editedAt !== undefined && <span>{`Edited ${graphTimeAgo(editedAt)}`}</span>}
      </p>
      <p className="graph-card-hint">
        {pageId ? "Click to open · Ctrl+click for a new tab" : "Click to center"}
      </p>
    </div>
  );
}
