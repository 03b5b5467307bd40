/** The side of a page's icon in pixels until somebody resizes it. */
const pageIconSize = 116;
const smallest = 40;
const largest = 240;

/** The stretch of the page in which the icon can lie, measured along the writing direction. */
export interface IconBand {
  width: number;
  /** Where it begins, seen from the start of the text column; negative beside the column. */
  start: number;
  /** The width of the text column. */
  column: number;
}

export interface IconPlace {
  size: number;
  /** The icon's centre as a fraction of the band. */
  x: number;
  margins: { start: number; end: number; top: number; bottom: number };
}

const clamp = (value: number, low: number, high: number) => Math.min(high, Math.max(low, value));

const clampIconSize = (size: number) => Math.round(clamp(size, smallest, largest));

/**
 * Places the icon in its row. The row always gives it the room of an icon of the usual size, so that
 * dragging it moves nothing else, unless it lies where the buttons or the title stand.
 */
export function placeIcon(
  band: IconBand,
  stored: { size?: number; x?: number },
  live?: { size: number; x: number } | null,
): IconPlace {
  const size = live?.size ?? stored.size ?? pageIconSize;
  const fraction = live?.x ?? stored.x;
  const wanted =
    fraction === undefined ? (stored.size ?? pageIconSize) / 2 - band.start : fraction * band.width;
  const centre = Math.min(Math.max(wanted, size / 2), band.width - size / 2);
  const isMeasured = band.width > 0;
  const start = isMeasured ? band.start + centre - size / 2 : 0;

  const covers = (from: number, to: number) => start < to && start + size > from;
  const spare = (pageIconSize - size) / 2;
  return {
    size,
    x: isMeasured ? centre / band.width : 0,
    margins: {
      start,
      end: covers(pageIconSize, 256) ? 0 : pageIconSize - size - start,
      top: spare,
      bottom: covers(0, band.column) ? Math.max(0, spare) : spare,
    },
  };
}

export interface IconDrag {
  isResize: boolean;
  from: { x: number; y: number };
  size: number;
  x: number;
  /** -1 where text runs from right to left. */
  direction: 1 | -1;
}

/** What a drag shows with the pointer at a place; null until it has moved far enough to be meant. */
export function dragIcon(
  drag: IconDrag,
  pointer: { x: number; y: number },
  bandWidth: number,
): { size: number; x: number } | null {
  const dx = (pointer.x - drag.from.x) * drag.direction;
  const dy = pointer.y - drag.from.y;
  if (Math.hypot(dx, dy) < 4) return null;
  return drag.isResize
    ? { x: drag.x, size: clampIconSize(drag.size + 2 * Math.max(dx, dy)) }
    : { x: clamp(drag.x + dx / bandWidth, 0, 1), size: drag.size };
}

/** What a key pressed with Shift makes of an icon; null for keys that do nothing here. */
export function nudgeIcon(
  key: string,
  place: Pick<IconPlace, "size" | "x">,
  direction: 1 | -1,
): { iconX: number; iconSize?: number } | null {
  const side = { ArrowRight: 1, ArrowLeft: -1 }[key];
  if (side) return { iconX: clamp(place.x + side * direction * 0.05, 0, 1) };
  const growth = { ArrowUp: 8, ArrowDown: -8 }[key];
  return growth ? { iconX: place.x, iconSize: clampIconSize(place.size + growth) } : null;
}
