import type { AnchorPoint } from "./cursorAnchors.ts";

/** Moves inside one text, cell or row are short; other moves cross the page. */
const shortGlide = 180;
const longGlide = 550;

interface Point {
  x: number;
  y: number;
}

/** How a pin stands on screen: at a place of an element, still drawn towards it from where it was. */
export interface Glide {
  /** Tells a move inside a place from a move to another one. */
  spot: string;
  reference: Element;
  /** From the corner of the reference, so that a pin scrolls with it without gliding. */
  target: Point;
  offset: Point;
  startedAt: number;
  duration: number;
  drawn: Point;
}

export function easeInOutCubic(progress: number): number {
  return progress < 0.5 ? 4 * progress ** 3 : 1 - (-2 * progress + 2) ** 3 / 2;
}

/** The pin one frame later, with its place on the screen in `drawn`. */
export function nextGlide(
  before: Glide | undefined,
  point: AnchorPoint,
  spot: string,
  now: number,
  isStill = false,
): Glide {
  const { reference } = point;
  const corner = reference.getBoundingClientRect();
  const isSameElement = before?.reference === reference;
  // What the other person typed has not arrived yet: the end of the text is not where they are.
  const target =
    point.isAhead && before && isSameElement
      ? before.target
      : { x: point.x - corner.left, y: point.y - corner.top };

  let { offset, startedAt, duration } = before ?? { offset: { x: 0, y: 0 }, startedAt: now, duration: 0 };
  const hasMoved =
    before &&
    (!isSameElement ||
      Math.abs(target.x - before.target.x) > 0.5 ||
      Math.abs(target.y - before.target.y) > 0.5);
  if (hasMoved) {
    const from = isStill ? null : before.drawn;
    offset = from
      ? { x: from.x - corner.left - target.x, y: from.y - corner.top - target.y }
      : { x: 0, y: 0 };
    startedAt = now;
    duration = before.spot === spot ? shortGlide : longGlide;
  }

  const progress = duration === 0 ? 1 : Math.min(1, (now - startedAt) / duration);
  const rest = duration === shortGlide ? (1 - progress) ** 3 : 1 - easeInOutCubic(progress);
  const drawn = {
    x: corner.left + target.x + offset.x * rest,
    y: corner.top + target.y + offset.y * rest,
  };
  return { spot, reference, target, offset, startedAt, duration, drawn };
}
