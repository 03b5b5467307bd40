import { prefersReducedMotion } from "../../ui/motion.ts";
import { focusLitRange } from "./focusLighting.ts";
import { documentBlockShells, documentShellOf, shellBlockType } from "./zenDocument.ts";
import type { FocusLevel } from "./zenSettings.ts";

/** The line that is written lies at this share of the page's height. */
const caretHeight = 0.4;
const slack = 6;
/** So long after a key the caret is where it is because of that. */
const keyTime = 400;

export function selectedElement(): Element | null {
  const anchor = getSelection()?.anchorNode ?? null;
  return anchor instanceof Element ? anchor : (anchor?.parentElement ?? null);
}

/** Scrolls by a length measured on the screen, whatever the scale of the interface. */
export function scrollOnScreen(scroller: Element, distance: number, behavior: ScrollBehavior): void {
  scroller.scrollBy({ top: distance / (scroller.currentCSSZoom ?? 1), behavior });
}

/** Brings the line with the caret to its height on the screen, as far as the page reaches. */
export function holdCaretLine(behavior: ScrollBehavior): void {
  const element = selectedElement();
  const scroller = documentShellOf(element)?.closest(".page-scroll, .row-peek-scroll");
  const selection = getSelection();
  // Browsers do not tell where the caret of a field is, and follow it themselves.
  const isInField = document.activeElement?.matches("input, textarea");
  if (!element || !scroller || !selection?.rangeCount || isInField) return;
  const [firstLine = element.getBoundingClientRect()] = selection.getRangeAt(0).getClientRects();
  const { top, height } = scroller.getBoundingClientRect();
  const distance = firstLine.top - top - height * caretHeight;
  if (Math.abs(distance) > slack) scrollOnScreen(scroller, distance, behavior);
}

/** The block in which people are. A row that is closing still holds the selection, and takes it along. */
function writtenShell(): HTMLElement | null {
  const selected = selectedElement();
  return (
    documentShellOf(document.activeElement) ?? documentShellOf(selected?.closest("[inert]") ? null : selected)
  );
}

/** The blocks that are lit while somebody writes in one of them. */
function litShells(shell: HTMLElement, level: FocusLevel): HTMLElement[] {
  if (level === "paragraph") return [shell];
  const shells = documentBlockShells(shell.closest<HTMLElement>(".page-document"));
  return shells.slice(...focusLitRange(shells.map(shellBlockType), shells.indexOf(shell), level));
}

/** Differs as soon as another block is written in, becomes a heading, or gets neighbours. */
const surroundingsOf = ({ className, parentElement: run }: HTMLElement) =>
  `${className} ${run?.childElementCount} ${run?.parentElement?.childElementCount}`;

/** Takes the light away from every block but these. */
class Light {
  #lit = new Set<HTMLElement>();
  #shell: HTMLElement | null = null;
  #surroundings = "";

  /** At every letter: while the caret stays where it is, this looks at nothing else. */
  follow(shell: HTMLElement | null, level: FocusLevel): void {
    const surroundings = shell ? surroundingsOf(shell) : "";
    if (shell === this.#shell && surroundings === this.#surroundings) return;
    this.#shell = shell;
    this.#surroundings = surroundings;
    const lit = new Set(shell && level !== "off" ? litShells(shell, level) : []);
    for (const element of this.#lit) if (!lit.has(element)) delete element.dataset.zenLit;
    for (const element of lit) element.dataset.zenLit = "";
    this.#lit = lit;
    document.documentElement.toggleAttribute("data-zen-lit", lit.size > 0);
  }
}

/** Lights up what is being written, and holds its line at one height. The answer ends that. */
export function followWriting(level: FocusLevel): () => void {
  const light = new Light();
  let frame = 0;
  let lastKeyAt = Number.NEGATIVE_INFINITY;
  const follow = () => {
    frame = 0;
    light.follow(writtenShell(), level);
    if (performance.now() - lastKeyAt < keyTime) holdCaretLine(prefersReducedMotion() ? "instant" : "smooth");
  };
  const onSelection = () => {
    frame ||= requestAnimationFrame(follow);
  };
  const onKey = () => {
    lastKeyAt = performance.now();
  };
  const settle = () => holdCaretLine("instant");
  follow();
  // The window has another height then.
  document.addEventListener("fullscreenchange", settle);
  document.addEventListener("selectionchange", onSelection);
  // A row that closes takes the selection with it, and nothing tells of that.
  document.addEventListener("focusin", onSelection);
  window.addEventListener("keydown", onKey, true);
  return () => {
    cancelAnimationFrame(frame);
    document.removeEventListener("fullscreenchange", settle);
    document.removeEventListener("selectionchange", onSelection);
    document.removeEventListener("focusin", onSelection);
    window.removeEventListener("keydown", onKey, true);
    light.follow(null, level);
  };
}
