/*
 * Picks a drawing by its id and sets it in a box of 64 by 64, the units in which the drawings are
 * made. `isDrawn` tells beforehand whether an id has one.
 */
import type { ComponentType } from "react";
import { type DrawingProps, MoonArt, MountainArt, StepsArt, TreeArt, WaterArt } from "./drawings.tsx";
import "./art.css";

/** By the ids that configurations hold. */
const drawings = new Map<string, ComponentType<DrawingProps>>([
  ["tree", TreeArt],
  ["water", WaterArt],
  ["mountain", MountainArt],
  ["moon", MoonArt],
  ["steps", StepsArt],
]);

export const isDrawn = (style: string | undefined): style is string => drawings.has(style ?? "");

/** Shows in a picture how much is done. */
export function ProgressArt({ style, ...props }: DrawingProps & { style: string }) {
  // An id without a drawing leaves the picture empty.
  const Drawing = drawings.get(style);
  return (
    <svg className="tile-art" viewBox="0 0 64 64" aria-hidden="true">
      {Drawing && <Drawing {...props} />}
    </svg>
  );
}
