/*
 * Shows the workspace as a graph and ties its parts together. GraphView waits for a snapshot;
 * OpenGraph then builds the whole link graph with the filters, narrows it to what lies around the
 * centre in local mode, and searches in the result. The canvas draws that and hands back its
 * controls, through which the search, the bar and the keys move the camera. Mode, depth, panel,
 * filters and settings sit in useStored, so what is kept there outlasts the view.
 */
import { type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from "react";
import { eventCombos } from "../../../ui/shortcuts/keyCombos.ts";
import type { AddonContext, AddonViewProps, WorkspaceSnapshot } from "../../api/addonApi.ts";
import { useSnapshot } from "../../api/useSnapshot.ts";
import { groupSlots } from "../canvas/groupColours.ts";
import type { GraphControls } from "../graphTypes.ts";
import { GraphCanvas } from "./GraphCanvas.tsx";
import { GraphFoot } from "./GraphFoot.tsx";
import { GraphSettingsPanel } from "./GraphSettingsPanel.tsx";
import { GraphTools } from "./GraphTools.tsx";
import { openNode } from "./openNode.ts";
import { useStored } from "./storedSettings.ts";
import { useGraphSearch } from "./useGraphSearch.ts";
import { useGraphAround, useLinkGraph } from "./useLinkGraph.ts";
import "./graph.css";

/** In milliseconds: how long changes of the workspace are gathered. */
const newsPeriod = 400;
const zoomStep = 1.4;

/** What the view is opened with from a page. */
export interface GraphParams {
  page?: string;
  /** With the row that the page belongs to, in a database. */
  row?: string;
  /**
   * Without it the view opens in the mode that is stored.
   */
  mode?: "local";
}

interface GraphViewProps extends AddonViewProps<GraphParams> {
  context: AddonContext;
}

/** How the pages of the workspace hang together, or those around one of them. */
export function GraphView(props: GraphViewProps) {
  const snapshot = useSnapshot(props.context, newsPeriod);
  if (!snapshot) return <p className="graph-note">Loading your workspace…</p>;
  // A component of its own, because its hooks need a snapshot and hooks may not come after the
  // early return above.
  return <OpenGraph {...props} snapshot={snapshot} />;
}

/** The node that "This page" is about. */
function centreOf(
  { workspace, currentPageId }: WorkspaceSnapshot,
  { page, row }: GraphParams,
): string | null {
  // The page only has to exist; with a row, the row's record is the centre instead. A page that
  // the workspace does not have gives way to the current one.
  if (page && workspace.pages[page]) return row ? `record:${row}` : `page:${page}`;
  return workspace.pages[currentPageId] ? `page:${currentPageId}` : null;
}

/**
 * One shared object, as OpenGraph compares params by identity: a fresh {} for each render would
 * look like new params each time and set state without end.
 */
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
  const [asked, setAsked] = useState(noParams);
  // New params switch the mode while rendering, so React starts over before the old mode is drawn.
  // Only show is called here; writing to the storage is a side effect and waits for the effect
  // below. As asked starts with noParams, params given on opening count as new too.
  if (asked !== params) {
    setAsked(params);
    if (params.mode === "local") view.show({ mode: "local" });
  }
  const frame = useRef<HTMLDivElement>(null);
  const search = useRef<HTMLInputElement>(null);
  const [controls, setControls] = useState<GraphControls | null>(null);
  const [branch, setBranch] = useState<string | null>(null);
  // Keys are heard on the frame, so they work only while the focus is somewhere inside it.
  useEffect(() => frame.current?.focus({ preventScroll: true }), []);
  // An effect event sees the latest view without being a dependency. Were view one, the effect
  // would run after each render and put the mode back to local as soon as somebody chose
  // everything.
  const keepMode = useEffectEvent((mode: "local") => view.keep({ mode }));
  useEffect(() => {
    if (params.mode) keepMode(params.mode);
  }, [params.mode]);

  const { mode, depth, panel } = view.value;
  const centre = centreOf(snapshot, params);
  // Local mode can be set while there is no page to be its centre; the canvas is then told that it
  // shows no surroundings.
  const isAround = mode === "local" && centre !== null;
  const whole = useLinkGraph(snapshot, filters.value, true);
  const graph = useGraphAround(whole, isAround ? centre : null, depth);
  // Taken from the whole graph and not from the part on show, so that the slots don't depend on
  // which page is in the middle.
  const slots = groupSlots(whole?.nodes ?? []);
  const {
    words,
    setWords,
    found,
    steps,
    onKey: onSearchKey,
  } = useGraphSearch(graph, {
    show: (node) => controls?.focus(node.id),
    open: (node, newTab) => openNode(context, node, newTab),
  });
  // Words in the search go before a chosen branch. The branch marks its nodes only while the field
  // is blank, and only in global mode, where the legend is.
  const inBranch = branch && mode === "global" ? graph?.nodes.filter(({ group }) => group === branch) : [];
  const matches = new Set((words.trim() ? found : inBranch)?.map(({ id }) => id));

  // The panel may take the focused element away with it, so the focus returns to the frame;
  // otherwise the next Escape would not arrive here.
  const closePanel = () => {
    view.keep({ panel: false });
    frame.current?.focus({ preventScroll: true });
  };
  const setMode = (next: typeof mode) => view.keep({ mode: next });
  const goToCentre = () => centre && controls?.focus(centre);
  // Selects the old words, so that typing replaces them.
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
    // Each press takes back one thing: the words, then the branch, then the panel, and at last the
    // view itself. This comes before the check for fields, so it works from the search too.
    if (event.key === "Escape") {
      event.preventDefault();
      event.stopPropagation();
      if (words) setWords("");
      else if (branch) setBranch(null);
      else if (panel) closePanel();
      else close();
      return;
    }
    // One press can have several combos, and the first that has an action counts. Only own names
    // are looked up, so nothing inherited from Object.prototype can match.
    const combo = eventCombos(event.nativeEvent).find((one) => Object.hasOwn(keys, one));
    const act = combo && keys[combo];
    // Fields have letters for themselves; Ctrl+F would find something on the page behind the graph.
    const isField = (event.target as Element).closest("input, [role=switch]") !== null;
    // A press without an action here keeps its default and goes on to whatever listens further
    // out. Switches count as fields.
    if (!act || (isField && combo !== "Mod+F")) return;
    event.preventDefault();
    event.stopPropagation();
    act();
  };

  // Only after the hooks, which have to run in the same number for each render.
  if (!graph) return null;
  return (
    <div ref={frame} className="graph" tabIndex={-1} onKeyDown={onKey}>
      <GraphCanvas
        key={isAround ? centre : "all"}
        {...{ context, snapshot, graph, slots, theme, centre, isAround, matches }}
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
        {...{ graph, slots, theme, branch }}
        pages={snapshot.workspace.pages}
        hasLegend={mode === "global"}
        onBranch={setBranch}
      />
      {panel && <GraphSettingsPanel settings={settings} filters={filters} onClose={closePanel} />}
    </div>
  );
}
