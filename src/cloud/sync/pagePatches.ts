import type { Id } from "../../api/contract/records.ts";
import { isLongerThan, makePatch, type Patch } from "../../model/merge/patch.ts";
import { documentKey, type PendingChange, type ServerCopy } from "./serverCopy.ts";

/** Decides of which pages only what changed is sent. */
export class PagePatches {
  /** To be set when the server says that it takes patches. */
  areTaken = false;
  readonly #copy: ServerCopy;
  readonly #longestWhole: number;
  readonly #refused = new Set<Id>();

  /** Pages of up to `longestWhole` letters are sent whole. */
  constructor(copy: ServerCopy, longestWhole = 50_000) {
    this.#copy = copy;
    this.#longestWhole = longestWhole;
  }

  /** The server could not use a patch: the page goes whole next. */
  refuse(id: Id): void {
    this.#refused.add(id);
  }

  /** What makes the new page out of the one on the server; null for a change that goes whole. */
  patchFor(change: PendingChange): Patch | null {
    if (!this.areTaken || change.kind === "meta" || !change.page) return null;
    const known = this.#copy.known(change.id);
    const isKnown = known?.page && known.version === change.baseVersion;
    if (!isKnown || this.#copy.mustSeal.has(documentKey(change))) return null;
    if (this.#refused.delete(change.id) || !isLongerThan(change.page, this.#longestWhole)) return null;
    const patch = makePatch(known.page, change.page);
    const isWorthIt = patch && isLongerThan(change.page, 2 * JSON.stringify(patch).length);
    return isWorthIt ? patch : null;
  }
}
