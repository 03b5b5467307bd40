import { nestedLists } from "../../model/blocks/blockWalk.ts";
import { memoriesIn } from "../../model/blocks/memories.ts";
import { blocksToPlainText } from "../../model/blocks/plainText.ts";
import { diffRegion } from "../../model/merge/diffRegion.ts";
import type { Block, Row } from "../../model/records.ts";
import { blockWordCount } from "../../model/wordCount.ts";

/** Fewer are soon written again. */
const fewestWords = 2;
/** Where less was taken from a text, no words are counted: it is asked after every letter. */
const oneWord = 12;

/** The stretches in which two lists differ. */
function difference<Item>(before: readonly Item[], after: readonly Item[]): [gone: Item[], come: Item[]] {
  let start = 0;
  let [end, to] = [before.length, after.length];
  while (start < end && start < to && before[start] === after[start]) start++;
  while (end > start && to > start && before[end - 1] === after[to - 1]) {
    end--;
    to--;
  }
  return [before.slice(start, end), after.slice(start, to)];
}

const countIn = (blocks: readonly Block[]) => blocks.reduce((sum, block) => sum + blockWordCount(block), 0);

/** How many words of one text another one lacks, wherever they stand in it: what was moved or divided is not lost. */
function countMissing(before: string, after: string): number {
  const left = new Map<string, number>();
  for (const word of after.match(/\S+/g) ?? []) left.set(word, (left.get(word) ?? 0) + 1);
  let missing = 0;
  for (const word of before.match(/\S+/g) ?? []) {
    const count = left.get(word) ?? 0;
    if (count > 0) left.set(word, count - 1);
    else missing++;
  }
  return missing;
}

const textOf = (blocks: readonly Block[]) => blocksToPlainText(blocks).join("\n");

/** How many words a list has lost; the rows of databases that stay in it do not count. */
function lostWords(before: readonly Block[], after: readonly Block[]): number {
  const [gone, come] = difference(before, after);
  const [one, other] = [gone[0], come[0]];
  const isSameBlock = gone.length === 1 && come.length === 1 && one?.id === other?.id;
  if (!isSameBlock || !one || !other) return gone.length > 0 ? countMissing(textOf(gone), textOf(come)) : 0;
  const inner = nestedLists(other);
  const lostInside = nestedLists(one).reduce((sum, list, at) => sum + lostWords(list, inner[at] ?? []), 0);
  if (!("content" in one) || !("content" in other)) return lostInside;
  const { start, end } = diffRegion(one.content, other.content);
  return end - start < oneWord ? lostInside : lostInside + countMissing(one.content, other.content);
}

function isRowEmptied(before: readonly Row[], after: readonly Row[]): boolean {
  const [gone, come] = difference(before, after);
  if (gone.length - come.length >= fewestWords && 2 * after.length <= before.length) return true;
  return gone.some((row, at) => {
    const now = come[at];
    return now?.id === row.id && now.blocks !== row.blocks && losesHalf(row.blocks ?? [], now.blocks ?? []);
  });
}

function isDatabaseEmptied(before: readonly Block[], after: readonly Block[]): boolean {
  const [gone, come] = difference(before, after);
  return gone.some((block, at) => {
    const now = come[at];
    if (now?.id !== block.id) return false;
    if (block.type === "database") return now.type === "database" && isRowEmptied(block.rows, now.rows);
    const inner = nestedLists(now);
    return nestedLists(block).some((list, place) => isDatabaseEmptied(list, inner[place] ?? []));
  });
}

/** Whether a block left its place in which an add-on remembers something: no other version knows the latest of it. */
export function losesMemory(before: readonly Block[], after: readonly Block[]): boolean {
  const [gone, come] = difference(before, after);
  const left = new Map(come.map((block) => [block.id, block]));
  return gone.some((block) => {
    const now = left.get(block.id);
    const inner = now && nestedLists(now);
    if (!inner) return memoriesIn([block]).size > 0;
    return nestedLists(block).some((list, at) => losesMemory(list, inner[at] ?? []));
  });
}

/**
 * Whether one step took half the words of a page or more, or half of what stands on the page of one of its rows,
 * or half the rows of a database. Only what changed is read.
 */
export function losesHalf(before: readonly Block[], after: readonly Block[]): boolean {
  const lost = lostWords(before, after);
  return (lost >= fewestWords && 2 * lost >= countIn(before)) || isDatabaseEmptied(before, after);
}
