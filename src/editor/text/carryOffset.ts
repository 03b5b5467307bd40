import { diffRegion } from "../../model/merge/diffRegion.ts";

/** Where an offset has moved when a text became another one. */
export function carryOffset(before: string, after: string, offset: number): number {
  if (before === after) return offset;
  const { start, end, text } = diffRegion(before, after);
  if (offset <= start) return offset;
  return offset < end ? start + text.length : offset + after.length - before.length;
}
