import { isKnownKind, kindOf } from "../kinds/blockKinds.ts";
import type { Block, TextBlock } from "../records.ts";
import { diffRegion } from "./diffRegion.ts";
import type { PageVersions, Places } from "./places.ts";
import { isWord, textTokens } from "./textTokens.ts";

export function textBlock(block: Block | undefined): TextBlock | undefined {
  return block && isKnownKind(block.type) && kindOf(block).holdsText ? (block as TextBlock) : undefined;
}

export const textAt = (places: Places, id: string): string | undefined =>
  textBlock(places.get(id)?.[0]?.block)?.content;

type Link = [from: string, to: string];

const hasLetters = (text: string) => /[\p{L}\p{N}]/u.test(text);

/** Whether a line that became shorter lost what another one has now. */
function gaveText(old: string, now: string, text: string): boolean {
  if (!hasLetters(text)) return false;
  if (old.includes(text) && !now.includes(text)) return true;
  const { start, end } = diffRegion(old, now);
  const lost = old.slice(start, end).trim();
  return hasLetters(lost) && (text.startsWith(lost) || text.endsWith(lost));
}

/** New lines below a line that gave them their text, on the screen or in the same list: it was split there. */
function findSplits(before: Places, after: Places): Link[] {
  const links: Link[] = [];
  let above = "";
  const lastInList = new Map<string, string>();
  for (const [id, [place]] of after) {
    const text = textAt(after, id);
    if (text === undefined || !place) continue;
    if (before.has(id)) {
      above = id;
      lastInList.set(place.holderId, id);
      continue;
    }
    for (const other of new Set([above, lastInList.get(place.holderId) ?? above])) {
      const [old, now] = [textAt(before, other), textAt(after, other)];
      if (old === undefined || now === undefined || old === now) continue;
      if (gaveText(old, now, text.trim())) links.push([other, id]);
    }
  }
  return links;
}

type WordCounts = Map<string, number>;

export function countWords(text: string): WordCounts {
  const counts: WordCounts = new Map();
  for (const token of textTokens(text)) if (isWord(token)) counts.set(token, (counts.get(token) ?? 0) + 1);
  return counts;
}

function without(counts: WordCounts, others: WordCounts): WordCounts {
  const left = Array.from(counts, ([word, count]) => [word, count - (others.get(word) ?? 0)] as const);
  return new Map(left.filter(([, count]) => count > 0));
}

/** The words that each text of one version has more often than the same one in the other. */
function wordsBeyond(version: Places, other: Places): Map<string, WordCounts> {
  const found = new Map<string, WordCounts>();
  for (const id of version.keys()) {
    const [text, before] = [textAt(version, id), textAt(other, id)];
    if (!text || text === before) continue;
    const words = without(countWords(text), countWords(before ?? ""));
    if (words.size > 0) found.set(id, words);
  }
  return found;
}

/** Lines that were joined without a blank made one word of two: its known parts count as words. */
function withParts(words: WordCounts, known: ReadonlySet<string>): WordCounts {
  const all = new Map(words);
  for (const word of words.keys()) {
    for (let at = 1; at < word.length && !known.has(word); at++) {
      for (const part of [word.slice(0, at), word.slice(at)]) if (known.has(part)) all.set(part, 1);
    }
  }
  return all;
}

const total = (counts: WordCounts) => Array.from(counts.values()).reduce((sum, count) => sum + count, 0);
const wordsIn = (lines: ReadonlyMap<string, WordCounts>) =>
  new Set(Array.from(lines.values(), (words) => [...words.keys()]).flat());

/** Lines that have at least half of the words which another one lost, or got at least half of theirs there. */
function findMovedWords(before: Places, after: Places): Link[] {
  const [losses, gains] = [wordsBeyond(before, after), wordsBeyond(after, before)];
  const [lostWords, newWords] = [wordsIn(losses), wordsIn(gains)];
  const holders = new Map<string, string[]>();
  for (const [id, words] of gains) {
    for (const word of withParts(words, lostWords).keys()) {
      holders.set(word, [...(holders.get(word) ?? []), id]);
    }
  }
  const links: Link[] = [];
  for (const [id, lost] of losses) {
    const shared = new Map<string, number>();
    for (const [word, count] of withParts(lost, newWords)) {
      for (const holder of holders.get(word) ?? []) {
        const both = Math.min(count, gains.get(holder)?.get(word) ?? 1);
        shared.set(holder, (shared.get(holder) ?? 0) + both);
      }
    }
    for (const [holder, count] of shared) {
      const fewer = Math.min(total(lost), total(gains.get(holder) ?? new Map()));
      if (holder !== id && count * 2 >= fewer) links.push([id, holder]);
    }
  }
  return links;
}

/**
 * Finds the lines between which one side moved text, by splitting or joining them, while the other side wrote
 * in one of them: groups of ids. `stands` tells whether a line is still there after the merge. Costs little where no line was changed on both sides.
 */
export function findTextFlows(
  { base, local, remote }: PageVersions,
  stands: (id: string) => boolean,
): string[][] {
  const contested = Array.from(base.keys()).filter((id) => {
    const text = textAt(base, id);
    const [isHere, isThere] = [textAt(local, id) === text, textAt(remote, id) === text];
    if (text === undefined || (isHere && isThere)) return false;
    // A line that one side joined to another may stand because the other side moved it, or wrote inside it.
    return isHere ? !remote.has(id) && stands(id) : isThere ? !local.has(id) && stands(id) : true;
  });
  if (contested.length === 0) return [];
  const links = [local, remote].flatMap((side) => [
    ...findSplits(base, side),
    ...findSplits(side, base),
    ...findMovedWords(base, side),
  ]);
  const neighbours = new Map<string, string[]>();
  for (const [from, to] of links) {
    neighbours.set(from, [...(neighbours.get(from) ?? []), to]);
    neighbours.set(to, [...(neighbours.get(to) ?? []), from]);
  }
  const seen = new Set<string>();
  const flows: string[][] = [];
  for (const id of contested) {
    if (seen.has(id) || !neighbours.has(id)) continue;
    const flow = [id];
    seen.add(id);
    for (const member of flow) {
      for (const next of neighbours.get(member) ?? []) {
        if (!seen.has(next)) flow.push(next);
        seen.add(next);
      }
    }
    flows.push(flow);
  }
  return flows;
}
