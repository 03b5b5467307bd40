import { marks } from "../../seams/blockMarks.ts";

export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** A block as it stands on the screen. Boxes are measured when they are asked for. */
export interface PlacedShell {
  id: string;
  isDragged: boolean;
  box: Box;
  /** It begins at its right edge, and has its handle there. */
  isRtl: boolean;
  /** The lists inside it, in the order of the document. */
  lists: readonly PlacedList[];
  /** The columns of a column set. */
  columns: readonly { box: Box; list: PlacedList }[];
  /** The line of a toggle that stays when it is closed. */
  summary: Box | null;
}

/** The blocks of one list, from the top down. */
export type PlacedList = readonly PlacedShell[];

/** The first block that ends below a height; a long list is not measured for it, only halved. */
export function firstBelow(list: readonly { box: Box }[], y: number): number {
  let [low, high] = [0, list.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((list[middle] as { box: Box }).box.bottom > y) high = middle;
    else low = middle + 1;
  }
  return low;
}

/** Heights on the screen between which blocks are looked for. */
type Heights = readonly [top: number, bottom: number];

/** Measures an element at most once. */
class MeasuredShell implements PlacedShell {
  readonly #element: HTMLElement;
  readonly #heights: Heights;
  #box: Box | undefined;

  constructor(element: HTMLElement, heights: Heights) {
    this.#element = element;
    this.#heights = heights;
  }
  get id(): string {
    return this.#element.dataset.blockId ?? "";
  }
  get isDragged(): boolean {
    return this.#element.classList.contains("dragging");
  }
  get box(): Box {
    this.#box ??= this.#element.getBoundingClientRect();
    return this.#box;
  }
  get isRtl(): boolean {
    return getComputedStyle(this.#element).direction === "rtl";
  }
  get #editors(): HTMLElement[] {
    const editors = this.#element.querySelectorAll<HTMLElement>(`.${marks.editor}:not(${marks.dragRoot})`);
    return [...editors].filter(
      (editor) => editor.parentElement?.closest(`.${marks.shell}`) === this.#element,
    );
  }
  get lists(): PlacedList[] {
    return this.#editors.map((editor) => placedList(editor, this.#heights));
  }
  get columns(): { box: Box; list: PlacedList }[] {
    if (!this.#element.classList.contains("block-columns")) return [];
    return this.#editors.map((editor) => ({
      box: (editor.parentElement ?? editor).getBoundingClientRect(),
      list: placedList(editor, this.#heights),
    }));
  }
  get summary(): Box | null {
    if (!this.#element.classList.contains("block-toggle")) return null;
    return this.#element.querySelector(".toggle-summary")?.getBoundingClientRect() ?? null;
  }
}

const isShownShell = (child: Element): child is HTMLElement =>
  child instanceof HTMLElement && !child.hidden && child.classList.contains(marks.shell);

/** The runs into which an editor divides its blocks; those off the screen have no layout yet. */
const runsOf = (editor: HTMLElement) => [...editor.children].filter((child) => child.matches(".block-run"));

/** The block of this very editor that an element belongs to. */
export function ownShellOf(editor: HTMLElement, target: Element): HTMLElement | null {
  for (let shell = target.closest<HTMLElement>(`.${marks.shell}`); shell; ) {
    const holder = shell.parentElement?.closest(`.${marks.editor}`);
    if (holder === editor) return shell;
    shell = holder?.closest<HTMLElement>(`.${marks.shell}`) ?? null;
  }
  return null;
}

/** The blocks that an editor shows between two heights, with some around them. */
export function placedList(editor: HTMLElement, heights: Heights): PlacedList {
  const [top, bottom] = heights;
  const runs = runsOf(editor).map((element) => ({
    element,
    get box() {
      return element.getBoundingClientRect();
    },
  }));
  const first = firstBelow(runs, top);
  let end = first;
  while (end < runs.length && (runs[end]?.box.top ?? 0) <= bottom) end++;
  return runs
    .slice(Math.max(0, first - 1), end + 1)
    .flatMap(({ element }) => [...element.children].filter(isShownShell))
    .map((element) => new MeasuredShell(element, heights));
}
