import { useEffect, useMemo, useRef, useState } from "react";
import { givesSameGraph } from "../../../model/graph/givesSameGraph.ts";
import { graphNeighbourhood } from "../../../model/graph/graphNeighbourhood.ts";
import { buildLinkGraph, type GraphFilters, type LinkGraph } from "../../../model/graph/linkGraph.ts";
import type { Workspace } from "../../../model/records.ts";
import type { WorkspaceSnapshot } from "../../api/addonApi.ts";
import { whenIdle } from "../../api/whenIdle.ts";

/** In milliseconds: whoever writes has paused for so long before a graph is made anew. */
const pause = 700;

interface Made {
  workspace: Workspace;
  people: WorkspaceSnapshot["people"];
  filters: string;
  graph: LinkGraph;
}

/** The latest, for the view and all blocks: making one of thousands of pages takes its time. */
let latest: Made | undefined;

/** The graph that was made last, while it still shows what there is. */
function knownGraph({ workspace, people }: WorkspaceSnapshot, filters: GraphFilters): LinkGraph | undefined {
  const isKnown =
    latest?.filters === JSON.stringify(filters) &&
    (latest.people === people || !filters.person) &&
    (latest.workspace === workspace || givesSameGraph(latest.workspace, workspace));
  if (!latest || !isKnown) return undefined;
  latest.workspace = workspace;
  return latest.graph;
}

function graphOf(snapshot: WorkspaceSnapshot, filters: GraphFilters): LinkGraph {
  const known = knownGraph(snapshot, filters);
  if (known) return known;
  const { workspace, people } = snapshot;
  const graph = buildLinkGraph(workspace, people, filters);
  latest = { workspace, people, filters: JSON.stringify(filters), graph };
  return graph;
}

/**
 * What hangs together in a workspace. The same object as long as it would look the same: people may be writing. The
 * view has its graph at once, and blocks in an idle moment; until then there is none.
 */
export function useLinkGraph(
  snapshot: WorkspaceSnapshot | null,
  filters: GraphFilters,
  isUrgent: boolean,
): LinkGraph | undefined {
  const [graph, setGraph] = useState(
    () => snapshot && (isUrgent ? graphOf(snapshot, filters) : knownGraph(snapshot, filters)),
  );
  const shown = useRef({ snapshot, filters });
  useEffect(() => {
    if (!snapshot) return;
    const isEdited = shown.current.snapshot !== null && shown.current.snapshot !== snapshot;
    shown.current = { snapshot, filters };
    const known = knownGraph(snapshot, filters);
    if (known || (isUrgent && !isEdited)) {
      setGraph(known ?? graphOf(snapshot, filters));
      return;
    }
    let callOff = () => clearTimeout(timer);
    const timer = setTimeout(
      () => {
        callOff = whenIdle(() => setGraph(graphOf(snapshot, filters)));
      },
      isEdited ? pause : 0,
    );
    return () => callOff();
  }, [snapshot, filters, isUrgent]);
  return graph ?? undefined;
}

/** The part of a graph around one node; all of it without one. */
export const useGraphAround = (graph: LinkGraph | undefined, centre: string | null, depth: number) =>
  useMemo(
    () => (graph && centre !== null ? graphNeighbourhood(graph, centre, depth) : graph),
    [graph, centre, depth],
  );
