/*
 * Runs the graph renderer on a real canvas in a browser and watches it from outside: where nodes
 * stand on the screen, which events fire and how often the canvas is cleared. Each test opens the
 * graph in a box of fixed size, acts on it with mouse, wheel or touch, and polls until the picture
 * has caught up. The renderer, the canvas and the event spies are shared by all tests, so they are
 * replaced or cleared between them.
 */
import { afterEach, expect, test, vi } from "vitest";
import { cdp, userEvent } from "vitest/browser";
import { buildLinkGraph } from "../../../model/graph/linkGraph.ts";
import type { Block } from "../../../model/records.ts";
import { page, workspace } from "../../../model/workspaceFixture.ts";
import type { GraphPlacement, GraphSettings, GraphSurroundings, ScreenPoint } from "../graphTypes.ts";
import { GraphRenderer } from "./GraphRenderer.ts";

/**
 * Motion is off here, so tests need not wait for animations; those about movement turn it on when
 * they open the graph.
 */
const settings: GraphSettings = {
  ...{ center: 0.35, repel: 0.55, linkStrength: 0.6, linkDistance: 0.5, cluster: 0.4, nodeSize: 0.5 },
  ...{ linkWidth: 0.5, labelZoom: 0.5, arrows: true, motion: false },
};
const theme = {
  ...{ background: "#fff", text: "#000", muted: "#777", accent: "#0a0", line: "#aaa" },
  ...{ font: "sans-serif", dark: false },
};
const events = {
  onOpen: vi.fn(),
  onHover: vi.fn(),
  onRest: vi.fn(),
  onWheelHint: vi.fn(),
};

/** "Home" leads to seven others in a ring. */
const ids = ["home", ..."abcdefg"];
const links = (...to: (string | undefined)[]): Block[] =>
  to.map((pageId = "") => ({ id: `to-${pageId}`, type: "page", pageId }));
/**
 * The first name links to all others, and each of the others to the next, with the last going back
 * to "a". So "g" closes the ring, until an "h" is added behind it.
 */
const graphOf = (names: readonly string[]) =>
  buildLinkGraph(
    workspace(
      names.map((id, index) =>
        page(id, index ? links(names[index + 1] ?? "a") : links(...names.slice(1)), { title: id }),
      ),
    ),
  );
const graph = graphOf(ids);

/**
 * The helpers below read these two at the time of the call, so they follow whatever was opened
 * last.
 */
let renderer: GraphRenderer;
let canvas: HTMLCanvasElement;

interface Opening extends Partial<GraphPlacement> {
  motion?: boolean;
  surroundings?: GraphSurroundings;
}

/** Shows the graph in a box of 600 by 400 pixels, and waits until it can be seen. */
async function open({ motion = false, surroundings = "view", ...rest }: Opening = {}): Promise<void> {
  const box = document.createElement("div");
  box.style.cssText = "position: relative; width: 600px; height: 400px";
  canvas = document.createElement("canvas");
  canvas.style.display = "block";
  box.append(canvas);
  document.body.style.margin = "0";
  document.body.replaceChildren(box);
  renderer = new GraphRenderer(canvas, { ...settings, motion }, theme, events, surroundings);
  renderer.setGraph(graph, { centre: null, pinCentre: false, ...rest });
  await expect.poll(() => renderer.nodeScreen("page:home")?.radius).toBeGreaterThan(1);
}
// Only the last renderer is reached here: a test that opens a second one has to destroy the first
// itself. Clearing the spies lets each test count its events from zero.
afterEach(() => {
  renderer.destroy();
  vi.clearAllMocks();
});

const placeOf = (id: string) => renderer.nodeScreen(`page:${id}`) as ScreenPoint;
const openedPages = () => events.onOpen.mock.calls.map(([node, { newTab }]) => [node.label, newTab]);
const distance = (a: ScreenPoint, b: ScreenPoint) => Math.hypot(a.x - b.x, a.y - b.y);

/** How many frames are drawn in a quarter of a second. */
async function framesDrawn(): Promise<number> {
  // Each frame clears the canvas once, so these calls count the frames. The spy sits on the
  // prototype and must be taken off again, or it would stay for the tests that follow.
  const clear = vi.spyOn(CanvasRenderingContext2D.prototype, "clearRect");
  await new Promise((done) => setTimeout(done, 250));
  const { length } = clear.mock.calls;
  clear.mockRestore();
  return length;
}

test("without motion the finished graph appears as a whole, and rests", async () => {
  await open();
  expect(events.onRest).toHaveBeenCalledOnce();
  for (const id of ids) {
    const { x, y } = placeOf(id);
    // All nodes have to stay at least 50 pixels away from every edge of the box.
    expect(x > 50 && x < 550 && y > 50 && y < 350, `${id} at ${x}, ${y}`).toBe(true);
  }
  // Its last changes of size and place may still be drawn.
  await expect.poll(framesDrawn).toBe(0);
});

test("a stored layout opens as it was", async () => {
  await open();
  // Reading the positions counts as storing them: hasMoved turns false until the layout changes
  // again.
  expect(renderer.hasMoved).toBe(true);
  const positions = renderer.positions();
  expect(renderer.hasMoved).toBe(false);
  renderer.destroy();
  // The first opening has already reported a rest. Without this the last check would fail even if
  // the stored layout started no new one.
  events.onRest.mockClear();
  await open({ positions, motion: true });
  // A stored layout opens from a folded state, so the nodes first have to come apart on the
  // screen. The positions in units of the graph stay the same throughout.
  await expect.poll(() => distance(placeOf("a"), placeOf("b"))).toBeGreaterThan(20);
  expect(renderer.positions()).toEqual(positions);
  expect(renderer.hasMoved).toBe(false);
  expect(events.onRest).not.toHaveBeenCalled();
});

test("what is new grows beside what it is linked with, and the others keep their place", async () => {
  await open();
  const before = renderer.positions();
  renderer.setGraph(graphOf([...ids, "h"]), { centre: null, pinCentre: false });
  const after = renderer.positions();
  // Setting the newcomer to undefined on both sides takes it out of the comparison, so this checks
  // the old nodes alone.
  expect({ ...after, "page:h": undefined }).toEqual({ ...before, "page:h": undefined });
  const [[x, y], [homeX, homeY]] = [after["page:h"] ?? [0, 0], after["page:home"] ?? [0, 0]];
  expect(Math.hypot(x - homeX, y - homeY)).toBeLessThan(50);
  await expect.poll(() => events.onRest.mock.calls.length).toBe(2);
});

test("a press opens a page, and with Ctrl a new tab; a drag moves it, and the others follow", async () => {
  await open();
  const { x, y } = placeOf("c");
  await userEvent.click(canvas, { position: { x, y } });
  await userEvent.click(canvas, { position: { x, y }, modifiers: ["Control"] });
  // The corner holds no node, so this press must not add a third entry to the opened pages.
  await userEvent.click(canvas, { position: { x: 5, y: 5 } });
  await expect.poll(openedPages).toEqual([
    ["c", false],
    ["c", true],
  ]);
  const before = renderer.positions();
  const targetPosition = { x: 300, y: 380 };
  // Dragging begins with a press on "c" as well; the count of two opened pages at the end proves
  // that it is not taken for a click.
  await userEvent.dragAndDrop(canvas, canvas, { sourcePosition: { x, y }, targetPosition });
  await expect.poll(() => events.onRest.mock.calls.length).toBe(2);
  expect(renderer.positions()).not.toEqual(before);
  expect(openedPages()).toHaveLength(2);
});

test("the wheel keeps what is under the pointer, and in a page it needs Ctrl", async () => {
  await open();
  const start = placeOf("home");
  // Answers whether the renderer took the event for itself. It has to be cancelable, or
  // defaultPrevented would stay false whatever the renderer does.
  const wheel = (init: WheelEventInit) => {
    const { left, top } = canvas.getBoundingClientRect();
    const place = { clientX: left + start.x, clientY: top + start.y };
    const event = new WheelEvent("wheel", { ...place, cancelable: true, ...init });
    canvas.dispatchEvent(event);
    return event.defaultPrevented;
  };
  const apart = distance(start, placeOf("a"));
  expect(wheel({ deltaY: -300 })).toBe(true);
  // A turn of 300 enlarges distances by e to the power of 0.54, about 1.72.
  await expect.poll(() => distance(placeOf("home"), placeOf("a")) / apart).toBeCloseTo(Math.exp(0.54), 2);
  // The pointer is over "home", so that node must stay where it was while the others move away
  // from it.
  expect(distance(placeOf("home"), start)).toBeLessThan(1.5);
  renderer.destroy();

  await open({ surroundings: "page" });
  // Left alone, the event can still scroll the page; the renderer only gives a hint.
  expect(wheel({ deltaY: -300 })).toBe(false);
  expect(events.onWheelHint).toHaveBeenCalledOnce();
  expect(wheel({ deltaY: -30, ctrlKey: true })).toBe(true);
});

test("two fingers move and zoom the graph in a page, one scrolls", async () => {
  await open({ surroundings: "page" });
  // The page must be taller than the window, or one finger would have nothing to scroll.
  document.body.append(Object.assign(document.createElement("div"), { style: "height: 3000px" }));
  // These touches count from the corner of the outer page, while the tests may run in a scaled
  // frame, so each point is shifted and scaled.
  const frame = window.frameElement?.getBoundingClientRect() ?? new DOMRect();
  const scale = frame.width / window.innerWidth;
  const touch = (type: string, ...points: [x: number, y: number][]) =>
    cdp().send("Input.dispatchTouchEvent", {
      type,
      touchPoints: points.map(([x, y], id) => ({ id, x: frame.left + x * scale, y: frame.top + y * scale })),
    } as never);
  const apart = distance(placeOf("home"), placeOf("a"));
  // The fingers start 100 pixels apart and end at 200 and 400, so the graph should double in size.
  // The comparison without decimals allows a deviation of just under a half.
  await touch("touchStart", [250, 30], [350, 30]);
  for (let step = 1; step <= 10; step++)
    await touch("touchMove", [250 - step * 5, 30 + step], [350 + step * 5, 30 + step]);
  await touch("touchEnd");
  await expect.poll(() => distance(placeOf("home"), placeOf("a")) / apart).toBeCloseTo(2, 0);
  const { x, y } = placeOf("home");
  await touch("touchStart", [20, 380]);
  for (let step = 1; step <= 10; step++) await touch("touchMove", [20, 380 - step * 10]);
  await touch("touchEnd");
  // One finger has moved up by 100 pixels, yet the graph has not moved within its canvas.
  expect(placeOf("home")).toMatchObject({ x, y });
  expect(openedPages()).toEqual([]);
});

test("nodes sway in sight, and nothing is drawn where nobody sees it", async () => {
  await open({ motion: true });
  // Once the layout rests, frames can only come from the swaying, which is what the next check
  // counts.
  await expect.poll(() => events.onRest.mock.calls.length).toBe(1);
  expect(await framesDrawn()).toBeGreaterThan(0);
  // The margin pushes the box far below the window; taking it away must start the drawing again
  // without any other event.
  canvas.parentElement?.style.setProperty("margin-top", "5000px");
  await expect.poll(framesDrawn).toBe(0);
  canvas.parentElement?.style.removeProperty("margin-top");
  await expect.poll(framesDrawn).toBeGreaterThan(0);
});
