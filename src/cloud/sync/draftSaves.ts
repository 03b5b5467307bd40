import type { SyncDraft } from "../../model/merge/mergeWorkspaces.ts";
import { idleMoment } from "../../store/device/idleMoment.ts";
import type { SyncHost } from "../../store/syncContract.ts";

/** A save is followed by a rest of so many times its length. */
const restPerSave = 20;
const longestRest = 3000;

/** Decides when unsent changes are handed over to be kept on the device. */
export class DraftSaves {
  readonly #collect: () => SyncDraft[];
  readonly #save: SyncHost["saveDrafts"];
  readonly #delay: number;
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** How long the last save took. */
  #lastTook = 0;
  /** What was handed over last must be cleared once it is sent. */
  #isHeld = false;

  constructor(collect: () => SyncDraft[], save: SyncHost["saveDrafts"], delay: number) {
    this.#collect = collect;
    this.#save = save;
    this.#delay = delay;
  }

  /** The rest after a save: a large page takes its time. */
  get #rest(): number {
    return Math.min(longestRest, this.#lastTook * restPerSave);
  }

  /** Soon after the first of several changes, not after the last. */
  soon(): void {
    if (!this.#save) return;
    this.#timer ??= setTimeout(
      async () => {
        await idleMoment();
        // Something may have been saved meanwhile.
        if (this.#timer) this.now();
      },
      Math.max(this.#delay, this.#rest),
    );
  }

  /** What was sent need not be kept any more. A large page that changed again meanwhile waits for its time. */
  afterPush(): void {
    if (this.#rest > this.#delay && this.#collect().length > 0) this.soon();
    else this.now();
  }

  now(leaving = false): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    if (!this.#save) return;
    const drafts = this.#collect();
    if (drafts.length > 0 || this.#isHeld) void this.#handOver(drafts, leaving);
    this.#isHeld = drafts.length > 0;
  }

  async #handOver(drafts: SyncDraft[], leaving: boolean): Promise<void> {
    const start = performance.now();
    await this.#save?.(drafts, leaving);
    this.#lastTook = performance.now() - start;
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
