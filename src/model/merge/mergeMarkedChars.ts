import type { MarkId } from "../text/inlineMarks.ts";
import { type MarkedChar, noMarks } from "../text/markedChars.ts";
import { diffRegion } from "./diffRegion.ts";
import { diffWords, placesAfter } from "./diffTokens.ts";
import { mergeWords } from "./mergeWords.ts";
import { textTokens } from "./textTokens.ts";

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
    // Two versions of one word share its beginning and its end.
    const region = diffRegion(token, others[place] ?? "");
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

/** Words written into the middle of a stretch go with it when the other side marked it, or cleared it. */
function followSurroundings(placed: readonly Placed[]): MarkedChar[] {
  const chars = placed.map(({ char }) => char);
  const isShared = ({ local, remote }: Placed) => local !== undefined && remote !== undefined;
  for (let from = 0; from < placed.length; from++) {
    if (isShared(placed[from] as Placed)) continue;
    let to = from;
    while (to < placed.length && !isShared(placed[to] as Placed)) to++;
    const [before, after] = [placed[from - 1], placed[to]];
    if (before && after) {
      for (let index = from; index < to; index++) {
        const { char, local } = placed[index] as Placed;
        if (char.part) continue;
        const [previous, next] = local ? [before.local, after.local] : [before.remote, after.remote];
        const marks = new Set(char.marks);
        for (const mark of new Set([...char.marks, ...before.char.marks])) {
          const isLikeAround = [previous, next].every(
            (near) => near?.marks.has(mark) === char.marks.has(mark),
          );
          const isOn = before.char.marks.has(mark);
          if (!isLikeAround || after.char.marks.has(mark) !== isOn) continue;
          if (isOn) marks.add(mark);
          else marks.delete(mark);
        }
        chars[index] = withMarks(char, marks);
      }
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
