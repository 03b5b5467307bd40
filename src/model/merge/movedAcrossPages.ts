import { copyPageMap, type PageMap } from "../pageMap.ts";
import type { Block, Page } from "../records.ts";
import { deepEqual } from "./deepEqual.ts";
import { withCopy } from "./joinCopies.ts";
import { mergeBlock } from "./mergeBlocks.ts";
import {
  blocksOf,
  findBlock,
  findBlocks,
  holdsWordsOf,
  markChanged,
  takeOut,
  withBlocks,
} from "./pageBlocks.ts";
import { hasSameShape, placesIn } from "./places.ts";

interface Copy {
  pageId: string;
  block: Block;
}

/** A block that both sides brought to a page: as it came from the other side, from here, and as it was merged. */
interface MetCopy extends Copy {
  own: Block;
  merged: Block | undefined;
}

/**
 * Pages are merged one by one, which knows nothing of blocks that moved from one to another: a block that
 * one side edited while the other moved it away would stay on the old page and stand on the new one as well.
 * This follows such blocks. It must be told of every page that both sides changed, and asked once all pages
 * are merged.
 */
export class MovedBlocks {
  /** Blocks that stayed on a page because one side had changed them, as they were before. */
  readonly #stayed = new Map<string, Copy>();
  readonly #met = new Map<string, MetCopy>();
  /** Blocks that both sides took away from a page, as they were there. */
  readonly #left = new Map<string, Block>();
  /** Blocks that went from a page because one side took them away, as the other side still had them there. */
  readonly #gone = { here: new Map<string, Copy>(), there: new Map<string, Copy>() };
  /** A block stayed since the last time: it may have been on its new page for long. */
  #hasNew = false;

  note(
    base: Page | null | undefined,
    local: Page | null | undefined,
    remote: Page | null | undefined,
    merged: Page | null | undefined,
  ): void {
    const pageId = (merged ?? base)?.id;
    const isWritten = [local, remote].every((side) => hasSameShape(blocksOf(side), blocksOf(base)));
    if (pageId === undefined || isWritten) return;
    const versions = [base, local, remote, merged].map((page) => placesIn(blocksOf(page)));
    for (const id of new Set(versions.flatMap((places) => [...places.keys()]))) {
      const [old, own, other, now] = versions.map((places) => places.get(id)?.[0]?.block);
      if (old && !own && !other) this.#left.set(id, old);
      if (old && now && !(own && other)) {
        this.#stayed.set(id, { pageId, block: old });
        this.#hasNew = true;
      } else if (!old && own && other) this.#met.set(id, { pageId, block: other, own, merged: now });
      else if (!now && own) this.#gone.here.set(id, { pageId, block: own });
      else if (!now && other) this.#gone.there.set(id, { pageId, block: other });
    }
  }

  /**
   * Joins what both sides wrote in a block that moved, on its new page. A block that is not found there yet
   * stays where it is until others have changed further pages. The same map when nothing moved.
   */
  follow(pages: PageMap, changed: Iterable<string> = []): PageMap {
    const { here, there } = this.#gone;
    let joined = pages;
    if (this.#stayed.size + this.#met.size + there.size > 0) {
      const next = copyPageMap(pages);
      const followed = this.#joinStayed(next, this.#hasNew ? Object.keys(pages) : changed);
      const isChanged = this.#joinMet(next) || followed.size > 0;
      // Blocks that came there alone and inside another one may have gone with the copies of that.
      const mustStand = isChanged ? [...this.#met, ...followed] : [];
      if (this.#bringBack(next, mustStand) || isChanged) joined = next;
    }
    this.#hasNew = false;
    for (const known of [this.#met, this.#left, here, there]) known.clear();
    return joined;
  }

  #joinStayed(pages: PageMap, among: Iterable<string>): ReadonlyMap<string, Copy> {
    const followed = new Map<string, Copy>();
    const homes = findBlocks(pages, this.#stayed, among);
    // Blocks that hold others come first, and take their content along.
    for (const [id, { pageId, block: before }] of [...this.#stayed]) {
      const home = pages[homes.get(id)?.find((other) => other !== pageId) ?? ""];
      const moved = findBlock(blocksOf(home), id);
      const old = moved && takeOut(pages[pageId], id);
      if (!home || !old) continue;
      this.#stayed.delete(id);
      // A copy that lacks words may be an older one, which never had them: then nothing was deleted.
      pages[home.id] = holdsWordsOf(moved, before)
        ? withBlocks(home, id, [mergeBlock(before, old.taken, moved)])
        : withCopy(home, id, old.taken, pageId, before);
      pages[pageId] = old.page;
      markChanged(pages, [home.id, pageId]);
      followed.set(id, { pageId: home.id, block: findBlock(blocksOf(pages[home.id]), id) ?? moved });
    }
    return followed;
  }

  #joinMet(pages: PageMap): boolean {
    let isChanged = false;
    for (const [id, { pageId, block: theirs, own, merged }] of this.#met) {
      const page = pages[pageId];
      const found = findBlock(blocksOf(page), id);
      if (!page || !found || deepEqual(own, theirs)) continue;
      const before = this.#left.get(id);
      // It was merged without knowing what both came from.
      const ours = deepEqual(found, merged) ? own : found;
      pages[pageId] = before
        ? withBlocks(page, id, [mergeBlock(before, ours, theirs)])
        : withCopy(page, id, theirs, "again");
      isChanged = true;
    }
    return isChanged;
  }

  /** Of a block that stood on two pages, each side may have taken away the copy that the other kept. */
  #bringBack(pages: PageMap, mustStand: readonly [id: string, copy: Copy][]): boolean {
    let isChanged = false;
    const { here, there } = this.#gone;
    const both = new Map([...Array.from(there).filter(([id]) => here.has(id)), ...mustStand]);
    if (both.size === 0) return false;
    const found = findBlocks(pages, both, Object.keys(pages));
    for (const [id, { pageId, block }] of both) {
      const page = pages[pageId];
      if (!page || found.has(id)) continue;
      pages[pageId] = { ...page, blocks: [...page.blocks, block] };
      isChanged = true;
    }
    return isChanged;
  }
}
