import { X } from "lucide-react";
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import type { Workspace } from "../../model/records.ts";
import { foldedText } from "../../model/searchFolding.ts";
import { useHeldFocus } from "../../ui/focus.ts";
import { IconButton } from "../../ui/IconButton.tsx";
import { useLayer } from "../../ui/layers.ts";
import { screenLength } from "../../ui/screenLength.ts";
import { isImeKey } from "../../ui/shortcuts/keyCombos.ts";
import { matchesShortcut } from "../../ui/shortcuts/shortcutOverrides.ts";
import { useKeyboardEdge } from "../../ui/useKeyboardEdge.ts";
import { layoutPageMap, type PageMapLayout, type PageMapNode } from "./layoutPageMap.ts";
import { closestZoom, MapCamera, type MapView } from "./MapCamera.ts";
import { MapDrawing } from "./MapDrawing.tsx";
import { type Bridge, findBridges, nearestInDirection } from "./mapGeometry.ts";
import { useMapPointer } from "./useMapPointer.ts";
import "./pageMap.css";

export interface PageMapProps {
  workspace: Pick<Workspace, "pages" | "rootPageIds" | "name">;
  /** The page being written. */
  pageId: string;
  /** Opens another page; the map has left the screen by then. */
  onOpen(pageId: string): void;
  /** Back to the page being written. */
  onClose(): void;
}

/** The part of the window below the drawing, with the page's name and the search field. */
const footHeight = 170;
/** Maps of so few pages always show every name, and are seen whole at first. */
const smallMap = 40;

const directions: Record<string, readonly [dx: number, dy: number]> = {
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
};

const at = (node: PageMapNode | undefined, k: number): MapView => ({ x: node?.x ?? 0, y: node?.y ?? 0, k });

interface DrawnMap extends PageMapLayout {
  nodesById: ReadonlyMap<string, PageMapNode>;
  bridges: readonly Bridge[];
}

/** A page with those above and right below it, and those that it is linked with. */
function pagesNear(pageId: string, { nodes, nodesById, bridges }: DrawnMap): ReadonlySet<string> {
  const near = new Set([pageId]);
  for (let above = nodesById.get(pageId); above; above = nodesById.get(above.parentId ?? ""))
    near.add(above.id);
  for (const { id, parentId } of nodes) if (parentId === pageId) near.add(id);
  for (const { a, b } of bridges) {
    if (a.id === pageId) near.add(b.id);
    if (b.id === pageId) near.add(a.id);
  }
  return near;
}

/** A drawing of all pages and the links between them, over the page being written. */
export function PageMap(props: PageMapProps) {
  const { pages, rootPageIds } = props.workspace;
  const { nodes, rings } = layoutPageMap(pages, rootPageIds);
  const nodesById = new Map(nodes.map((node) => [node.id, node]));
  // Drawn by a component of its own: pointing at a page does not make the map anew.
  return <OpenMap {...props} map={{ nodes, rings, nodesById, bridges: findBridges({ pages }, nodesById) }} />;
}

function OpenMap({ workspace, pageId, onOpen, onClose, map }: PageMapProps & { map: DrawnMap }) {
  const { nodes, rings, nodesById } = map;

  const [selectedId, select] = useState(pageId);
  const [query, setQuery] = useState("");
  const [isLeaving, setLeaving] = useState(false);
  const selected = nodesById.get(selectedId);

  const wanted = foldedText(query.trim());
  const matches = wanted ? nodes.filter(({ title }) => foldedText(title).includes(wanted)) : null;

  const dialog = useRef<HTMLDivElement>(null);
  const area = useRef<HTMLDivElement>(null);
  const drawing = useRef<SVGGElement>(null);
  const size = useRef({ width: 0, height: 0 });
  /** Until a large map has come to rest. */
  const resting = useRef<ReturnType<typeof setTimeout>>(undefined);
  const keyboard = useKeyboardEdge();
  useHeldFocus(dialog);

  const isSmall = nodes.length <= smallMap;
  const middle = () => [size.current.width / 2, (size.current.height - footHeight) / 2] as const;
  const fitZoom = () => {
    const [x, y] = middle();
    return (0.92 * Math.min(x, y)) / ((rings.at(-1) ?? 0) + 80);
  };
  const apply = useEffectEvent(({ x, y, k }: MapView) => {
    const [middleX, middleY] = middle();
    drawing.current?.setAttribute(
      "transform",
      `translate(${middleX - x * k} ${middleY - y * k}) scale(${k})`,
    );
    area.current?.style.setProperty("--mark-scale", String(1 / k));
    if (!area.current) return;
    const { dataset } = area.current;
    dataset.names = isSmall || k >= 1 ? "all" : k >= 0.5 ? "most" : "few";
    if (isSmall) return;
    dataset.moving = "true";
    clearTimeout(resting.current);
    resting.current = setTimeout(() => delete dataset.moving, 150);
  });
  const [camera] = useState(() => new MapCamera((view) => apply(view)));

  const begin = useEffectEvent(() => {
    const here = nodesById.get(pageId);
    camera.show(at(here, closestZoom));
    const fit = fitZoom();
    camera.moveTo(fit >= 0.6 || isSmall ? at(undefined, Math.min(1, fit)) : at(here, 0.7), 760);
  });
  useLayoutEffect(() => {
    const element = area.current;
    if (!element) return;
    // On a phone the keyboard would cover half of the map before anybody wants to type.
    if (window.matchMedia("(pointer: coarse)").matches) dialog.current?.focus();
    const measure = () => {
      size.current = { width: element.clientWidth, height: element.clientHeight };
    };
    measure();
    begin();
    const resized = new ResizeObserver(() => {
      measure();
      camera.show(camera.view);
    });
    resized.observe(element);
    return () => {
      resized.disconnect();
      camera.stop();
      clearTimeout(resting.current);
    };
  }, [camera]);

  const show = (node: PageMapNode) => {
    select(node.id);
    camera.moveTo(at(node, Math.max(camera.view.k, 0.8)), 420);
  };
  const showFirstMatch = useEffectEvent(() => {
    const [first] = matches ?? [];
    if (first && !isLeaving) show(first);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another search or another map has another first match
  useEffect(() => showFirstMatch(), [wanted, map]);

  const leave = (chosenId?: string) => {
    if (isLeaving) return;
    setLeaving(true);
    const then = () => (chosenId && chosenId !== pageId ? onOpen(chosenId) : onClose());
    const target = nodesById.get(chosenId ?? pageId);
    if (target) camera.moveTo(at(target, closestZoom), 460, then);
    else then();
  };
  useLayer(() => (query ? setQuery("") : leave()));

  /** Answers whether the key was for the map. */
  const onKey = useEffectEvent((event: KeyboardEvent): boolean => {
    if (isImeKey(event)) return false;
    if (matchesShortcut(event, "zenMap")) {
      leave();
      return true;
    }
    const isOnButton = event.target instanceof HTMLButtonElement;
    if (event.key === "Enter" && !isOnButton) {
      if (matches?.length !== 0) leave(selectedId);
      return true;
    }
    const direction = directions[event.key];
    const isInText = query !== "" && direction?.[0] !== 0;
    if (!direction || isInText || event.ctrlKey || event.metaKey || event.altKey || event.shiftKey)
      return false;
    const next = selected && nearestInDirection(nodes, selected, ...direction);
    if (next) show(next);
    return true;
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => {
      if (!onKey(event)) return;
      event.preventDefault();
      event.stopPropagation();
    };
    window.addEventListener("keydown", listener, true);
    return () => window.removeEventListener("keydown", listener, true);
  }, []);

  const pointer = useMapPointer({
    area,
    camera,
    middle,
    leastZoom: () => fitZoom() * 0.8,
    onPoint: select,
    onPick: leave,
  });

  return createPortal(
    <div
      ref={dialog}
      role="dialog"
      aria-modal="true"
      aria-label="Map of your pages"
      tabIndex={-1}
      className={isLeaving ? "zen-map leaving" : "zen-map"}
    >
      <div ref={area} className="map-area" translate="no" role="presentation" {...pointer}>
        <MapDrawing
          ref={drawing}
          {...map}
          workspaceName={workspace.name}
          marks={{
            here: pageId,
            selected: selectedId,
            near: pagesNear(selectedId, map),
            matches: matches && new Set(matches.map(({ id }) => id)),
          }}
        />
      </div>
      <IconButton
        icon={X}
        label="Close map"
        data-tip="Close map (Esc)"
        className="map-close"
        onClick={() => leave()}
      />
      <div className="map-foot" style={{ insetBlockEnd: screenLength(keyboard) }}>
        <div className="map-card" aria-live="polite">
          {selected && selected.path.length > 0 && (
            <p className="map-card-path" dir="auto">
              {selected.path.join(" / ")}
            </p>
          )}
          {selected && (
            <p className="map-card-title" dir="auto">
              {selected.title}
            </p>
          )}
        </div>
        <input
          className="text-field map-query"
          dir="auto"
          aria-label="Go to a page"
          placeholder="Go to a page…"
          value={query}
          onChange={(event) => setQuery(event.target.value)}
        />
        {matches?.length === 0 ? (
          <p className="map-hint" role="status">
            No page by that name
          </p>
        ) : (
          <p className="map-hint map-keys">Arrows walk · Enter opens · Scroll zooms · Esc returns</p>
        )}
      </div>
    </div>,
    document.body,
  );
}
