import type { MarkId } from "../text/inlineMarks.ts";
import { type MarkedChar, noMarks } from "../text/markedChars.ts";
import { diffRegion } from "./diffRegion.ts";
import { diffWords, placesAfter } from "./diffTokens.ts";
import { mergeWords } from "./mergeWords.ts";
import { isWord, textTokens } from "./textTokens.ts";

export const plainText = (chars: readonly MarkedChar[]): string => chars.map(({ ch }) => ch).join("");

/** For each character of a text its place in another version of it, or -1. */
function placesIn(text: string, other: string): Int32Array {
  const [own, others] = [textTokens(text), textTokens(other)];
  const places = new Int32Array(text.length).fill(-1);
  const offsets = (tokens: string[]) => {
    let offset = 0;
    return tokens.map((token) => {
      offset += token.length;
      return offset - token.length;
    });
  };
  const [starts, otherStarts] = [offsets(own), offsets(others)];
  const pair = (index: number, place: number) => {
    const [token, start, otherStart] = [own[index] ?? "", starts[index] ?? 0, otherStarts[place] ?? 0];
    // Two versions of one word share most of it, at its beginning and its end.
    const region = diffRegion(token, others[place] ?? "");
    if (region.end - region.start > token.length / 2) return;
    const shift = (others[place]?.length ?? 0) - token.length;
    for (let at = 0; at < token.length; at++) {
      if (at < region.start) places[start + at] = otherStart + at;
      else if (at >= region.end) places[start + at] = otherStart + at + shift;
    }
  };
  const hunks = diffWords(own, others);
  placesAfter(own.length, hunks).forEach((place, index) => {
    if (place !== -1) pair(index, place);
  });
  for (const { start, end, from, to } of hunks) if (end - start === 1 && to - from === 1) pair(start, from);
  return places;
}

const isSameSet = (a: ReadonlySet<MarkId>, b: ReadonlySet<MarkId>) =>
  a === b || (a.size === b.size && [...a].every((mark) => b.has(mark)));

const withMarks = (char: MarkedChar, marks: ReadonlySet<MarkId>): MarkedChar =>
  isSameSet(char.marks, marks) ? char : { ...char, marks };

/** A character that both sides have: its marks are those of the side that changed them. */
function joinMarks(base: MarkedChar | undefined, local: MarkedChar, remote: MarkedChar): MarkedChar {
  if (!base || isSameSet(remote.marks, base.marks) || isSameSet(local.marks, remote.marks)) return local;
  if (isSameSet(local.marks, base.marks)) return remote;
  const all = new Set([...local.marks, ...remote.marks]);
  const isChosen = (mark: MarkId) =>
    local.marks.has(mark) === base.marks.has(mark) ? remote.marks.has(mark) : local.marks.has(mark);
  return withMarks(local, new Set([...all].filter(isChosen)));
}

/** One character of the result with what each side has in its place. */
interface Placed {
  char: MarkedChar;
  local: MarkedChar | undefined;
  remote: MarkedChar | undefined;
}

/** Gives a character the marks that all around it have by now, as far as it had theirs when it was written. */
function followMarks({ char, local }: Placed, around: readonly Placed[]): MarkedChar {
  const marks = new Set(char.marks);
  for (const mark of new Set([char, ...around.map((near) => near.char)].flatMap((near) => [...near.marks]))) {
    const wasLikeAround = around.every(
      (near) => (local ? near.local : near.remote)?.marks.has(mark) === char.marks.has(mark),
    );
    const areOn = around.map((near) => near.char.marks.has(mark));
    if (!wasLikeAround || new Set(areOn).size > 1) continue;
    if (areOn[0]) marks.add(mark);
    else marks.delete(mark);
  }
  return withMarks(char, marks);
}

/**
 * What one side wrote into the middle of a stretch, or of a word, goes with it when the other side marked it
 * or cleared it.
 */
function followSurroundings(placed: readonly Placed[]): MarkedChar[] {
  const chars = placed.map(({ char }) => char);
  const isShared = (at: number) => placed[at]?.local !== undefined && placed[at]?.remote !== undefined;
  const isLetter = (at: number) => isWord(placed[at]?.char.ch ?? "");
  for (let from = 0; from < placed.length; from++) {
    if (isShared(from)) continue;
    let to = from;
    while (to < placed.length && !isShared(to)) to++;
    let [wordEnd, wordStart] = [from, to];
    while (isLetter(from - 1) && wordEnd < to && isLetter(wordEnd)) wordEnd++;
    while (isLetter(to) && wordStart > wordEnd && isLetter(wordStart - 1)) wordStart--;
    const around = [placed[from - 1], placed[to]].filter((near) => near !== undefined);
    for (let at = from; at < to; at++) {
      const nearest = at < wordEnd ? around.slice(0, 1) : at >= wordStart ? around.slice(-1) : around;
      const isInside = around.length === 2 || nearest !== around;
      if (isInside && !chars[at]?.part) chars[at] = followMarks(placed[at] as Placed, nearest);
    }
    from = to;
  }
  return chars;
}

/** Drops what is left of links when the other half of their brackets is gone. */
function wholeLinks(chars: readonly MarkedChar[]): MarkedChar[] {
  const dropped = new Set<number>();
  let opened = -1;
  for (let index = 0; index < chars.length; index++) {
    const char = chars[index] as MarkedChar;
    if (char.part !== "link") continue;
    if (char.ch === "[") {
      if (opened !== -1) dropped.add(opened);
      opened = index;
      continue;
    }
    const { length } = char.link?.close ?? "";
    const isWhole = opened !== -1 && index > opened + 1;
    if (!isWhole) for (let at = index; at < index + length; at++) dropped.add(at);
    if (!isWhole && opened !== -1) dropped.add(opened);
    opened = -1;
    index += length - 1;
  }
  if (opened !== -1) dropped.add(opened);
  return dropped.size > 0 ? chars.filter((_char, index) => !dropped.has(index)) : [...chars];
}

/** Joins two edits of a formatted text: its words as `mergeWords` does, and their marks one by one. */
export function mergeMarkedChars(
  base: readonly MarkedChar[],
  local: readonly MarkedChar[],
  remote: readonly MarkedChar[],
): MarkedChar[] {
  const texts = [base, local, remote].map(plainText) as [string, string, string];
  const merged = mergeWords(...texts);
  const [before, here, there] = texts.map((text) => placesIn(merged, text)) as [
    Int32Array,
    Int32Array,
    Int32Array,
  ];
  const placed = Array.from({ length: merged.length }, (_unused, index): Placed => {
    const [own, other] = [local[here[index] as number], remote[there[index] as number]];
    const char = own && other ? joinMarks(base[before[index] as number], own, other) : (own ?? other);
    return { char: char ?? { ch: merged.charAt(index), marks: noMarks }, local: own, remote: other };
  });
  return wholeLinks(followSurroundings(placed));
}
