import type { SyncDraft } from "../../model/merge/mergeWorkspaces.ts";
import type { SyncHost } from "../../store/syncContract.ts";

/** Decides when unsent changes are handed over to be kept on the device. */
export class DraftSaves {
  readonly #collect: () => SyncDraft[];
  readonly #save: SyncHost["saveDrafts"];
  readonly #delay: number;
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** What was handed over last must be cleared once it is sent. */
  #isHeld = false;

  constructor(collect: () => SyncDraft[], save: SyncHost["saveDrafts"], delay: number) {
    this.#collect = collect;
    this.#save = save;
    this.#delay = delay;
  }

  /** Soon after the first of several changes, not after the last. */
  soon(): void {
    if (this.#save) this.#timer ??= setTimeout(() => this.now(), this.#delay);
  }

  now(leaving = false): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    if (!this.#save) return;
    const drafts = this.#collect();
    if (drafts.length > 0 || this.#isHeld) this.#save(drafts, leaving);
    this.#isHeld = drafts.length > 0;
  }

  /** At the start: also clears drafts of the last time, which the workspace holds by now. */
  renew(): void {
    this.#isHeld = true;
    this.now();
  }

  /** Before the end: what waits is handed over at once. */
  finish(): void {
    if (this.#timer) this.now();
  }
}
