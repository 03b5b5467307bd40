import type { DragKind } from "./dragData.ts";
import type { DropPosition } from "./treeDrops.ts";

export interface DropTarget {
  id: string;
  kind: DragKind;
  position: DropPosition;
}

/**
 * What the rows of the page tree share. Every row listens to its own part of it, so that choosing a page
 * or dragging over the tree draws only the rows concerned, however many there are.
 */
export class TreeState {
  /** The page that is dragged from this tree, if any. */
  draggedId = "";
  #selectedId: string;
  /** The pages above the one on screen. */
  #above: readonly string[];
  #expanded = new Set<string>();
  #drop: DropTarget | null = null;
  #listeners = new Set<() => void>();

  constructor(selectedId: string, above: readonly string[]) {
    this.#selectedId = selectedId;
    this.#above = above;
  }

  subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };
  #tell(): void {
    for (const listener of [...this.#listeners]) listener();
  }

  isSelected = (id: string): boolean => this.#selectedId === id;
  isAboveSelected = (id: string): boolean => this.#above.includes(id);
  select(id: string, above: readonly string[]): void {
    if (this.#selectedId === id && this.#above.join() === above.join()) return;
    this.#selectedId = id;
    this.#above = above;
    this.#tell();
  }

  isExpanded = (id: string): boolean => this.#expanded.has(id);
  setExpanded(id: string, isExpanded: boolean): void {
    if (this.#expanded.has(id) === isExpanded) return;
    if (isExpanded) this.#expanded.add(id);
    else this.#expanded.delete(id);
    this.#tell();
  }

  /** The drop target when it is this row. */
  dropOn = (id: string): DropTarget | null => (this.#drop?.id === id ? this.#drop : null);
  setDrop(target: DropTarget | null): void {
    const now = this.#drop;
    if (now === target) return;
    if (now && target && now.id === target.id && now.kind === target.kind && now.position === target.position)
      return;
    this.#drop = target;
    this.#tell();
  }
  endDrag(): void {
    this.draggedId = "";
    this.setDrop(null);
  }
}
