import { type RefObject, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { hideCoveredNames } from "./coveredNames.ts";
import type { MapLayout, MapNode } from "./layoutMap.ts";
import { closestZoom, MapCamera, type MapView } from "./MapCamera.ts";

/** The part of the window below the drawing, with the page's name and the search field. */
const footHeight = 170;
/** Maps of so few pages show their names from afar, too, and are seen whole at first. */
const smallMap = 40;
/** The map has come to rest when nothing moved for so long. */
const restingTime = 150;

export const viewOf = (node: MapNode | undefined, k: number): MapView => ({
  x: node?.x ?? 0,
  y: node?.y ?? 0,
  k,
});

export interface OpenCamera {
  /** The window onto the map, and the group in it that is moved. */
  area: RefObject<HTMLDivElement | null>;
  drawing: RefObject<SVGGElement | null>;
  camera: MapCamera;
  /** The middle of what is seen of the map, in the pixels of the area. */
  middle(): readonly [x: number, y: number];
  /** The zoom at which the whole map is seen. */
  fitZoom(): number;
  /** Other names may matter now: finds out which can be read, once nothing moves. */
  sortNames(): void;
}

/** Begins close to a page and draws back. Moving writes a few attributes and draws no component. */
export function useMapCamera({ nodes, rings }: MapLayout, here: MapNode | undefined): OpenCamera {
  const area = useRef<HTMLDivElement>(null);
  const drawing = useRef<SVGGElement>(null);
  const size = useRef({ width: 0, height: 0 });
  const resting = useRef<ReturnType<typeof setTimeout>>(undefined);

  const isSmall = nodes.length <= smallMap;
  const middle = () => [size.current.width / 2, (size.current.height - footHeight) / 2] as const;
  const fitZoom = () => (0.92 * Math.min(...middle())) / ((rings.at(-1) ?? 0) + 80);

  const sortNames = () => {
    clearTimeout(resting.current);
    resting.current = setTimeout(() => {
      delete area.current?.dataset.moving;
      if (drawing.current) hideCoveredNames(drawing.current);
    }, restingTime);
  };
  const apply = useEffectEvent(({ x, y, k }: MapView) => {
    if (!area.current) return;
    const [middleX, middleY] = middle();
    const shift = `translate(${middleX - x * k} ${middleY - y * k})`;
    drawing.current?.setAttribute("transform", `${shift} scale(${k})`);
    const { style, dataset } = area.current;
    style.setProperty("--mark-scale", String(1 / k));
    dataset.names = isSmall || k >= 1 ? "all" : k >= 0.5 ? "most" : "few";
    if (!isSmall) dataset.moving = "true";
    sortNames();
  });
  const [camera] = useState(() => new MapCamera((view) => apply(view)));

  const begin = useEffectEvent(() => {
    camera.show(viewOf(here, closestZoom));
    const fit = fitZoom();
    const isSeenWhole = isSmall || fit >= 0.6;
    camera.moveTo(isSeenWhole ? viewOf(undefined, Math.min(1, fit)) : viewOf(here, 0.7), 760);
  });
  useLayoutEffect(() => {
    const element = area.current;
    if (!element) return;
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

  return { area, drawing, camera, middle, fitZoom, sortNames };
}
