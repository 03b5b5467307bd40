import { type RefObject, useLayoutEffect, useState } from "react";
import type { IconBand } from "./iconPlacement.ts";

/** How near the icon may come to the edge of the page. */
const edge = 16;

interface MeasuredBand extends IconBand {
  isRtl: boolean;
  /** How much larger than written the interface is drawn. */
  scale: number;
}

function measure(row: HTMLElement, scroll: HTMLElement): MeasuredBand {
  const isRtl = getComputedStyle(row).direction === "rtl";
  const rowBox = row.getBoundingClientRect();
  const scrollBox = scroll.getBoundingClientRect();
  // Under a scaled interface, boxes are measured larger than lengths are written.
  const scale = row.offsetWidth ? rowBox.width / row.offsetWidth : 1;
  const left = scrollBox.left / scale + scroll.clientLeft;
  const start = isRtl ? rowBox.right / scale - (left + scroll.clientWidth) : left - rowBox.left / scale;
  return {
    width: Math.max(0, scroll.clientWidth - 2 * edge),
    start: start + edge,
    column: row.offsetWidth,
    isRtl,
    scale,
  };
}

/** The room in which an icon can lie in its row, measured again whenever it changes. */
export function useIconBand(iconRef: RefObject<HTMLElement | null>) {
  const [band, setBand] = useState<MeasuredBand>({ width: 0, start: 0, column: 0, isRtl: false, scale: 1 });
  useLayoutEffect(() => {
    // Elements above are asked of the document: their refs are not set yet when a page is first drawn.
    const row = iconRef.current?.parentElement;
    const scroll = row?.closest<HTMLElement>(".page-scroll, .row-peek-scroll");
    if (!row || !scroll) return;
    const update = () => setBand(measure(row, scroll));
    update();
    const sizes = new ResizeObserver(update);
    sizes.observe(row);
    sizes.observe(scroll);
    return () => sizes.disconnect();
  }, [iconRef]);
  return band;
}
