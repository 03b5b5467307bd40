import { ApiError } from "./apiError.ts";

/** Even where everything is taken, this much is free for everybody: requests of this size always pass. */
const smallestShare = 1024 * 1024;

/** What one request takes of a room. */
export interface Share {
  /** Takes more bytes; throws when there is no room for them. */
  take(size: number): void;
  /** Gives everything back. */
  end(): void;
}

/**
 * Bytes that people have under way or leave here, in memory or on the disk. Nobody takes more than their own bound. Once
 * all of it is taken, only those go on who hold less than an equal part: nobody can keep the others out.
 */
export class SharedRoom {
  readonly #held = new Map<string, number>();
  #total = 0;

  constructor(
    readonly bounds: { one: number; all: number },
    readonly refusal: "busy" | "slow_down" | "copies_full",
  ) {}

  /** `nameAsker` is asked when something is taken: by then a request knows who sent it. */
  open(nameAsker: () => string): Share {
    let own = 0;
    let asker = "";
    return {
      take: (size) => {
        asker ||= nameAsker();
        this.#take(asker, size);
        own += size;
      },
      end: () => {
        if (own > 0) this.count(asker, -own);
        own = 0;
      },
    };
  }

  #take(asker: string, size: number): void {
    const { one, all } = this.bounds;
    const wanted = (this.#held.get(asker) ?? 0) + size;
    const askers = this.#held.size + (this.#held.has(asker) ? 0 : 1);
    const isFull = this.#total + size > all && wanted > Math.max(smallestShare, all / askers);
    if (wanted > one || isFull)
      throw new ApiError(this.refusal, this.refusal === "copies_full" ? undefined : 5);
    this.count(asker, size);
  }

  /** Counts what is there already; negative when it is gone. */
  count(asker: string, size: number): void {
    this.#total += size;
    const held = (this.#held.get(asker) ?? 0) + size;
    if (held > 0) this.#held.set(asker, held);
    else this.#held.delete(asker);
  }
}
