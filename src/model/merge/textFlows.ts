import { innerLists } from "../blocks/blockWalk.ts";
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

export function tallyWords(text: string): WordCounts {
  const counts: WordCounts = new Map();
  for (const token of textTokens(text)) if (isWord(token)) counts.set(token, (counts.get(token) ?? 0) + 1);
  return counts;
}

function without(counts: WordCounts, others: WordCounts): WordCounts {
  const left = Array.from(counts, ([word, count]) => [word, count - (others.get(word) ?? 0)] as const);
  return new Map(left.filter(([, count]) => count > 0));
}

/** The words that each text of one version has more often than the same one in the other. */
function wordsBeyond(version: Places, other: Places): Map<string, string[]> {
  const found = new Map<string, string[]>();
  for (const id of version.keys()) {
    const [text, before] = [textAt(version, id), textAt(other, id)];
    if (!text || text === before) continue;
    const words = without(tallyWords(text), tallyWords(before ?? ""));
    if (words.size > 0) found.set(id, [...words.keys()]);
  }
  return found;
}

const wordsIn = (lines: ReadonlyMap<string, Iterable<string>>) =>
  new Set(Array.from(lines.values(), (words) => [...words]).flat());

/** Words that were joined without a blank, or written on, count as the known parts in them. */
function knownParts(words: readonly string[], known: ReadonlySet<string>): string[] {
  return words.flatMap((word) => {
    if (known.has(word)) return [word];
    const cuts = Array.from({ length: word.length }, (_unused, at) => [word.slice(0, at), word.slice(at)]);
    const parts = cuts.flat().filter((part) => known.has(part));
    return parts.length > 0 ? parts : [word];
  });
}

/** Which line has a word, for the words that only one has: others turn up anywhere and say nothing. */
function ownersOf(lines: ReadonlyMap<string, string[]>): Map<string, string> {
  const owners = new Map<string, string>();
  const common = new Set<string>();
  for (const [id, words] of lines) {
    for (const word of new Set(words)) {
      if (owners.has(word)) common.add(word);
      owners.set(word, id);
    }
  }
  for (const word of common) owners.delete(word);
  return owners;
}

/**
 * Lines that got words which others lost: at least half of what one line lost must have gone to others, or half
 * of what is new in one have come from others.
 */
function findMovedWords(before: Places, after: Places): Link[] {
  const [losses, gains] = [wordsBeyond(before, after), wordsBeyond(after, before)];
  /** What stands whole among the words is not looked for in others. */
  const splitAll = (lines: ReadonlyMap<string, string[]>, known: ReadonlySet<string>) => {
    const whole = wordsIn(lines);
    const missing = new Set(Array.from(known).filter((word) => !whole.has(word)));
    return new Map(Array.from(lines, ([id, words]) => [id, knownParts(words, missing)]));
  };
  const gained = splitAll(gains, wordsIn(losses));
  const lost = splitAll(losses, wordsIn(gained));
  const [givers, takers] = [ownersOf(lost), ownersOf(gained)];
  const [lostWords, gainedWords] = [wordsIn(lost), wordsIn(gained)];
  const areMoved = (words: string[] = [], others: ReadonlySet<string>) =>
    words.filter((word) => others.has(word)).length * 2 >= words.length;

  const links: Link[] = [];
  for (const [word, giver] of givers) {
    const taker = takers.get(word);
    if (taker === undefined || taker === giver) continue;
    if (areMoved(lost.get(giver), gainedWords) || areMoved(gained.get(taker), lostWords))
      links.push([giver, taker]);
  }
  return links;
}

/**
 * Finds the lines between which one side moved text, by splitting or joining them, while the other side wrote
 * in one of them: groups of ids. `stands` tells whether a line is still there after the merge.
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

/** The ids of blocks whose text differs, in lists of the same shape. */
function changedTexts(before: Block[], after: Block[], ids = new Set<string>()): Set<string> {
  if (before === after) return ids;
  for (const [at, block] of before.entries()) {
    const other = after[at];
    if (!other || other === block) continue;
    if (textBlock(block)?.content !== textBlock(other)?.content) ids.add(block.id);
    const lists = innerLists(other);
    for (const [index, list] of innerLists(block).entries()) changedTexts(list, lists[index] ?? list, ids);
  }
  return ids;
}

/**
 * Whether a side may have carried words between lines that are all still there, from or to one in which the
 * other side wrote.
 */
export function mayHaveMovedWords(base: Block[], local: Block[], remote: Block[]): boolean {
  const [here, there] = [changedTexts(base, local), changedTexts(base, remote)];
  return here.size + there.size > 2 && Array.from(here).some((id) => there.has(id));
}
