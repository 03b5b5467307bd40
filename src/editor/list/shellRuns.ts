import { isSameList } from "../../model/merge/mergeLists.ts";
import type { Block } from "../../model/records.ts";

/**
 * A stretch of neighbouring blocks that is drawn as one piece. A keystroke then compares the few
 * dozen runs of a long page and the blocks of one run, not thousands of blocks.
 */
export interface ShellRun {
  key: number;
  blocks: readonly Block[];
}

const runLength = 48;

/** For each item whether it belongs to one longest part of the list that never goes down. */
function risingItems(values: readonly number[]): boolean[] {
  const tails: number[] = [];
  const previous: number[] = [];
  values.forEach((value, index) => {
    if (value === -1) return;
    let low = 0;
    let high = tails.length;
    while (low < high) {
      const middle = (low + high) >> 1;
      if ((values[tails[middle] ?? 0] ?? 0) <= value) low = middle + 1;
      else high = middle;
    }
    previous[index] = tails[low - 1] ?? -1;
    tails[low] = index;
  });
  const isRising = values.map(() => false);
  for (let index = tails.at(-1) ?? -1; index !== -1; index = previous[index] ?? -1) isRising[index] = true;
  return isRising;
}

/** The runs when no block came, went or moved; undefined otherwise. */
function sameOrder(runs: readonly ShellRun[], blocks: readonly Block[]): ShellRun[] | undefined {
  let at = 0;
  const result: ShellRun[] = [];
  for (const run of runs) {
    let isSame = true;
    for (const block of run.blocks) {
      const next = blocks[at++];
      if (next === block) continue;
      if (next?.id !== block.id) return undefined;
      isSame = false;
    }
    result.push(isSame ? run : { key: run.key, blocks: blocks.slice(at - run.blocks.length, at) });
  }
  return at === blocks.length ? result : undefined;
}

/**
 * Divides a list into runs, keeping as many blocks as possible in the run where they were drawn: one
 * that changes its run is made anew on the screen. Runs without a change stay the same objects.
 */
export function divideIntoRuns(runs: readonly ShellRun[], blocks: readonly Block[]): readonly ShellRun[] {
  const unmoved = sameOrder(runs, blocks);
  if (unmoved) return unmoved.every((run, index) => run === runs[index]) ? runs : unmoved;

  const runOf = new Map(runs.flatMap((run, index) => run.blocks.map((block) => [block.id, index] as const)));
  const homes = blocks.map((block) => runOf.get(block.id) ?? -1);
  const staysHome = risingItems(homes);
  let nextKey = Math.max(-1, ...runs.map((run) => run.key)) + 1;
  const result: { key: number; home: number; blocks: Block[] }[] = [];

  blocks.forEach((block, index) => {
    const home = homes[index] ?? -1;
    let run = result.at(-1);
    if (staysHome[index]) {
      if (run?.home !== home) result.push({ key: runs[home]?.key ?? nextKey++, home, blocks: [block] });
      else run.blocks.push(block);
      return;
    }
    // New and moved blocks join the run they stand in; long pastes at its end begin runs of their own.
    if (!run || run.blocks.length >= runLength) {
      const following = staysHome.indexOf(true, index);
      const isInside = run && following !== -1 && homes[following] === run.home;
      if (!isInside) {
        run = { key: nextKey++, home: -2 - result.length, blocks: [] };
        result.push(run);
      }
    }
    run?.blocks.push(block);
  });

  return result.map(({ key, blocks: inner }) => {
    const old = runs.find((run) => run.key === key);
    return old && isSameList(old.blocks, inner) ? old : { key, blocks: inner };
  });
}

/** The runs of one list while it is edited: those without a change stay the same objects. */
export class ShellDivision {
  #blocks: readonly Block[] | null = null;
  #runs: readonly ShellRun[] = [];

  /** The same answer for the same list, so that it can be asked at each drawing. */
  runsOf(blocks: readonly Block[]): readonly ShellRun[] {
    if (blocks !== this.#blocks) {
      this.#runs = divideIntoRuns(this.#runs, blocks);
      this.#blocks = blocks;
    }
    return this.#runs;
  }
}
