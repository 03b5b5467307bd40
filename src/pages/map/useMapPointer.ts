import { type PointerEvent, useEffect, useEffectEvent, useRef } from "react";
import type { OpenCamera } from "./useMapCamera.ts";

/** A press moves the map once it has gone so far. */
const panThreshold = 4;

interface Press {
  /** Where each finger, or the mouse, was last. */
  fingers: Map<number, readonly [x: number, y: number]>;
  start: readonly [x: number, y: number];
  hasMoved: boolean;
}

interface MapPointerOptions {
  view: OpenCamera;
  /** The pointer is over a page. */
  onPoint(pageId: string): void;
  onPick(pageId: string): void;
}

const pageAt = (element: Element | null): string | undefined =>
  element?.closest<SVGElement>("[data-page-id]")?.dataset.pageId;

/** Lets the map follow the mouse and fingers: pressing and moving shifts it, wheel and pinching zoom. */
export function useMapPointer({ view, onPoint, onPick }: MapPointerOptions) {
  const { area, camera } = view;
  const press = useRef<Press | null>(null);

  /** In the pixels of the area, which are others where the interface is enlarged. */
  const placeOf = ({ clientX, clientY }: { clientX: number; clientY: number }) => {
    const element = area.current;
    const box = element?.getBoundingClientRect();
    const unit = element && box?.width ? element.clientWidth / box.width : 1;
    return [(clientX - (box?.left ?? 0)) * unit, (clientY - (box?.top ?? 0)) * unit] as const;
  };
  const zoom = (factor: number, [x, y]: readonly [number, number]) => {
    const [middleX, middleY] = view.middle();
    camera.zoom(factor, [x - middleX, y - middleY], 0.8 * view.fitZoom());
  };

  const onWheel = useEffectEvent((event: WheelEvent) => {
    event.preventDefault();
    camera.stop();
    zoom(Math.exp(-0.0016 * event.deltaY), placeOf(event));
  });
  useEffect(() => {
    const element = area.current;
    const listener = (event: WheelEvent) => onWheel(event);
    // React's own listeners may not prevent that the page zooms or scrolls.
    element?.addEventListener("wheel", listener, { passive: false });
    return () => element?.removeEventListener("wheel", listener);
  }, [area]);

  const onPointerDown = (event: PointerEvent) => {
    // The search field keeps the focus.
    event.preventDefault();
    if (event.button !== 0) return;
    camera.stop();
    event.currentTarget.setPointerCapture(event.pointerId);
    const place = placeOf(event);
    const held = press.current ?? { fingers: new Map(), start: place, hasMoved: false };
    held.fingers.set(event.pointerId, place);
    press.current = held;
  };

  const onPointerMove = (event: PointerEvent) => {
    const held = press.current;
    const before = held?.fingers.get(event.pointerId);
    if (!held || !before) {
      const pageId = pageAt(event.target as Element);
      if (pageId) onPoint(pageId);
      return;
    }
    const now = placeOf(event);
    const way = Math.hypot(now[0] - held.start[0], now[1] - held.start[1]);
    held.hasMoved = held.hasMoved || held.fingers.size > 1 || way >= panThreshold;
    if (!held.hasMoved) return;
    const [other] = [...held.fingers].filter(([id]) => id !== event.pointerId).map(([, place]) => place);
    held.fingers.set(event.pointerId, now);
    if (!other) {
      camera.pan(now[0] - before[0], now[1] - before[1]);
      return;
    }
    // Of two fingers one rests while the other moves: the map turns about the one that rests.
    const distance = (place: readonly [number, number]) =>
      Math.hypot(place[0] - other[0], place[1] - other[1]);
    zoom(distance(now) / Math.max(1, distance(before)), other);
  };

  const onPointerUp = (event: PointerEvent) => {
    const held = press.current;
    if (!held?.fingers.delete(event.pointerId) || held.fingers.size > 0) return;
    press.current = null;
    if (held.hasMoved || event.type === "pointercancel") return;
    const pageId = pageAt(document.elementFromPoint(event.clientX, event.clientY));
    if (pageId) onPick(pageId);
  };

  return { onPointerDown, onPointerMove, onPointerUp, onPointerCancel: onPointerUp };
}
