/*
 * Ties a GraphRenderer, which draws on a canvas by itself, to React. One renderer is made per
 * mount and put into state, and the effects that pass on graph, settings, theme and matches run
 * once it is there. Its callbacks go through effect events, so they see the latest props although
 * the renderer is never made again. Positions are stored when the layout rests and on unmount, but
 * only for the whole workspace.
 */
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import type { GraphNode, LinkGraph } from "../../../model/graph/linkGraph.ts";
import type { AddonContext, AddonTheme, WorkspaceSnapshot } from "../../api/addonApi.ts";
import { GraphRenderer } from "../canvas/GraphRenderer.ts";
import type { GroupSlots } from "../canvas/groupColours.ts";
import type { GraphControls, GraphSettings, GraphSurroundings } from "../graphTypes.ts";
import { GraphHoverCard, type HoveredNode } from "./GraphHoverCard.tsx";
import { readGraphTheme } from "./graphTheme.ts";
import { hasSameShape } from "./hasSameShape.ts";
import { openNode } from "./openNode.ts";
import { keepLayout, layoutKey, readLayout } from "./storedLayouts.ts";

interface GraphCanvasProps {
  context: AddonContext;
  snapshot: WorkspaceSnapshot;
  graph: LinkGraph;
  /** Of the whole graph: a branch keeps its colour wherever it is shown. */
  slots: GroupSlots;
  settings: GraphSettings;
  theme: AddonTheme;
  surroundings: GraphSurroundings;
  /** The node that is marked. */
  centre: string | null;
  /** Only what lies around that node is shown, and not the whole workspace, whose layout is kept. */
  isAround: boolean;
  /** What stands out among the others. */
  matches?: ReadonlySet<string> | null;
  /** Hands over what moves the camera. */
  onReady?(controls: GraphControls): void;
  onWheelHint?(): void;
}

/** Draws a graph that fills the element around it, with a card beside the node under the pointer. */
export function GraphCanvas(props: GraphCanvasProps) {
  const {
    context,
    snapshot,
    graph,
    slots,
    settings,
    theme,
    surroundings,
    centre,
    isAround,
    matches = null,
  } = props;
  const canvas = useRef<HTMLCanvasElement>(null);
  const [renderer, setRenderer] = useState<GraphRenderer | null>(null);
  // The graph that the renderer was given last; null means that none has been shown yet. A ref, as
  // a change of it needs no new render.
  const shown = useRef<LinkGraph>(null);
  const [hovered, setHovered] = useState<HoveredNode | null>(null);

  // Null turns off both reading and storing, so a graph around one node never overwrites the
  // layout of the whole workspace.
  const key = isAround ? null : layoutKey(snapshot.workspace);
  const storeLayout = useEffectEvent((of: GraphRenderer) => {
    if (key && of.hasMoved) keepLayout(context, key, of.positions());
  });
  // The centre of a graph around it is not opened, only brought into view. The camera also moves
  // to a node that openNode reports as not opened.
  const open = useEffectEvent((node: GraphNode, newTab: boolean, controls: GraphControls) => {
    if (isAround && node.id === centre) controls.focus(node.id);
    else if (!openNode(context, node, newTab)) controls.focus(node.id, 1.2);
  });
  const hint = useEffectEvent(() => props.onWheelHint?.());

  const begin = useEffectEvent((element: HTMLCanvasElement) => {
    // Kept beside the renderer and not in state: its callbacks need the current node at once,
    // between renders.
    let pointedAt: GraphNode | null = null;
    const placeCard = () => {
      // `made` is declared further down, so this may first run with a node after the constructor
      // has returned.
      const place = pointedAt && made.nodeScreen(pointedAt.id);
      const { clientWidth: width, clientHeight: height } = element;
      // Without a node, or without a place for it on the screen, this becomes null and the card
      // goes away.
      setHovered(pointedAt && place && { node: pointedAt, ...place, bounds: { width, height } });
    };
    const made: GraphRenderer = new GraphRenderer(
      element,
      settings,
      readGraphTheme(theme),
      {
        onOpen: (node, { newTab }) => open(node, newTab, made),
        onHover(node) {
          pointedAt = node;
          placeCard();
        },
        // When the view moves, the node moves under the card, so the card is placed again; with no
        // node pointed at, no state is touched.
        onViewChange: () => pointedAt && placeCard(),
        onRest: () => storeLayout(made),
        onWheelHint: () => hint(),
      },
      surroundings,
    );
    setRenderer(made);
    props.onReady?.(made);
    return made;
  });
  // The empty list keeps one renderer for the life of the canvas. On unmount the layout is stored
  // before destroy, as the positions are read from the renderer.
  useLayoutEffect(() => {
    if (!canvas.current) return;
    const made = begin(canvas.current);
    return () => {
      storeLayout(made);
      made.destroy();
    };
  }, []);

  const show = useEffectEvent((on: GraphRenderer, next: LinkGraph) => {
    const last = shown.current;
    shown.current = next;
    // With the same shape only the data is replaced, and setGraph, with its positions and pinning,
    // is left out.
    if (last && hasSameShape(last, next)) return on.updateData(next);
    // Stored positions serve only the first graph; later ones are set without them.
    const positions = key && !last ? readLayout(context, key) : undefined;
    on.setGraph(next, { centre, pinCentre: isAround, slots, positions });
    // Another depth brings other nodes, so the camera fits them again. The first graph and the
    // whole workspace are not refitted here.
    if (last && isAround) on.fit();
  });
  // On the first pass the renderer is still null; setting it in the layout effect above renders
  // again before the browser paints, and then the graph is shown.
  useLayoutEffect(() => {
    if (renderer) show(renderer, graph);
  }, [renderer, graph]);
  useEffect(() => renderer?.setSettings(settings), [renderer, settings]);
  useEffect(() => renderer?.setTheme(readGraphTheme(theme)), [renderer, theme]);
  useEffect(() => renderer?.setMatches(matches), [renderer, matches]);

  return (
    <>
      <div className="graph-canvas" aria-hidden="true" data-navigates="">
        <canvas ref={canvas} />
      </div>
      {hovered && (
        <GraphHoverCard
          {...hovered}
          editedAt={snapshot.workspace.pages[hovered.node.pageId ?? ""]?.updatedAt}
        />
      )}
    </>
  );
}
