import { innerLists, mapInnerLists } from "../blocks/blockWalk.ts";
import type { Block } from "../records.ts";

/** A block and the block, column or row whose list it stands in; that is "" on the page itself. */
export interface Place {
  block: Block;
  holderId: string;
}

/** Every block of a page under its id, from top to bottom; a merged page may have one more than once. */
export type Places = ReadonlyMap<string, Place[]>;

export interface PageVersions {
  base: Places;
  local: Places;
  remote: Places;
}

export function placesIn(blocks: Block[], holderId = "", places = new Map<string, Place[]>()): Places {
  for (const block of blocks) {
    const place = { block, holderId };
    const known = places.get(block.id);
    if (known) known.push(place);
    else places.set(block.id, [place]);
    mapInnerLists(block, (list, id) => {
      placesIn(list, id, places);
      return list;
    });
  }
  return places;
}

/** Whether two versions of a list hold the same kinds of blocks in the same places, whatever is written in them. */
export function hasSameShape(a: Block[], b: Block[]): boolean {
  const isSame = (block: Block, other: Block | undefined): boolean => {
    if (block === other) return true;
    if (!other || block.id !== other.id || block.type !== other.type) return false;
    const [lists, others] = [innerLists(block), innerLists(other)];
    return lists.length === others.length && lists.every((list, at) => hasSameShape(list, others[at] ?? []));
  };
  return a === b || (a.length === b.length && a.every((block, at) => isSame(block, b[at])));
}
