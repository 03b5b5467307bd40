import { X } from "lucide-react";
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import type { Workspace } from "../../model/records.ts";
import { foldedText } from "../../model/searchFolding.ts";
import { isCovered, useHeldFocus } from "../../ui/focus.ts";
import { IconButton } from "../../ui/IconButton.tsx";
import { useLayer } from "../../ui/layers.ts";
import { screenLength } from "../../ui/screenLength.ts";
import { isImeKey } from "../../ui/shortcuts/keyCombos.ts";
import { matchesShortcut } from "../../ui/shortcuts/shortcutOverrides.ts";
import { useKeyboardEdge } from "../../ui/useKeyboardEdge.ts";
import { layoutMap, type MapLayout, type MapNode } from "./layoutMap.ts";
import { closestZoom } from "./MapCamera.ts";
import { MapDrawing } from "./MapDrawing.tsx";
import { type Bridge, findBridges, nearestInDirection } from "./mapGeometry.ts";
import { useMapCamera, viewOf } from "./useMapCamera.ts";
import { useMapPointer } from "./useMapPointer.ts";
import "../../ui/fields/fields.css";
import "./zenMap.css";

export interface ZenMapProps {
  workspace: Workspace;
  /** The page being written. */
  pageId: string;
  /** Opens another page; the map has left the screen by then. */
  onOpen(pageId: string): void;
  /** Back to the page being written. */
  onClose(): void;
}

const directions: Record<string, readonly [dx: number, dy: number]> = {
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
};

interface DrawnMap extends MapLayout {
  nodesById: ReadonlyMap<string, MapNode>;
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
export function ZenMap(props: ZenMapProps) {
  const { workspace } = props;
  const { nodes, rings } = layoutMap(workspace.pages, workspace.rootPageIds);
  const nodesById = new Map(nodes.map((node) => [node.id, node]));
  // Drawn by a component of its own: pointing at a page does not make the map anew.
  return <OpenMap {...props} map={{ nodes, rings, nodesById, bridges: findBridges(workspace, nodesById) }} />;
}

function OpenMap({ workspace, pageId, onOpen, onClose, map }: ZenMapProps & { map: DrawnMap }) {
  const { nodes, nodesById } = map;

  const [query, setQuery] = useState("");
  const wanted = foldedText(query.trim());
  /** Together with the search during which it was selected. */
  const [{ selectedId, search }, setSelected] = useState({ selectedId: pageId, search: "" });
  const select = (id: string) => {
    // Pointing at a page says so with every move.
    if (id !== selectedId || wanted !== search) setSelected({ selectedId: id, search: wanted });
  };
  /** Where it leads to, while the map goes away. */
  const [leaving, setLeaving] = useState<"back" | "on">();
  const selected = nodesById.get(selectedId);

  const matchesFor = (text: string) =>
    text ? nodes.filter(({ title }) => foldedText(title).includes(text)) : null;
  const matches = matchesFor(wanted);

  const dialog = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLInputElement>(null);
  const keyboard = useKeyboardEdge();
  useHeldFocus(dialog);

  const view = useMapCamera(map, nodesById.get(pageId));
  const { area, drawing, camera } = view;
  useLayoutEffect(() => {
    // On a phone the keyboard would cover half of the map before anybody wants to type.
    if (window.matchMedia("(pointer: coarse)").matches) dialog.current?.focus();
  }, []);

  const show = (node: MapNode) => {
    select(node.id);
    camera.moveTo(viewOf(node, Math.max(camera.view.k, 0.8)), 420);
  };
  const showFirstMatch = useEffectEvent(() => {
    const [first] = matches ?? [];
    if (first && !leaving) show(first);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another search or another map has another first match
  useEffect(() => showFirstMatch(), [wanted, map]);

  const sortNames = useEffectEvent(view.sortNames);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the marks of pages decide which names matter
  useEffect(() => sortNames(), [selectedId, wanted, map]);

  const leave = (chosenId = pageId) => {
    if (leaving) return;
    const isOther = chosenId !== pageId;
    setLeaving(isOther ? "on" : "back");
    const then = () => (isOther ? onOpen(chosenId) : onClose());
    const target = nodesById.get(chosenId);
    if (target) camera.moveTo(viewOf(target, closestZoom), 460, then);
    else then();
  };
  useLayer(() => (query ? setQuery("") : leave()));

  /** Answers whether the key was for the map. */
  const onKey = useEffectEvent((event: KeyboardEvent): boolean => {
    if (leaving) return true;
    if (isImeKey(event) || (dialog.current && isCovered(dialog.current))) return false;
    if (matchesShortcut(event, "zenMap")) {
      leave();
      return true;
    }
    const isOnButton = event.target instanceof HTMLButtonElement;
    if (event.key === "Enter" && !isOnButton) {
      // Enter may come before the first match of the last letters is selected.
      const typed = foldedText(field.current?.value.trim() ?? "");
      const found = matchesFor(typed);
      if (found?.length !== 0) leave(found && typed !== search ? found[0]?.id : selectedId);
      return true;
    }
    const isHeld = event.ctrlKey || event.metaKey || event.altKey;
    const direction = directions[event.key];
    const isInText = query !== "" && direction?.[0] !== 0;
    if (!direction || isInText || isHeld || event.shiftKey) {
      // Whoever types wants to search, wherever the focus is.
      if (event.key.length === 1 && event.key !== " " && !isHeld) field.current?.focus();
      return false;
    }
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
    view,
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
      className="zen-map"
      data-leaving={leaving}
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
          ref={field}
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
