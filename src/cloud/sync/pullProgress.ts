import type { PullAnswer, PushAnswer } from "../../api/contract/records.ts";

/** Why a pull must be complete before anything else is pushed. */
export type PullReason =
  /** Something was merged, and the rest of the move or deletion that it belongs to may still be on its way. */
  | "unsettled merge"
  /** A push was never acknowledged, or met a restored server: what is pulled may hold what was in flight. */
  | "uncertain push"
  /** A patch came for a version of a page that is not known here: the next pull brings whole pages. */
  | "missing base";

/**
 * How far this device has read what the server holds, why it must read on, and how far. The server numbers the
 * changes of a workspace; all up to the cursor are known here.
 */
export class PullProgress {
  #cursor = 0;
  /** The latest change that the server told of. Without end when some may have been missed: only a pull can tell. */
  #head = Number.POSITIVE_INFINITY;
  readonly #reasons = new Set<PullReason>();
  /**
   * The restored backup of the server with which this device is joined, and the one that it is being joined with.
   * Each begins an epoch: what was known of the server before it may be newer than what the server holds.
   */
  #restored: string | undefined;
  #restoring: string | undefined;

  get cursor(): number {
    return this.#cursor;
  }

  get restored(): string | undefined {
    return this.#restored;
  }

  /** Goes on from what was loaded, or was known at an earlier start. */
  resume({ cursor, restored }: Pick<PullAnswer, "cursor" | "restored">): void {
    this.#restored = restored;
    this.advance(cursor);
  }

  /** Everything up to there is known here. */
  advance(cursor: number): void {
    this.#cursor = Math.max(this.#cursor, cursor);
  }

  /** The server took a push. When nobody else's change came before it, there is nothing new to pull. */
  acknowledge({ previousSeq, seq }: Pick<PushAnswer, "previousSeq" | "seq">): void {
    if (previousSeq === this.#cursor) this.advance(seq);
  }

  /** The server told of a change. */
  hearOf(seq: number): void {
    this.#head = Math.max(this.#head, seq);
  }

  /** Changes may have been missed. */
  loseTrack(): void {
    this.#head = Number.POSITIVE_INFINITY;
  }

  note(reason: PullReason): void {
    this.#reasons.add(reason);
  }

  forget(reason: PullReason): void {
    this.#reasons.delete(reason);
  }

  has(reason: PullReason): boolean {
    return this.#reasons.has(reason);
  }

  get mustPullFirst(): boolean {
    return this.#reasons.size > 0;
  }

  get isPullNeeded(): boolean {
    return this.#head > this.#cursor || this.mustPullFirst;
  }

  /** A pull begins, which reads all there is; what is told from now on may need another one. */
  begin(): void {
    this.#head = 0;
  }

  /** Everything was pulled. Answers whether something merged waited for that. */
  complete(): boolean {
    const mustSettle = this.has("unsettled merge") || this.#restoring !== undefined;
    this.#reasons.clear();
    return mustSettle;
  }

  /** Whether an answer comes from a server that was restored since: everything must be pulled from it anew. */
  meetsRestore({ restored }: Pick<PullAnswer, "restored">): boolean {
    if (!restored || restored === this.#restored || restored === this.#restoring) return false;
    this.#restoring = restored;
    this.#cursor = 0;
    this.loseTrack();
    return true;
  }

  /** What the restored server holds was joined with what is here; false when there was none. */
  completeRestore(): boolean {
    if (!this.#restoring) return false;
    this.#restored = this.#restoring;
    this.#restoring = undefined;
    return true;
  }
}
