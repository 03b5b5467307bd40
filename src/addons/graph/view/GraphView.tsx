import { type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from "react";
import { graphNeighbourhood } from "../../../model/graph/graphNeighbourhood.ts";
import type { GraphNode } from "../../../model/graph/linkGraph.ts";
import { eventCombos } from "../../../ui/shortcuts/keyCombos.ts";
import type { AddonContext, AddonViewProps, WorkspaceSnapshot } from "../../api/addonApi.ts";
import { useSnapshot } from "../../api/useSnapshot.ts";
import type { GraphControls } from "../graphTypes.ts";
import { findNodes } from "./findNodes.ts";
import { GraphCanvas } from "./GraphCanvas.tsx";
import { GraphFoot } from "./GraphFoot.tsx";
import { GraphSettingsPanel } from "./GraphSettingsPanel.tsx";
import { GraphTools } from "./GraphTools.tsx";
import { openNode } from "./openNode.ts";
import { useStored } from "./storedSettings.ts";
import { useLinkGraph } from "./useLinkGraph.ts";
import "./graph.css";

/** In milliseconds: how long changes of the workspace are gathered. */
const newsPeriod = 400;
const zoomStep = 1.4;

/** What the view is opened with from a page. */
export interface GraphParams {
  page?: string;
  /** With the row that the page belongs to, in a database. */
  row?: string;
  mode?: "local";
}

interface GraphViewProps extends AddonViewProps<GraphParams> {
  context: AddonContext;
}

/** How the pages of the workspace hang together, or those around one of them. */
export function GraphView(props: GraphViewProps) {
  const snapshot = useSnapshot(props.context, newsPeriod);
  if (!snapshot) return <p className="graph-note">Loading your workspace…</p>;
  return <OpenGraph {...props} snapshot={snapshot} />;
}

/** The node that "This page" is about. */
function centreOf(
  { workspace, currentPageId }: WorkspaceSnapshot,
  { page, row }: GraphParams,
): string | null {
  if (page && workspace.pages[page]) return row ? `record:${row}` : `page:${page}`;
  return workspace.pages[currentPageId] ? `page:${currentPageId}` : null;
}

const noParams: GraphParams = {};

function OpenGraph({
  context,
  snapshot,
  params = noParams,
  theme,
  close,
}: GraphViewProps & { snapshot: WorkspaceSnapshot }) {
  const settings = useStored(context, "settings");
  const filters = useStored(context, "filters");
  const view = useStored(context, "view");
  const [asked, setAsked] = useState<GraphParams>();
  if (asked !== params) {
    setAsked(params);
    if (params.mode === "local") view.show({ mode: "local" });
  }
  const frame = useRef<HTMLDivElement>(null);
  const search = useRef<HTMLInputElement>(null);
  const [controls, setControls] = useState<GraphControls | null>(null);
  const [words, setWords] = useState("");
  const [branch, setBranch] = useState<string | null>(null);

  const { mode, depth, panel } = view.value;
  const centre = centreOf(snapshot, params);
  const isAround = mode === "local" && centre !== null;
  const whole = useLinkGraph(snapshot, filters.value, true);
  const graph = whole && isAround ? graphNeighbourhood(whole, centre, depth) : whole;

  const found = graph ? findNodes(graph, words) : [];
  const lit = words.trim()
    ? found
    : (graph?.nodes.filter(({ group }) => mode === "global" && group === branch) ?? []);
  const matches = new Set(lit.map(({ id }) => id));
  const [stepped, setStepped] = useState({ among: found, steps: 0 });
  const steps = stepped.among === found ? stepped.steps : 0;

  useEffect(() => frame.current?.focus({ preventScroll: true }), []);
  const keepMode = useEffectEvent((asked: "local") => view.keep({ mode: asked }));
  useEffect(() => {
    if (params.mode) keepMode(params.mode);
  }, [params.mode]);

  const showFound = (step: number) => {
    const node = found[(step - 1) % found.length];
    if (!node) return;
    setStepped({ among: found, steps: step });
    controls?.focus(node.id);
  };
  const onSearchKey = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    const direction = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (direction) showFound(Math.max(1, steps + direction));
    else if (event.key === "Enter" && (event.ctrlKey || event.metaKey)) openFound(true);
    // There is no other to go on to.
    else if (event.key === "Enter" && found.length === 1 && steps > 0) openFound(false);
    else if (event.key === "Enter") showFound(steps + 1);
    else return;
    event.preventDefault();
  };
  const openFound = (newTab: boolean) => {
    const node: GraphNode | undefined = found[steps % found.length];
    if (!node) return;
    setStepped({ among: found, steps: steps + 1 });
    openNode(context, node, newTab);
  };

  const setMode = (next: typeof mode) => view.keep({ mode: next });
  const goToCentre = () => centre && controls?.focus(centre);
  const findWords = () => search.current?.select();
  const keys: Readonly<Record<string, () => void>> = {
    "/": findWords,
    "Mod+F": findWords,
    F: () => controls?.fit(),
    "=": () => controls?.zoomBy(zoomStep),
    "-": () => controls?.zoomBy(1 / zoomStep),
    L: () => setMode(mode === "local" ? "global" : "local"),
    C: () => goToCentre(),
  };
  const onKey = (event: KeyboardEvent<HTMLElement>) => {
    if (event.key === "Escape") {
      event.preventDefault();
      event.stopPropagation();
      if (words) setWords("");
      else if (branch) setBranch(null);
      else if (panel) view.keep({ panel: false });
      else close();
      return;
    }
    if ((event.target as Element).closest("input, [role=switch]")) return;
    const act = eventCombos(event.nativeEvent)
      .map((combo) => keys[combo])
      .find(Boolean);
    if (!act) return;
    event.preventDefault();
    event.stopPropagation();
    act();
  };

  if (!graph) return null;
  return (
    <div ref={frame} className="graph" tabIndex={-1} onKeyDown={onKey}>
      <GraphCanvas
        key={isAround ? centre : "all"}
        {...{ context, snapshot, graph, theme, centre, isAround, matches }}
        settings={settings.value}
        surroundings="view"
        onReady={setControls}
      />
      {graph.nodes.length <= (isAround ? 1 : 0) && (
        <p className="graph-note">
          {isAround
            ? "This page has no connections yet. Mention another page with @ to link them."
            : "Nothing to show with these filters."}
        </p>
      )}
      <GraphTools
        {...{ search, words, mode, depth, controls, goToCentre, setMode }}
        found={found.length}
        step={steps}
        centreName={centre && (whole?.nodes.find(({ id }) => id === centre)?.label ?? "")}
        onWords={setWords}
        onSearchKey={onSearchKey}
        onDepth={(next) => view.keep({ depth: next })}
        isPanelOpen={panel}
        onPanel={() => view.keep({ panel: !panel })}
        zoomStep={zoomStep}
      />
      <GraphFoot
        {...{ graph, theme, branch }}
        pages={snapshot.workspace.pages}
        hasLegend={mode === "global"}
        onBranch={setBranch}
      />
      {panel && (
        <GraphSettingsPanel
          settings={settings}
          filters={filters}
          onClose={() => view.keep({ panel: false })}
        />
      )}
    </div>
  );
}
