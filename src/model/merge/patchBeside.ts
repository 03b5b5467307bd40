import { isPlainObject, ownValue } from "./deepEqual.ts";
import { applyPatch, isLongerThan, makePatch, type Patch, PatchMisfit, textLength } from "./patch.ts";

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

/**
 * The value of the newest save; parts that did not change are the very objects of the whole. When the patch does not
 * fit, `onMisfit` hears of it: patches should no longer be made for this whole.
 */
export function withChanges(
  whole: unknown,
  newest: string | undefined,
  changes: Changes | undefined,
  onMisfit?: (misfit: PatchMisfit) => void,
): unknown {
  const patch = changes?.save === newest ? (JSON.parse(changes?.patch ?? "null") as Patch | null) : null;
  if (!patch) return whole;
  try {
    return applyPatch(whole, patch);
  } catch (error) {
    if (!(error instanceof PatchMisfit)) throw error;
    onMisfit?.(error);
    return withFitting(whole, patch, []);
  }
}

/** One page that somebody changed in place must not cost all others: what does not fit stays as the whole has it. */
function withFitting(before: unknown, patch: Patch, path: readonly string[]): unknown {
  try {
    return applyPatch(before, patch);
  } catch (error) {
    if (!(error instanceof PatchMisfit)) throw error;
    if (!isPlainObject(before) || !isPlainObject(patch) || !("fields" in patch)) {
      console.error(`What changed in ${path.join(".") || "the whole"} does not fit what is stored`);
      return before;
    }
    const fields = Object.entries(patch.fields).flatMap(([name, change]): [string, Patch | null][] => {
      if (!change) return [[name, null]];
      const old = ownValue(before, name);
      const next = withFitting(old, change, [...path, name]);
      return next === old ? [] : [[name, { to: next }]];
    });
    return applyPatch(before, { fields: Object.fromEntries(fields) });
  }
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
