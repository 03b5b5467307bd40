import { freeHeight } from "../coveredFoot.ts";
import { screenLength } from "../screenLength.ts";

export type AnchorBox = Pick<DOMRect, "left" | "right" | "top" | "bottom">;

const margin = 8;
const gap = 4;

/** Where an anchor is. One that is hidden, as the toolbar is in Zen, leaves its menu to the top of the window. */
export function anchorBoxOf(anchor: Element): AnchorBox {
  if (anchor.getClientRects().length > 0) return anchor.getBoundingClientRect();
  return { left: 2 * margin, right: window.innerWidth - 2 * margin, top: 0, bottom: margin + gap };
}

export interface Room {
  width: number;
  height: number;
}

/** Where a menu of a size stands: under its anchor, above it when there is no room, never outside. */
export function menuPosition(
  anchor: AnchorBox,
  menu: Room,
  view: Room,
  toRight: boolean,
): { left: number; top: number } {
  const below = anchor.bottom + gap;
  const above = anchor.top - gap - menu.height;
  let top = below;
  if (below + menu.height > view.height - margin) {
    top = above >= margin ? above : Math.max(margin, view.height - margin - menu.height);
  }
  const wanted = toRight ? anchor.right - menu.width : anchor.left;
  const farthest = Math.max(margin, view.width - margin - menu.width);
  return { left: Math.min(Math.max(margin, wanted), farthest), top };
}

/** Puts a drawn menu in its place and shows it. Its style can keep it within the larger room beside its anchor. */
export function placeMenu(menu: HTMLElement, anchor: AnchorBox, align: "left" | "right"): void {
  const free = freeHeight();
  const room = Math.max(anchor.top, free - anchor.bottom) - gap - margin;
  menu.style.setProperty("--menu-room", screenLength(room));
  const drawn = menu.getBoundingClientRect();
  // Under a scaled interface, boxes are measured larger than positions are written.
  const scale = menu.offsetHeight ? drawn.height / menu.offsetHeight : 1;
  const by = (length: number) => length / scale;
  const isRtl = document.documentElement.dir === "rtl";
  const { left, top } = menuPosition(
    { left: by(anchor.left), right: by(anchor.right), top: by(anchor.top), bottom: by(anchor.bottom) },
    { width: menu.offsetWidth, height: menu.offsetHeight },
    { width: by(window.innerWidth), height: by(free) },
    (align === "right") !== isRtl,
  );
  menu.style.left = `${left}px`;
  menu.style.top = `${top}px`;
  menu.style.visibility = "visible";
}
