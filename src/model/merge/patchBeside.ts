import { applyPatch, isLongerThan, makePatch, type Patch, textLength } from "./patch.ts";

/*
 * How devices keep a large value without writing all of it at each pause: the whole as it was once, and beside it one
 * patch that makes the value of now out of it. Each save has a name, and the whole goes by that of the save that
 * stored it. These rules know nothing of where the two lie.
 */

export interface Changes {
  /** The save that stored the whole. */
  whole: string;
  /** The save that this patch belongs to. It counts only as long as no other is newer. */
  save: string;
  /** The patch as JSON; "null" when nothing differs. */
  patch: string;
}

/** A patch that is longer should be joined with the whole when there is time. */
export const longestPatch = 200_000;

/** The save that stored the whole, given the newest save of all. */
export function saveOfWhole(newest: string | undefined, changes: Changes | undefined): string | undefined {
  return changes && changes.save === newest ? changes.whole : newest;
}

/** The value of the newest save; parts that did not change are the very objects of the whole. */
export function withChanges(
  whole: unknown,
  newest: string | undefined,
  changes: Changes | undefined,
): unknown {
  const patch = changes?.save === newest ? (JSON.parse(changes?.patch ?? "null") as Patch | null) : null;
  return patch ? applyPatch(whole, patch) : whole;
}

/** What to keep beside the whole for a new value; null when so much changed that the whole is better stored anew. */
export function changesSince(
  whole: { save: string; value: unknown },
  save: string,
  value: unknown,
): Changes | null {
  const patch = makePatch(whole.value, value);
  const isSmallPart = isLongerThan(value, 2 * textLength(patch));
  return isSmallPart ? { whole: whole.save, save, patch: JSON.stringify(patch) } : null;
}
