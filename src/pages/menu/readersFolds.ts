import { mapInnerLists } from "../../model/blocks/blockWalk.ts";
import { mapShared } from "../../model/mapShared.ts";
import { deepEqual } from "../../model/merge/deepEqual.ts";
import type { Block } from "../../model/records.ts";

/** Which toggles somebody opened or closed who may only read the page. */
export type ReadersFolds = ReadonlyMap<string, boolean>;

export const noFolds: ReadersFolds = new Map();

function mapToggles(blocks: Block[], isOpen: (id: string, stored: boolean) => boolean): Block[] {
  return mapShared(blocks, (block) => {
    const inner = mapInnerLists(block, (list) => mapToggles(list, isOpen));
    if (inner.type !== "toggle") return inner;
    const open = isOpen(inner.id, inner.open);
    return open === inner.open ? inner : { ...inner, open };
  });
}

/** The blocks as the reader folded them; the very list without any folds. */
export function withFolds(blocks: Block[], folds: ReadersFolds): Block[] {
  return folds.size === 0 ? blocks : mapToggles(blocks, (id, stored) => folds.get(id) ?? stored);
}

/** The folds that lead from the stored blocks to the given ones; null when anything else changed. */
export function readFolds(stored: Block[], blocks: Block[]): ReadersFolds | null {
  const close = () => false;
  if (!deepEqual(mapToggles(stored, close), mapToggles(blocks, close))) return null;
  const folds = new Map<string, boolean>();
  mapToggles(blocks, (id, open) => {
    folds.set(id, open);
    return open;
  });
  return folds;
}
