import { scrollSideways } from "./useDragScroll.ts";

/** How long a finger rests on something until it is lifted, and how far the finger may stray meanwhile. */
const liftDelayMs = 400;
const slop = 8;

interface Point {
  x: number;
  y: number;
}

const pointOf = ({ clientX, clientY }: Touch): Point => ({ x: clientX, y: clientY });
const hasStrayed = (from: Point, to: Point) => Math.hypot(to.x - from.x, to.y - from.y) > slop;

/** What a finger carries, with a picture of it beneath the finger. */
class TouchDrag {
  readonly #data = new DataTransfer();
  readonly #picture: HTMLElement;
  /** What the finger is over, and whether that would take what it carries. */
  #over: Element | null = null;
  #isTaken = false;
  #frame = 0;

  constructor(
    readonly source: HTMLElement,
    readonly from: Point,
    public point: Point = from,
  ) {
    const { left, top, width, height } = source.getBoundingClientRect();
    // Some of its look comes from what it stands in.
    const { display, alignItems, gap, padding, color, font } = getComputedStyle(source);
    const picture = source.cloneNode(true) as HTMLElement;
    // Whatever looks a row up by its mark must find the real one.
    delete picture.dataset.liveRow;
    picture.inert = true;
    picture.classList.add("touch-drag-picture");
    Object.assign(picture.style, {
      left: `${left}px`,
      top: `${top}px`,
      width: `${width}px`,
      height: `${height}px`,
      ...{ display, alignItems, gap, padding, color, font },
    });
    this.#picture = picture;
  }

  /** False when it may not be dragged. */
  begin(): boolean {
    if (!this.#send("dragstart", this.source)) return false;
    document.body.append(this.#picture);
    // As with a mouse it goes on while nothing moves: the page may scroll beneath it.
    const follow = () => {
      this.#frame = requestAnimationFrame(follow);
      this.#follow();
    };
    this.#frame = requestAnimationFrame(follow);
    return true;
  }

  end(isReleased: boolean): void {
    // A finger that only rested changes nothing.
    const isDropped = isReleased && hasStrayed(this.from, this.point);
    if (isDropped) this.#follow();
    cancelAnimationFrame(this.#frame);
    this.#picture.remove();
    if (this.#over) this.#send(isDropped && this.#isTaken ? "drop" : "dragleave", this.#over);
    this.#send("dragend", this.source);
  }

  #follow(): void {
    const { x, y } = this.point;
    // Headings and tabs go on to what is out of sight, as browsers let them under a mouse.
    const line = this.source
      .closest("thead, .database-tabs")
      ?.closest(".database-table-scroll, .database-tabs");
    if (line) scrollSideways(line, this.point);
    this.#picture.style.translate = `${x - this.from.x}px ${y - this.from.y}px`;
    const over = document.elementFromPoint(x, y);
    const before = this.#over;
    if (over !== before) {
      this.#over = over;
      if (over) this.#send("dragenter", over, before);
      if (before) this.#send("dragleave", before, over);
    }
    this.#isTaken = over !== null && !this.#send("dragover", over);
  }

  /** False when somebody answered by cancelling the event. */
  #send(type: string, target: Element, relatedTarget: Element | null = null): boolean {
    const { x, y } = this.point;
    const place = { clientX: x, clientY: y, relatedTarget, dataTransfer: this.#data };
    return target.dispatchEvent(
      new DragEvent(type, { bubbles: true, cancelable: true, composed: true, ...place }),
    );
  }
}

/**
 * Lets fingers carry whatever a mouse can drag inside an element. A long press lifts it, and from then on
 * everybody hears of the drag as if a mouse did it.
 */
export function watchTouchDrag(root: HTMLElement): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let drag: TouchDrag | null = null;
  let ending = new AbortController();

  const end = (isReleased: boolean) => {
    clearTimeout(timer);
    ending.abort();
    drag?.end(isReleased);
    drag = null;
  };

  const start = (event: TouchEvent) => {
    end(false);
    const { target } = event;
    const [touch, second] = event.touches;
    const source = target instanceof Element && target.closest<HTMLElement>('[draggable="true"]');
    if (!source || !touch || second) return;
    const from = pointOf(touch);
    timer = setTimeout(() => {
      const next = new TouchDrag(source, from);
      if (!next.begin()) return;
      drag = next;
      navigator.vibrate?.(10);
    }, liftDelayMs);

    ending = new AbortController();
    // What the finger went down on goes on hearing of it, also when it leaves the document meanwhile.
    const listen = (type: "touchmove" | "touchend" | "touchcancel", handle: (event: TouchEvent) => void) =>
      target.addEventListener(type, handle as EventListener, { passive: false, signal: ending.signal });
    listen("touchmove", (move) => {
      const [moved] = move.touches;
      if (!moved) return;
      const point = pointOf(moved);
      if (drag) {
        move.preventDefault();
        drag.point = point;
      } else if (hasStrayed(from, point)) end(false);
    });
    listen("touchend", (up) => {
      // Otherwise it would count as a press on what was carried.
      if (drag) up.preventDefault();
      end(true);
    });
    listen("touchcancel", () => end(false));
  };

  /** Browsers begin a drag or a menu of their own when a finger rests on something that can be dragged. */
  const refuse = (event: Event) => {
    if (!drag || !event.isTrusted) return;
    event.preventDefault();
    event.stopPropagation();
  };

  const watching = new AbortController();
  const { signal } = watching;
  root.addEventListener("touchstart", start, { passive: true, signal });
  root.addEventListener("contextmenu", refuse, { capture: true, signal });
  root.addEventListener("dragstart", refuse, { capture: true, signal });
  return () => {
    end(false);
    watching.abort();
  };
}
