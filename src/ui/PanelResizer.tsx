/*
 * Lets a side panel be made wider or narrower by dragging a handle or with the arrow keys. Both
 * ways clamp the width and write it to a style variable on the root element; the panel is expected
 * to follow that variable. What size the panel really gets comes back through a ResizeObserver and
 * feeds `aria-valuenow`. The chosen width goes to localStorage under a key made from the
 * variable's name, and is applied again on mount.
 */
import { useEffect, useRef, useState } from "react";
import { isPlainKey } from "./shortcuts/keyCombos.ts";
import "./panelResizer.css";

const panelWidthKey = (variable: string) => `norvi:panel${variable}`;

/** Leaves the page beside a panel at least 320 pixels. */
function clampPanelWidth(width: number, min: number, max: number): number {
  // `min` is applied last and so wins over the room in the window: with min 200, max 500 and a
  // window of 480, 480 - 320 leaves 160, and the result is 200.
  return Math.round(Math.max(min, Math.min(width, max, window.innerWidth - 320)));
}

function storePanelWidth(variable: string, width: number | null): void {
  try {
    if (width === null) localStorage.removeItem(panelWidthKey(variable));
    else localStorage.setItem(panelWidthKey(variable), String(width));
  } catch {
    // The width holds until the window closes.
  }
}

function storedPanelWidth(variable: string): number {
  try {
    // A missing entry gives `Number(null)`, which is 0, and text that is no number gives NaN,
    // which `||` turns into 0. The caller takes 0 as nothing stored.
    return Number(localStorage.getItem(panelWidthKey(variable))) || 0;
  } catch {
    return 0;
  }
}

const rootStyle = () => document.documentElement.style;

export interface PanelResizerProps {
  /** The style variable that sets the panel's width. */
  variable: string;
  min: number;
  max: number;
  label: string;
}

/** The handle at the edge of a side panel; the panel is its parent element. */
export function PanelResizer({ variable, min, max, label }: PanelResizerProps) {
  const handle = useRef<HTMLDivElement>(null);
  /** The panel follows the style variable as far as there is room. */
  const [panelWidth, setPanelWidth] = useState(min);

  // The clamped width is not stored again, so opening in a narrow window does not lose a wider
  // choice.
  useEffect(() => {
    const stored = storedPanelWidth(variable);
    if (stored) rootStyle().setProperty(variable, `${clampPanelWidth(stored, min, max)}px`);
  }, [variable, min, max]);
  useEffect(() => {
    const panel = handle.current?.parentElement;
    if (!panel) return;
    const size = new ResizeObserver(() => setPanelWidth(panel.offsetWidth));
    size.observe(panel);
    return () => size.disconnect();
  }, []);

  const setWidth = (width: number) => {
    const clamped = clampPanelWidth(width, min, max);
    rootStyle().setProperty(variable, `${clamped}px`);
    return clamped;
  };
  /** Whether the handle stands at the right edge, as it does in Arabic for panels at the end. */
  const isAtRight = (x: number, panel: DOMRect) => panel.right - x < x - panel.left;

  const startDrag = (event: React.PointerEvent<HTMLDivElement>) => {
    const panel = handle.current?.parentElement;
    if (event.button !== 0 || !panel) return;
    event.preventDefault();
    const target = event.currentTarget;
    // Settled once at the press: during the drag the pointer may come nearer to the opposite edge,
    // which would turn the sum around.
    const atRight = isAtRight(event.clientX, panel.getBoundingClientRect());
    let width: number | undefined;
    const onMove = (move: PointerEvent) => {
      const box = panel.getBoundingClientRect();
      // The pointer and the box are measured as drawn, the style variable in layout pixels. A
      // panel of 240 drawn 300 wide has scale 1.25, so a pointer 375 from the fixed edge asks for
      // 300.
      const scale = panel.offsetWidth ? box.width / panel.offsetWidth : 1;
      width = setWidth((atRight ? move.clientX - box.left : box.right - move.clientX) / scale);
    };
    const onEnd = () => {
      target.removeEventListener("pointermove", onMove);
      document.body.classList.remove("panel-resizing");
      // A mere click keeps the width that was stored.
      if (width !== undefined) storePanelWidth(variable, width);
    };
    // With the capture, moves beyond the narrow handle still reach it. Losing the capture ends the
    // drag, whether by release or by cancelling.
    target.setPointerCapture(event.pointerId);
    document.body.classList.add("panel-resizing");
    target.addEventListener("pointermove", onMove);
    target.addEventListener("lostpointercapture", onEnd, { once: true });
  };

  const onKeyDown = (event: React.KeyboardEvent) => {
    const panel = handle.current?.parentElement;
    if (!panel || !isPlainKey(event) || (event.key !== "ArrowLeft" && event.key !== "ArrowRight")) return;
    event.preventDefault();
    const box = handle.current?.getBoundingClientRect();
    const atRight = isAtRight(box ? box.left + box.width / 2 : 0, panel.getBoundingClientRect());
    // The handle goes where the arrow points: right widens a panel whose handle is at its right
    // edge, left one whose handle is at its left.
    const isWider = (event.key === "ArrowRight") === atRight;
    storePanelWidth(variable, setWidth(panel.offsetWidth + (isWider ? 16 : -16)));
  };

  return (
    <div
      ref={handle}
      role="separator"
      aria-orientation="vertical"
      aria-label={label}
      aria-valuemin={min}
      aria-valuemax={max}
      aria-valuenow={panelWidth}
      title="Drag to resize · double-click to reset"
      tabIndex={0}
      className="panel-resizer"
      onPointerDown={startDrag}
      onKeyDown={onKeyDown}
      onDoubleClick={() => {
        rootStyle().removeProperty(variable);
        storePanelWidth(variable, null);
      }}
    />
  );
}
