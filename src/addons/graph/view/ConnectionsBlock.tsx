/*
 * Draws a map of what surrounds one page or record, as a block of adjustable height. A snapshot of
 * the workspace becomes the whole link graph, that is cut down to the nodes within a chosen depth
 * of the centre, and the result goes to GraphCanvas. Depth and height come from the block and are
 * changed through onChange, while a drag in progress and the zoom hint live in component state.
 */
import { Maximize2 } from "lucide-react";
import { useEffect, useState } from "react";
import { IconButton } from "../../../ui/IconButton.tsx";
import type { AddonBlockProps, AddonContext } from "../../api/addonApi.ts";
import { leastHeight, ResizeStrip } from "../../api/ResizeStrip.tsx";
import { useSnapshot } from "../../api/useSnapshot.ts";
import { groupSlots } from "../canvas/groupColours.ts";
import { DepthSteps } from "./DepthSteps.tsx";
import { GraphCanvas } from "./GraphCanvas.tsx";
import type { GraphParams } from "./GraphView.tsx";
import { readStored } from "./storedSettings.ts";
import { useGraphAround, useLinkGraph } from "./useLinkGraph.ts";
import "./graph.css";

/** In milliseconds: how long changes of the workspace are gathered. */
const newsPeriod = 600;
/**
 * In milliseconds: how long the zoom hint stays after the latest scroll that asked for it.
 */
const hintTime = 1400;
const greatestDepth = 4;
const usualHeight = 340;

export interface ConnectionsData {
  /** How many steps out from the page. */
  depth?: number;
}

/**
 * Brings stored data into the range 1 to greatestDepth. Missing data gives 1, 0 gives 1 and 9
 * gives 4; a fraction such as 2.5 is not rounded but falls back to 1.
 */
const depthOf = (data: ConnectionsData | null): number => {
  const depth = data?.depth ?? 1;
  return Number.isInteger(depth) ? Math.min(greatestDepth, Math.max(1, depth)) : 1;
};

interface ConnectionsBlockProps extends AddonBlockProps<ConnectionsData> {
  context: AddonContext;
}

/** A map of what the page around it links to. */
export function ConnectionsBlock(props: ConnectionsBlockProps) {
  const { block, pageId, record, readOnly, theme, onChange, context } = props;
  const snapshot = useSnapshot(context, newsPeriod);
  // State without a setter: settings and filters are read when the block mounts and stay the same
  // until it mounts anew.
  const [settings] = useState(() => readStored(context, "settings"));
  const [filters] = useState(() => readStored(context, "filters"));
  const row = record?.rowId;
  // Node ids carry their kind as a prefix. Inside a record the record is the centre, even when a
  // page id is there too.
  const centre = row ? `record:${row}` : `page:${pageId}`;
  const depth = depthOf(block.data);
  const whole = useLinkGraph(snapshot, filters, false);
  const graph = useGraphAround(whole, centre, depth);
  // Taken from the whole graph, so that a branch keeps its colour when the depth changes which
  // nodes are shown.
  const slots = groupSlots(whole?.nodes ?? []);
  // While this is a number it overrides the block's height on screen, so a drag shows without a
  // change to the block; undefined gives way to the stored height.
  const [dragged, setDragged] = useState<number>();
  // A count and not a flag: each further hint changes the value, so the effect clears the old
  // timer and starts a new one.
  const [hints, setHints] = useState(0);
  useEffect(() => {
    if (hints === 0) return;
    const timer = setTimeout(() => setHints(0), hintTime);
    return () => clearTimeout(timer);
  }, [hints]);

  // The centre is a node of its own graph and is not counted: five nodes read as "4 pages". A
  // graph that is empty or still loading gives 0, not -1.
  const others = Math.max(0, (graph?.nodes.length ?? 0) - 1);
  const height = Math.max(leastHeight, block.height ?? usualHeight);
  return (
    <section className="connections" aria-label="Connections" style={{ blockSize: dragged ?? height }}>
      {graph && snapshot && pageId ? (
        <GraphCanvas
          {...{ context, snapshot, graph, slots, settings, theme, centre }}
          surroundings="page"
          isAround
          onWheelHint={() => setHints((count) => count + 1)}
        />
      ) : (
        <p className="graph-note">{pageId ? "Loading…" : "Connections show on a page."}</p>
      )}
      {graph && pageId && others === 0 && (
        <p className="graph-note">
          No connections yet. Link a page with @ or add a subpage, and it appears here.
        </p>
      )}
      <div className="connections-bar">
        <b>Connections</b>
        <span>{others === 1 ? "1 page" : `${others} pages`}</span>
        {!readOnly && (
          <DepthSteps
            depth={depth}
            greatest={greatestDepth}
            tip="How many steps out from this page"
            text={`${depth}`}
            onDepth={(next) => onChange((now) => ({ data: { ...now.data, depth: next } }))}
          />
        )}
        <IconButton
          icon={Maximize2}
          label="Open in the graph view"
          data-navigates=""
          onClick={() =>
            context.openView("graph", {
              page: pageId,
              ...(row && { row }),
              mode: "local",
            } satisfies GraphParams)
          }
        />
      </div>
      {hints > 0 && (
        <p className="connections-hint" role="status">
          Hold Ctrl and scroll to zoom
        </p>
      )}
      {!readOnly && (
        <ResizeStrip height={height} onDrag={setDragged} onResize={(next) => onChange({ height: next })} />
      )}
    </section>
  );
}
