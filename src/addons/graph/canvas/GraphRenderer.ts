/*
 * Keeps a graph on screen by running one frame loop over four parts: the layout that moves the
 * nodes, the camera, the pointer and the drawing. Callers, pointer and layout change the shared
 * picture or the camera and then wake the loop, which has at most one frame pending. Each frame
 * advances the layout first, then the camera, the fades and the swaying, and paints from the
 * result. It asks for another frame while something is still moving, so whatever changes the state
 * from outside has to wake it.
 */
import type { LinkGraph } from "../../../model/graph/linkGraph.ts";
import type {
  GraphControls,
  GraphEvents,
  GraphLayout,
  GraphPlacement,
  GraphSettings,
  GraphSurroundings,
  GraphTheme,
  ScreenPoint,
} from "../graphTypes.ts";
import { isLarge, startingHeat, unfoldedHeat } from "../layout/heat.ts";
import { LayoutFollower } from "../layout/LayoutFollower.ts";
import { nodeRadius } from "../layout/nodeRadius.ts";
import { drawGraph } from "./drawGraph.ts";
import { type CameraPlace, GraphCamera } from "./GraphCamera.ts";
import { GraphPointer } from "./GraphPointer.ts";
import { type GroupSlots, groupColour, groupSlots } from "./groupColours.ts";
import { approach, canSway, fadeNodes, placeNodes } from "./moveNodes.ts";
import { type Picture, pulseTime } from "./picture.ts";
import { emptyScene, nextScene, otherEnd, type SceneNode } from "./scene.ts";
import { radiiOf, sentGraph } from "./sentGraph.ts";
import { watchSurroundings } from "./watchSurroundings.ts";

/** A stored layout opens within this time. */
const openingTime = 900;
/** Cooler than this, the camera stays where it is, and the nodes begin to sway. */
const followedHeat = 0.04;
/**
 * Higher than the limit above, so the swaying can already fade in while the camera still follows
 * the last bit of unfolding.
 */
const swayingHeat = 0.06;
/** Nothing but swaying is drawn so often at most. */
const swayingInterval = 32;
/** Nor does anything sway while somebody writes, who has the processor for so long after each key. */
const writingTime = 1500;

/** What moves the nodes; other settings are about the look. */
const forceSettings = ["center", "repel", "linkStrength", "linkDistance", "cluster", "nodeSize"] as const;

/**
 * The node itself belongs to the set, so one without links is still highlighted.
 */
const withNeighbours = (node: SceneNode): ReadonlySet<SceneNode> =>
  new Set([node, ...node.links.map((link) => otherEnd(link, node))]);

/**
 * Shows a graph on a canvas and lets people look around in it. It draws while something moves, and only as long as
 * somebody can see it.
 */
export class GraphRenderer implements GraphControls {
  readonly #canvas: HTMLCanvasElement;
  readonly #context: CanvasRenderingContext2D;
  readonly #events: GraphEvents;
  readonly #camera = new GraphCamera();
  readonly #layout = new LayoutFollower(() => this.#wake());
  readonly #pointer: GraphPointer;
  readonly #picture: Picture;
  readonly #unwatch: () => void;
  #slots: GroupSlots = new Map();
  /**
   * The pending animation frame, or 0 when none is.
   */
  #frame = 0;
  #lastFrame = 0;
  #lastDrawn = 0;
  #isInSight = true;
  /**
   * Set when the view changes between frames; the next frame reads and clears it in #moveCamera.
   */
  #hasNewView = false;
  /** The camera keeps the whole graph in view while it unfolds, until somebody takes it. */
  #isFollowing = false;
  /** The layout comes at once, and is to be seen as a whole. */
  #isAwaited = false;
  /**
   * Minus infinity stands for no opening: the share opened then comes out as 1, and no frame
   * counts as part of an opening.
   */
  #openingStart = Number.NEGATIVE_INFINITY;
  /** From 0 to 1: how much the nodes sway, which they do once they rest. */
  #sway = 0;
  /** In milliseconds: how long they have swayed. */
  #swayed = 0;
  /**
   * Defined while the pause after a key lasts; #draw then doesn't wake itself for swaying alone.
   */
  #writing: ReturnType<typeof setTimeout> | undefined;
  /**
   * Whether nodes have moved since positions() was last called.
   */
  #hasMoved = false;
  #isUnfolded = false;

  constructor(
    canvas: HTMLCanvasElement,
    settings: GraphSettings,
    theme: GraphTheme,
    events: GraphEvents = {},
    surroundings: GraphSurroundings = "view",
  ) {
    this.#canvas = canvas;
    this.#context = canvas.getContext("2d") as CanvasRenderingContext2D;
    this.#events = events;
    // The drawing helpers get this very object, so it is changed in place and never replaced.
    this.#picture = {
      ...{ scene: emptyScene, camera: this.#camera, settings, theme, ratio: 1, time: 0, hovered: null },
      ...{ highlight: null, highlightLevel: 0, matches: null, centre: null, isAroundCentre: false },
      pulse: null,
    };
    this.#pointer = new GraphPointer(canvas, surroundings, {
      camera: this.#camera,
      nodeAt: this.#nodeAt,
      hover: this.#hover,
      // The layout knows nodes by index, so the object itself is compared: a node of an earlier
      // scene could carry an index that now means another one.
      drag: (node, { x, y }) => {
        // Somebody may have deleted its page meanwhile.
        if (this.#picture.scene.byId.get(node.id) === node) this.#layout.hold(node.index, x, y);
        this.#wake();
      },
      drop: () => this.#layout.release(),
      open: (node, newTab) => events.onOpen?.(node.data, { newTab }),
      takeCamera: () => {
        this.#camera.stop();
        this.#isFollowing = false;
      },
      cameraMoved: this.#cameraMoved,
      // What was pressed comes to the middle; zoomed() serves just for the scale and its limits.
      // From 1 it goes to 1.8, from 6 to 8 and not to 10.8.
      comeCloser: (point) => {
        const { x, y } = this.#camera.toGraph(point);
        this.#flyTo({ x, y, k: this.#camera.zoomed(point, 1.8).k }, 350);
      },
      wheelPassed: () => events.onWheelHint?.(),
    });

    this.#unwatch = watchSurroundings(canvas.parentElement ?? canvas, {
      resize: this.#resize,
      sight: this.#beSeen,
      fonts: () => {
        for (const node of this.#picture.scene.nodes) node.label = null;
        this.#wake();
      },
      keys: this.#pauseForWriting,
    });
    // The camera starts at 1 by 1 pixel, so it needs the real size before anything can be fitted.
    this.#resize();
  }

  /**
   * Replaces the scene, building on the last one. The new scene and the slots must be in the
   * picture before the nodes are coloured, and hover and pulse are checked against the new scene.
   * A graph counts as the first one whenever the scene before it was empty, so an empty graph
   * leaves the opening to the next.
   */
  setGraph(graph: LinkGraph, { centre, pinCentre, slots, positions }: GraphPlacement): void {
    const picture = this.#picture;
    const { settings, scene: last } = picture;
    const { motion, nodeSize } = settings;
    const isFirst = last.nodes.length === 0;
    const now = performance.now();
    const next = nextScene(last, graph, { positions, nodeSize, isUnfolding: motion, now });
    const { scene, newcomers } = next;
    const count = scene.nodes.length;
    picture.scene = scene;
    picture.centre = scene.byId.get(centre ?? "") ?? null;
    picture.isAroundCentre = pinCentre && picture.centre !== null;
    this.#slots = slots ?? groupSlots(graph.nodes);
    this.#colourNodes();
    // What is gone can't be pointed at, and what stays may have other links.
    const { hovered, pulse } = picture;
    if (hovered && !scene.byId.has(hovered.id)) this.#hover(null, null);
    else if (hovered) picture.highlight = withNeighbours(hovered);
    if (pulse && !scene.byId.has(pulse.node.id)) picture.pulse = null;

    const heat = startingHeat(count, newcomers, isFirst);
    // With few newcomers the graph counts as unfolded from the start, and hasMoved may report the
    // first movement. Of 200 nodes, 19 new ones are few and 20 are not; then the heat has to fall
    // below unfoldedHeat first.
    this.#isUnfolded = heat < 1 && newcomers < count / 10;
    // Stays set if another graph comes before the awaited layout has been drawn; otherwise the
    // finished graph would not be fitted.
    this.#isAwaited = !motion && heat > 0 && (isFirst || this.#isAwaited);
    this.#layout.show(scene.nodes, {
      type: "show",
      graph: sentGraph(scene, next.before, picture.isAroundCentre ? picture.centre : null),
      settings,
      heat,
      isSettled: this.#isAwaited,
    });
    // The view jumps to the whole graph at once. Jumping leaves #isFollowing alone, so the camera
    // goes on following from there while the nodes unfold.
    if (isFirst && count > 0) {
      this.#isFollowing = motion && heat > 0;
      if (motion && heat < 1) this.#openingStart = now;
      this.fit(false);
    }
    this.#wake();
  }

  /**
   * Takes over new data for nodes already shown, without touching links or layout. Unknown ids are
   * skipped, and each label is reset because its text may have changed.
   */
  updateData(graph: LinkGraph): void {
    for (const data of graph.nodes) {
      const node = this.#picture.scene.byId.get(data.id);
      if (node) Object.assign(node, { data, label: null });
    }
    this.#colourNodes();
    this.#wake();
  }

  setSettings(settings: GraphSettings): void {
    const { scene, settings: last } = this.#picture;
    this.#picture.settings = settings;
    // The layout is warmed again just for settings that act on it. The radii are renewed first,
    // since the message to the layout carries them.
    if (forceSettings.some((name) => settings[name] !== last[name])) {
      for (const node of scene.nodes)
        node.radius = nodeRadius(node.data, node.links.length, settings.nodeSize);
      this.#layout.ask({ type: "settings", settings, radii: radiiOf(scene), heat: 0.3 });
    }
    this.#wake();
  }

  setTheme(theme: GraphTheme): void {
    this.#picture.theme = theme;
    this.#colourNodes();
    this.#wake();
  }

  /**
   * An empty set is treated like null: no search, rather than a search without results.
   */
  setMatches(ids: ReadonlySet<string> | null): void {
    this.#picture.matches = ids?.size ? ids : null;
    this.#wake();
  }

  /**
   * False during the first unfolding, however much moves, so that half-finished positions are not
   * reported as a change.
   */
  get hasMoved(): boolean {
    return this.#hasMoved && this.#isUnfolded;
  }

  /**
   * Reading the positions also resets hasMoved, so call it when they are really taken. They are
   * rounded to whole units of the graph.
   */
  positions(): GraphLayout {
    this.#hasMoved = false;
    const { nodes } = this.#picture.scene;
    return Object.fromEntries(nodes.map(({ id, x, y }) => [id, [Math.round(x), Math.round(y)]]));
  }

  /**
   * With animation this ends the following, through #flyTo; without it the camera jumps and may go
   * on following. An empty graph has no place to fit and changes nothing.
   */
  fit(animate = true): void {
    const place = this.#wholePlace();
    if (!place) return;
    if (animate) this.#flyTo(place, 700);
    else this.#camera.jumpTo(place);
    this.#wake();
  }

  focus(id: string, zoom = 1.6): void {
    const node = this.#picture.scene.byId.get(id);
    if (!node) return;
    // Never zooms out: a scale of 3 stays 3, while 0.5 becomes 1.6.
    this.#flyTo({ x: node.x, y: node.y, k: Math.max(this.#camera.place.k, zoom) }, 800);
    this.#picture.pulse = { node, start: performance.now() };
  }

  zoomBy(factor: number): void {
    const { width, height } = this.#camera;
    this.#flyTo(this.#camera.zoomed({ x: width / 2, y: height / 2 }, factor), 250);
  }

  /**
   * Lets the nodes appear again in order of creation, at even intervals whatever time lay between
   * them: four nodes in 6000 ms come at 0, 2000, 4000 and 6000. The sorting makes a copy, because
   * the scene's own order must stay. With a single node the divisor is kept at 1, as 0 / 0 would
   * give no valid time.
   */
  replay(duration = 6000): void {
    const { nodes } = this.#picture.scene;
    const now = performance.now();
    const ordered = nodes.toSorted((a, b) => a.data.createdAt - b.data.createdAt);
    for (const [index, node] of ordered.entries()) {
      node.revealAt = now + (index / Math.max(1, nodes.length - 1)) * duration;
      node.appear = 0;
    }
    this.#layout.ask({ type: "warm", heat: isLarge(nodes.length) ? 0.05 : 0.5 });
    this.fit();
  }

  /**
   * The place on the canvas is the one stored in the node, while the radius is scaled with the
   * camera as it is now.
   */
  nodeScreen(id: string): (ScreenPoint & { radius: number }) | null {
    const node = this.#picture.scene.byId.get(id);
    return node ? { x: node.screenX, y: node.screenY, radius: node.shown * this.#camera.place.k } : null;
  }

  groupColour(group: string): string {
    return groupColour(group, this.#slots, this.#picture.theme.dark);
  }

  destroy(): void {
    // Comes first, so that a late call of #wake can't request a frame any more.
    this.#isInSight = false;
    cancelAnimationFrame(this.#frame);
    clearTimeout(this.#writing);
    this.#unwatch();
    this.#pointer.destroy();
    this.#layout.end();
  }

  /**
   * Depends on the slots and the theme, so it has to run after either changes. Each group's colour
   * is worked out once per run; daily nodes take the muted one whatever their group.
   */
  #colourNodes(): void {
    const { scene, theme } = this.#picture;
    const colours = new Map<string, string>();
    for (const node of scene.nodes) {
      const { group, daily } = node.data;
      const colour = colours.get(group) ?? this.groupColour(group);
      colours.set(group, colour);
      node.colour = daily ? theme.muted : colour;
    }
  }

  /** From where all nodes are seen. */
  #wholePlace(): CameraPlace | null {
    const { nodes } = this.#picture.scene;
    // Without nodes the bounds would stay infinite and give no usable place.
    if (nodes.length === 0) return null;
    const bounds = { left: Infinity, top: Infinity, right: -Infinity, bottom: -Infinity };
    for (const { x, y, radius } of nodes) {
      bounds.left = Math.min(bounds.left, x - radius);
      bounds.top = Math.min(bounds.top, y - radius);
      bounds.right = Math.max(bounds.right, x + radius);
      bounds.bottom = Math.max(bounds.bottom, y + radius);
    }
    return this.#camera.placeFor(bounds);
  }

  /**
   * Any flight ends the following, or the next frame would pull the camera back to the whole
   * graph.
   */
  #flyTo(place: CameraPlace, duration: number): void {
    this.#isFollowing = false;
    if (this.#picture.settings.motion) this.#camera.flyTo(place, duration, performance.now());
    else this.#camera.jumpTo(place);
    this.#hasNewView = true;
    this.#wake();
  }

  readonly #cameraMoved = () => {
    this.#hasNewView = true;
    this.#wake();
  };

  /**
   * Among nodes within reach the one whose centre is nearest wins. The reach is in pixels and
   * isn't scaled: a node shown with radius 5 at scale 2 is hit up to 14 pixels away with a reach
   * of 4. Nodes a replay has not revealed yet are skipped.
   */
  readonly #nodeAt = ({ x, y }: ScreenPoint, reach: number): SceneNode | null => {
    const { scene, time } = this.#picture;
    const { k } = this.#camera.place;
    let nearest: SceneNode | null = null;
    let least = Number.POSITIVE_INFINITY;
    for (const node of scene.nodes) {
      if (time < node.revealAt) continue;
      const distance = Math.hypot(node.screenX - x, node.screenY - y);
      if (distance < least && distance <= node.shown * k + reach) [nearest, least] = [node, distance];
    }
    return nearest;
  };

  readonly #hover = (node: SceneNode | null, point: ScreenPoint | null) => {
    const picture = this.#picture;
    // Moving about on the same node reports nothing, so onHover gets the point where the node was
    // entered.
    if (node === picture.hovered) return;
    picture.hovered = node;
    // Without a node the others come back slowly: the highlight lasts until they have.
    if (node) picture.highlight = withNeighbours(node);
    this.#events.onHover?.(node?.data ?? null, node ? point : null);
    this.#wake();
  };

  readonly #resize = () => {
    const { parentElement } = this.#canvas;
    const { clientWidth, clientHeight } = parentElement ?? this.#canvas;
    const [width, height] = [Math.max(1, clientWidth), Math.max(1, clientHeight)];
    // The interface may be enlarged as a whole.
    const enlarged = parentElement ? parentElement.getBoundingClientRect().width / width || 1 : 1;
    // A parent 800 pixels wide that is displayed 1000 wide is enlarged by 1.25; at a device ratio
    // of 2 the canvas gets 2.5 times its CSS size, 2000 pixels.
    const ratio = (window.devicePixelRatio || 1) * enlarged;
    const { width: lastWidth, height: lastHeight } = this.#camera;
    // Setting the size of a canvas empties it even if the size is the same, so unchanged measures
    // end here.
    if (width === lastWidth && height === lastHeight && ratio === this.#picture.ratio) return;
    Object.assign(this.#camera, { width, height });
    this.#picture.ratio = ratio;
    this.#canvas.width = Math.round(width * ratio);
    this.#canvas.height = Math.round(height * ratio);
    Object.assign(this.#canvas.style, { width: `${width}px`, height: `${height}px` });
    // Anything fitted before the canvas had a real size was fitted to one pixel, so it is done
    // again.
    if (lastWidth <= 1 || lastHeight <= 1) this.fit(false);
    // A canvas of another size is empty: waiting for the next frame would let it flicker.
    if (!this.#layout.isWaiting) this.#paint();
    this.#wake();
  };

  readonly #beSeen = (isInSight: boolean) => {
    this.#isInSight = isInSight;
    this.#layout.ask({ type: "pause", isPaused: !isInSight });
    if (isInSight) this.#wake();
    else this.#sleep();
  };

  /**
   * Each key restarts the wait. If nothing sways there is nothing to pause, and frames needed for
   * other movement go on meanwhile.
   */
  readonly #pauseForWriting = () => {
    if (!this.#isInSight || this.#sway === 0) return;
    clearTimeout(this.#writing);
    this.#writing = setTimeout(() => {
      this.#writing = undefined;
      this.#wake();
    }, writingTime);
  };

  #sleep(): void {
    cancelAnimationFrame(this.#frame);
    this.#frame = 0;
  }

  /**
   * Any number of calls before the next frame lead to one frame. Out of sight nothing is
   * requested; #beSeen wakes the loop on return.
   */
  #wake(): void {
    if (this.#isInSight) this.#frame ||= requestAnimationFrame(this.#draw);
  }

  readonly #draw = (time: number) => {
    // Cleared before anything else, so that #wake can request the next frame from within this one.
    this.#frame = 0;
    // After a pause the gap may be seconds long; counted as 64 ms at most, it makes nothing leap.
    const passed = Math.min(64, time - this.#lastFrame);
    this.#lastFrame = time;
    // Who wants no motion sees the finished graph at once.
    if (this.#layout.isWaiting) return;
    const picture = this.#picture;
    picture.time = time;

    // The layout goes before the camera, which follows the bounds of the nodes as they are now.
    const hasMoved = this.#layout.advance(time, passed);
    if (this.#isAwaited) this.fit(false);
    this.#isAwaited = false;
    const hasNewView = this.#moveCamera(time, passed);
    const isFading = fadeNodes(picture, passed);
    const isPointing = this.#fadeHighlight(passed);
    const isOpening = time < this.#openingStart + openingTime;
    const isSwaying = this.#swayOn(passed);
    if (picture.pulse && time > picture.pulse.start + pulseTime) picture.pulse = null;

    const isBusy = hasMoved || hasNewView || isFading || isPointing || isOpening || picture.pulse !== null;
    // Swaying alone is painted every 32 ms, so about every second frame at 60 a second. When
    // nothing moves any more, this last frame is still painted.
    if (isBusy || !isSwaying || time - this.#lastDrawn >= swayingInterval) {
      this.#lastDrawn = time;
      this.#paint();
    }
    if (isBusy || (isSwaying && !this.#writing)) this.#wake();
    if (hasNewView || hasMoved) this.#events.onViewChange?.();
    if (hasMoved) this.#noteMoved();
  };

  #paint(): void {
    const opened = Math.min(1, Math.max(0, (this.#picture.time - this.#openingStart) / openingTime));
    placeNodes(this.#picture, { sway: this.#sway, swayed: this.#swayed, opened });
    drawGraph(this.#context, this.#picture);
  }

  /** Answers whether other things are seen than in the last frame. */
  #moveCamera(time: number, passed: number): boolean {
    // While somebody presses, the pointer moves the camera itself, and neither following nor a
    // flight may interfere.
    const hasNewView = this.#hasNewView;
    this.#hasNewView = false;
    if (this.#pointer.isPressed) return hasNewView;
    const place = this.#isFollowing && this.#wholePlace();
    // The camera advances on the left of the "or", so a new view never keeps it from taking its
    // step.
    if (!place) return this.#camera.advance(time, passed) || hasNewView;
    this.#camera.follow(place, passed);
    this.#isFollowing = this.#layout.heat >= followedHeat;
    return true;
  }

  /** Answers whether the highlight changes, or dots travel along its links. */
  #fadeHighlight(passed: number): boolean {
    const picture = this.#picture;
    const { motion } = picture.settings;
    const target = picture.hovered ? 1 : 0;
    // Compared before the level changes, so the frame that reaches the target still counts as
    // fading. A frame of 16 ms moves the level by 0.1; without motion it changes in one step.
    const isFading = picture.highlightLevel !== target;
    const step = motion ? passed / 160 : 1;
    picture.highlightLevel = target
      ? Math.min(1, picture.highlightLevel + step)
      : Math.max(0, picture.highlightLevel - step);
    if (picture.highlightLevel === 0 && !picture.hovered) picture.highlight = null;
    return isFading || (motion && picture.hovered !== null);
  }

  /** Answers whether the nodes sway. */
  #swayOn(passed: number): boolean {
    const isCalm = !this.#pointer.isPressed && this.#layout.heat < swayingHeat;
    this.#sway = canSway(this.#picture) ? approach(this.#sway, isCalm ? 1 : 0, passed / 900, 0.001) : 0;
    // This clock stands still while nothing sways, so the movement resumes where it stopped.
    if (this.#sway > 0) this.#swayed += passed;
    return this.#sway > 0;
  }

  #noteMoved(): void {
    this.#hasMoved = true;
    // Once true it stays so until setGraph decides anew, even if the layout is warmed again.
    this.#isUnfolded ||= this.#layout.heat < unfoldedHeat;
    if (this.#layout.isAtRest) this.#events.onRest?.();
  }
}
