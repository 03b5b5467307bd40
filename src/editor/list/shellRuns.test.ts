import fc from "fast-check";
import { expect, test } from "vitest";
import { createBlock } from "../../model/kinds/textKinds.ts";
import type { Block } from "../../model/records.ts";
import { divideIntoRuns, type ShellRun } from "./shellRuns.ts";

const page = (length: number): Block[] => Array.from({ length }, () => createBlock());
const keysById = (runs: readonly ShellRun[]) =>
  new Map(runs.flatMap((run) => run.blocks.map((block) => [block.id, run.key] as const)));
/** Blocks that a change of the list makes anew on the screen although they were there before. */
function redrawn(before: readonly ShellRun[], after: readonly ShellRun[]): number {
  const old = keysById(before);
  return [...keysById(after)].filter(([id, key]) => old.has(id) && old.get(id) !== key).length;
}

test("a keystroke changes one run of a long page", () => {
  const blocks = page(2000);
  const runs = divideIntoRuns([], blocks);
  const next = divideIntoRuns(runs, blocks.with(777, { ...(blocks[777] as Block) }));
  expect(next.filter((run, index) => run !== runs[index])).toHaveLength(1);
  expect(divideIntoRuns(runs, [...blocks])).toBe(runs);
});

test("inserting redraws nothing, moving only what moved", () => {
  const blocks = page(500);
  const runs = divideIntoRuns([], blocks);
  expect(redrawn(runs, divideIntoRuns(runs, blocks.toSpliced(100, 0, ...page(3))))).toBe(0);
  const moved = blocks.toSpliced(400, 3).toSpliced(20, 0, ...blocks.slice(400, 403));
  expect(redrawn(runs, divideIntoRuns(runs, moved))).toBe(3);
});

test("runs always hold exactly the list, each under a key of its own", () => {
  fc.assert(
    fc.property(fc.array(fc.tuple(fc.nat(200), fc.nat(200), fc.nat(120)), { maxLength: 8 }), (edits) => {
      let blocks: Block[] = page(150);
      let runs = divideIntoRuns([], blocks);
      for (const [from, to, added] of edits) {
        const taken = blocks.splice(from % blocks.length, 1 + (to % 4));
        blocks = blocks.toSpliced(to, 0, ...(added % 2 ? taken : []), ...page(1 + added));
        runs = divideIntoRuns(runs, blocks);
        expect(runs.flatMap((run) => run.blocks)).toEqual(blocks);
        expect(new Set(runs.map((run) => run.key)).size).toBe(runs.length);
      }
    }),
    { numRuns: 100 },
  );
});
