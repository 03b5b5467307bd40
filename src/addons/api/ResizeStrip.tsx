/*
 * Draws the strip that changes a block's height by pointer or arrow keys. It keeps no height
 * itself: the owner passes `height`, hears passing values through `onDrag` and the one to keep
 * through `onResize`. Keys go straight to `onResize`.
 */
import type { KeyboardEvent, PointerEvent } from "react";
import "./resizeStrip.css";

/** No block that can be resized is lower. */
export const leastHeight = 200;
const keyStep = 20;

interface ResizeStripProps {
  height: number;
  /** The height while it is dragged; nothing once it is let go. */
  onDrag(height: number | undefined): void;
  onResize(height: number): void;
}

/** Makes the block whose lower edge it is higher or lower. */
export function ResizeStrip({ height, onDrag, onResize }: ResizeStripProps) {
  const begin = (event: PointerEvent<HTMLDivElement>) => {
    if (event.button !== 0) return;
    event.preventDefault();
    const strip = event.currentTarget;
    const start = event.clientY;
    const drag = new AbortController();
    // `height` and `start` stay those of the moment the drag began, even when the owner draws anew
    // meanwhile. From 300, a pointer going from 500 to 540 gives 340; going to 350 would give 150,
    // which is raised to 200.
    const heightAt = (y: number) => Math.max(leastHeight, Math.round(height + y - start));
    const listen = (type: "pointermove" | "pointerup" | "pointercancel", act: (y: number) => void) =>
      strip.addEventListener(type, (at: globalThis.PointerEvent) => act(at.clientY), { signal: drag.signal });
    // Moves keep arriving here when the pointer leaves the narrow strip.
    strip.setPointerCapture(event.pointerId);
    listen("pointermove", (y) => onDrag(heightAt(y)));
    listen("pointerup", (y) => {
      // Takes off all three listeners at once.
      drag.abort();
      onDrag(undefined);
      if (heightAt(y) !== height) onResize(heightAt(y));
    });
    // The drag is dropped, and the block keeps its height.
    listen("pointercancel", () => {
      drag.abort();
      onDrag(undefined);
    });
  };
  const move = (event: KeyboardEvent) => {
    const direction = event.key === "ArrowDown" ? 1 : event.key === "ArrowUp" ? -1 : 0;
    if (direction === 0) return;
    event.preventDefault();
    // From 210, ArrowUp gives 200 and not 190; pressed again, it changes nothing.
    const next = Math.max(leastHeight, height + direction * keyStep);
    if (next !== height) onResize(next);
  };
  return (
    <div
      className="resize-strip"
      role="separator"
      aria-orientation="horizontal"
      aria-label="Drag to resize"
      aria-valuenow={height}
      aria-valuemin={leastHeight}
      title="Drag to resize"
      tabIndex={0}
      onPointerDown={begin}
      onKeyDown={move}
    />
  );
}
