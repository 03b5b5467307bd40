import type { Id } from "../../api/contract/records.ts";
import type { RepeatedBlocks } from "../../model/merge/repeatedBlocks.ts";
import type { PageMap } from "../../model/pageMap.ts";
import { idleMoment } from "../../store/device/idleMoment.ts";
import { merging } from "../../store/merging.ts";

interface WatchOptions {
  pages(): PageMap;
  settle(repeated: RepeatedBlocks): void;
  delay: number;
}

/**
 * Looks for blocks that stand on two pages, such as one that two devices moved to different places. Only
 * what is still there at a second look is settled: the device whose edit met a move is at it, too.
 */
export class RepeatedWatch {
  readonly #options: WatchOptions;
  #changed = new Set<Id>();
  #seen: RepeatedBlocks = new Map();
  #timer: ReturnType<typeof setTimeout> | undefined;
  #hasStopped = false;

  constructor(options: WatchOptions) {
    this.#options = options;
  }

  /** Others changed these pages. */
  note(pageIds: readonly Id[]): void {
    for (const id of pageIds) this.#changed.add(id);
    if (this.#changed.size > 0 && !this.#hasStopped)
      this.#timer ??= setTimeout(() => void this.#look(), this.#options.delay);
  }

  async #look(): Promise<void> {
    const code = await merging.fetch().catch(() => undefined);
    if (!code) {
      this.#timer = undefined;
      this.note([]);
      return;
    }
    const changed = [...this.#changed, ...[...this.#seen.values()].flat()];
    this.#changed.clear();
    const found = await code.findRepeatedBlocks(this.#options.pages(), changed, idleMoment);
    this.#timer = undefined;
    if (this.#hasStopped) return;
    const stayed = new Map([...found].filter(([id]) => this.#seen.has(id)));
    this.#seen = found;
    if (stayed.size > 0) this.#options.settle(stayed);
    this.note([...found.values()].flat());
  }

  stop(): void {
    this.#hasStopped = true;
    clearTimeout(this.#timer);
  }
}
