import { deepEqual } from "../../model/merge/deepEqual.ts";
import { documentKey, type PendingChange } from "./serverCopy.ts";

interface Held {
  change: PendingChange;
  reason: string;
}

/** Changes that the server does not take. Each waits until it is edited again; the rest goes on. */
export class HeldChanges {
  readonly #held = new Map<string, Held>();

  hold(change: PendingChange, reason: string): void {
    this.#held.set(documentKey(change), { change, reason });
  }

  /** Why something is held; nothing when all can go. */
  get reason(): string | undefined {
    return this.#held.values().next().value?.reason;
  }

  /** The changes that can be sent now. What is no longer held back is forgotten. */
  sendable(changes: PendingChange[]): PendingChange[] {
    if (this.#held.size === 0) return changes;
    const pending = new Set(changes.map(documentKey));
    for (const key of this.#held.keys()) if (!pending.has(key)) this.#held.delete(key);
    return changes.filter((change) => !this.#isHeld(change));
  }

  #isHeld(change: PendingChange): boolean {
    const held = this.#held.get(documentKey(change))?.change;
    if (!held) return false;
    const isSame =
      held.kind === "meta" && change.kind === "meta"
        ? deepEqual(held.meta, change.meta)
        : held.kind === "page" && change.kind === "page" && held.page === change.page;
    if (!isSame) this.#held.delete(documentKey(change));
    return isSame;
  }
}
