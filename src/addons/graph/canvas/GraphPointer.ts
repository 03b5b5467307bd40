import type { GraphSurroundings, ScreenPoint } from "../graphTypes.ts";
import type { GraphCamera } from "./GraphCamera.ts";
import type { SceneNode } from "./scene.ts";

/** A press that goes farther drags or pans, and opens nothing. Fingers are never quite still. */
const stillness = { mouse: 3, finger: 8 };
/** So far beside a node it still counts as pressed. */
const reach = { mouse: 4, finger: 16 };
/** Whoever rests so long before letting go wants no gliding. */
const restingTime = 60;

export interface PointerActions {
  readonly camera: GraphCamera;
  nodeAt(point: ScreenPoint, reach: number): SceneNode | null;
  hover(node: SceneNode | null, point: ScreenPoint | null): void;
  drag(node: SceneNode, to: ScreenPoint): void;
  drop(): void;
  open(node: SceneNode, newTab: boolean): void;
  /** The person takes the camera: it follows nothing by itself any more. */
  takeCamera(): void;
  cameraMoved(): void;
  /** Somebody pressed twice beside all nodes. */
  comeCloser(point: ScreenPoint): void;
  /** Somebody scrolls the page with the wheel over the graph. */
  wheelPassed(): void;
}

interface Press {
  /** Where the mouse, or each finger, was last. */
  points: Map<number, ScreenPoint>;
  node: SceneNode | null;
  start: ScreenPoint;
  isFinger: boolean;
  newTab: boolean;
  hasMoved: boolean;
  isDragging: boolean;
  movedAt: number;
  /** How fast it pans, in pixels a millisecond. */
  pace: ScreenPoint;
}

const distanceOf = (a: ScreenPoint, b: ScreenPoint) => Math.hypot(a.x - b.x, a.y - b.y);
const middleOf = (a: ScreenPoint, b: ScreenPoint) => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 });

/** What mouse, fingers and wheel do with a graph. */
export class GraphPointer {
  readonly #canvas: HTMLCanvasElement;
  readonly #actions: PointerActions;
  /** One finger and the wheel belong to the page around the graph. */
  readonly #isInPage: boolean;
  readonly #end = new AbortController();
  #press: Press | null = null;

  constructor(canvas: HTMLCanvasElement, surroundings: GraphSurroundings, actions: PointerActions) {
    this.#canvas = canvas;
    this.#actions = actions;
    this.#isInPage = surroundings === "page";
    canvas.style.touchAction = this.#isInPage ? "pan-x pan-y" : "none";
    const { signal } = this.#end;
    canvas.addEventListener("pointerdown", this.#onDown, { signal });
    canvas.addEventListener("pointermove", this.#onMove, { signal });
    canvas.addEventListener("pointerup", this.#onUp, { signal });
    canvas.addEventListener("pointercancel", this.#onUp, { signal });
    canvas.addEventListener("pointerleave", this.#onLeave, { signal });
    canvas.addEventListener("dblclick", this.#onDoubleClick, { signal });
    canvas.addEventListener("auxclick", (event) => event.preventDefault(), { signal });
    canvas.addEventListener("wheel", this.#onWheel, { signal, passive: false });
    // Two fingers move the graph, and not the page with it.
    const keepFingers = (event: TouchEvent) => {
      if (event.touches.length > 1 && event.cancelable) event.preventDefault();
    };
    canvas.addEventListener("touchstart", keepFingers, { signal, passive: false });
    canvas.addEventListener("touchmove", keepFingers, { signal, passive: false });
  }

  get isPressed(): boolean {
    return this.#press !== null;
  }

  destroy(): void {
    this.#end.abort();
  }

  /** In the pixels of the canvas, which are others where the interface is enlarged. */
  #pointOf({ clientX, clientY }: MouseEvent): ScreenPoint {
    const { left, top, width } = this.#canvas.getBoundingClientRect();
    const unit = width > 0 ? this.#canvas.clientWidth / width : 1;
    return { x: (clientX - left) * unit, y: (clientY - top) * unit };
  }

  readonly #onDown = (event: PointerEvent) => {
    if (event.button > 1) return;
    const point = this.#pointOf(event);
    const isFinger = event.pointerType === "touch";
    if (event.button === 1 || this.#isInPage) event.preventDefault();
    const press = this.#press;
    if (press) {
      press.points.set(event.pointerId, point);
      this.#stopDragging(press);
      press.hasMoved = true;
    } else {
      this.#press = {
        points: new Map([[event.pointerId, point]]),
        node: this.#actions.nodeAt(point, reach.mouse),
        start: point,
        isFinger,
        newTab: event.button === 1 || event.ctrlKey || event.metaKey,
        hasMoved: false,
        isDragging: false,
        movedAt: event.timeStamp,
        pace: { x: 0, y: 0 },
      };
    }
    if (this.#isScrolling) return;
    this.#canvas.setPointerCapture(event.pointerId);
    this.#actions.takeCamera();
    if (!this.#press?.node) this.#canvas.style.cursor = "grabbing";
  };

  /** One finger in a page moves that one. */
  get #isScrolling(): boolean {
    const { isFinger = false, points } = this.#press ?? {};
    return this.#isInPage && isFinger && points?.size === 1;
  }

  readonly #onMove = (event: PointerEvent) => {
    const press = this.#press;
    const point = this.#pointOf(event);
    const before = press?.points.get(event.pointerId);
    if (!press || !before) {
      if (!press) this.#pointAt(point);
      return;
    }
    press.hasMoved ||= distanceOf(point, press.start) > stillness[press.isFinger ? "finger" : "mouse"];
    if (!press.hasMoved) return;
    press.points.set(event.pointerId, point);
    const passed = Math.max(1, event.timeStamp - press.movedAt);
    press.movedAt = event.timeStamp;
    if (this.#isScrolling) return;
    const { camera } = this.#actions;
    const other = Array.from(press.points).find(([id]) => id !== event.pointerId)?.[1];
    if (other) {
      const [from, to] = [middleOf(before, other), middleOf(point, other)];
      camera.pan(to.x - from.x, to.y - from.y);
      camera.zoomAt(to, distanceOf(point, other) / Math.max(1, distanceOf(before, other)));
      press.pace = { x: 0, y: 0 };
    } else if (press.node) {
      press.isDragging = true;
      this.#actions.drag(press.node, camera.toGraph(point));
      return;
    } else {
      const [dx, dy] = [point.x - before.x, point.y - before.y];
      camera.pan(dx, dy);
      press.pace = { x: (dx / passed) * 0.9, y: (dy / passed) * 0.9 };
    }
    this.#actions.cameraMoved();
  };

  #pointAt(point: ScreenPoint): void {
    const node = this.#actions.nodeAt(point, reach.mouse);
    this.#canvas.style.cursor = node ? "pointer" : "default";
    this.#actions.hover(node, point);
  }

  /** With a second finger, or at the end, the node goes its own way again. */
  #stopDragging(press: Press): void {
    press.node = null;
    if (press.isDragging) this.#actions.drop();
    press.isDragging = false;
  }

  readonly #onUp = (event: PointerEvent) => {
    const press = this.#press;
    if (!press?.points.delete(event.pointerId) || press.points.size > 0) return;
    this.#press = null;
    const { camera, nodeAt, open, cameraMoved } = this.#actions;
    const point = this.#pointOf(event);
    const isTap = !press.hasMoved && event.type === "pointerup";
    const tapped = press.node ?? (press.isFinger && isTap ? nodeAt(point, reach.finger) : null);
    if (event.timeStamp - press.movedAt <= restingTime) camera.push(press.pace);
    this.#stopDragging(press);
    // A finger that has left points at nothing.
    if (!press.isFinger) this.#pointAt(point);
    if (isTap && tapped) open(tapped, press.newTab);
    cameraMoved();
  };

  readonly #onLeave = () => {
    if (!this.#press) this.#actions.hover(null, null);
  };

  readonly #onWheel = (event: WheelEvent) => {
    if (this.#isInPage && !event.ctrlKey && !event.metaKey) {
      this.#actions.wheelPassed();
      return;
    }
    event.preventDefault();
    const delta = event.deltaY * (event.deltaMode === WheelEvent.DOM_DELTA_LINE ? 16 : 1);
    this.#actions.takeCamera();
    this.#actions.camera.zoomAt(this.#pointOf(event), Math.exp(-delta * (event.ctrlKey ? 0.01 : 0.0018)));
    this.#actions.cameraMoved();
  };

  readonly #onDoubleClick = (event: MouseEvent) => {
    const point = this.#pointOf(event);
    if (!this.#actions.nodeAt(point, reach.mouse)) this.#actions.comeCloser(point);
  };
}
