import { diffRegion } from "./diffRegion.ts";
import { diffWords } from "./diffTokens.ts";
import { textTokens } from "./textTokens.ts";

/** Where an offset has moved when one edit turned a text into another. */
export function shiftOffset(before: string, after: string, offset: number): number {
  if (before === after) return offset;
  const { start, end, text } = diffRegion(before, after);
  if (offset <= start) return offset;
  return offset < end ? start + text.length : offset + after.length - before.length;
}

/**
 * Where an offset has moved when others changed a text, perhaps in several places: it stays behind the word
 * that it stood behind, whatever they wrote beside it.
 */
export function carryOffset(before: string, after: string, offset: number): number {
  if (before === after) return offset;
  const [old, now] = [textTokens(before), textTokens(after)];
  const lengthOf = (tokens: readonly string[], from: number, to: number) =>
    tokens.slice(from, to).reduce((length, token) => length + token.length, 0);
  let [at, place, last] = [0, 0, 0];
  for (const { start, end, from, to } of diffWords(old, now)) {
    const kept = lengthOf(old, last, start);
    if (offset <= at + kept) break;
    at += kept;
    place += kept;
    last = end;
    const [size, newSize] = [lengthOf(old, start, end), lengthOf(now, from, to)];
    if (offset <= at + size) {
      const [was, is] = [before.slice(at, at + size), after.slice(place, place + newSize)];
      return place + shiftOffset(was, is, offset - at);
    }
    at += size;
    place += newSize;
  }
  return place + offset - at;
}
