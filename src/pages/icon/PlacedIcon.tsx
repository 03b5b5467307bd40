import { type CSSProperties, type KeyboardEvent, type PointerEvent, useRef, useState } from "react";
import type { Page } from "../../model/records.ts";
import { isPictureIcon, PageIcon } from "../../seams/PageIcon.tsx";
import { dragIcon, nudgeIcon, placeIcon } from "./iconPlacement.ts";
import { useIconBand } from "./useIconBand.ts";

interface PlacedIconProps {
  page: Pick<Page, "icon" | "iconSize" | "iconX">;
  isLocked: boolean;
  onChange(patch: Pick<Page, "iconSize" | "iconX">): void;
  onPick?(anchor: HTMLElement): void;
  isPicking: boolean;
}

/** The page's icon. People put it anywhere along the page and make it as large as they like. */
export function PlacedIcon(props: PlacedIconProps) {
  const { page, isLocked, onChange, onPick, isPicking } = props;
  const [live, setLive] = useState<{ size: number; x: number } | null>(null);
  const wasDragged = useRef(false);
  const iconRef = useRef<HTMLDivElement>(null);
  const band = useIconBand(iconRef);
  const stored = { size: page.iconSize, x: page.iconX };
  const { size, x, margins } = placeIcon(band, stored, live);
  const direction = band.isRtl ? -1 : 1;
  const canMove = !isLocked && band.width > 0;

  const startDrag = (event: PointerEvent<HTMLElement>, isResize: boolean) => {
    wasDragged.current = false;
    if (!canMove || event.button !== 0) return;
    event.stopPropagation();
    const target = event.currentTarget;
    const place = (at: { clientX: number; clientY: number }) => ({
      x: at.clientX / band.scale,
      y: at.clientY / band.scale,
    });
    const drag = { isResize, from: place(event), size, x, direction } as const;
    let shown: ReturnType<typeof dragIcon> = null;
    const onMove = (move: globalThis.PointerEvent) => {
      // Once it is meant as a drag, it stays one, also back at its start.
      shown = dragIcon(drag, place(move), band.width) ?? (shown && { size, x });
      if (shown) wasDragged.current = true;
      setLive(shown);
    };
    target.setPointerCapture(event.pointerId);
    target.addEventListener("pointermove", onMove);
    target.addEventListener(
      "lostpointercapture",
      () => {
        target.removeEventListener("pointermove", onMove);
        if (shown) {
          const placed = placeIcon(band, stored, shown);
          onChange({ iconSize: placed.size, iconX: placed.x });
        }
        setLive(null);
      },
      { once: true },
    );
  };

  const onKeyDown = (event: KeyboardEvent) => {
    const patch = event.shiftKey && canMove ? nudgeIcon(event.key, { size, x }, direction) : null;
    if (!patch) return;
    event.preventDefault();
    event.stopPropagation();
    onChange(patch);
  };

  const style = {
    "--icon-size": `${size}px`,
    marginInline: `${margins.start}px ${margins.end}px`,
    marginBlock: `${margins.top}px ${margins.bottom}px`,
  } as CSSProperties;
  // Letters and emoji are drawn a little wider than their size says.
  const drawnSize = isPictureIcon(page.icon) ? size : Math.round(size * 0.8);

  return (
    <div ref={iconRef} className={live ? "placed-icon dragging" : "placed-icon"} style={style}>
      <button
        type="button"
        className="icon-box"
        data-live="icon"
        aria-label="Page icon"
        aria-haspopup={onPick && "dialog"}
        aria-expanded={onPick && isPicking}
        data-tip={isLocked ? undefined : "Click to change, drag to move. Shift + arrow keys move and resize."}
        onPointerDown={(event) => startDrag(event, false)}
        onKeyDown={onKeyDown}
        onClick={(event) => {
          if (!wasDragged.current) onPick?.(event.currentTarget);
          wasDragged.current = false;
        }}
      >
        <PageIcon icon={page.icon} size={drawnSize} />
      </button>
      {!isLocked && (
        <span
          className="icon-resizer"
          data-tip="Drag to resize"
          aria-hidden="true"
          onPointerDown={(event) => startDrag(event, true)}
        />
      )}
    </div>
  );
}
