import { lazyCode } from "../ui/lazyPart.tsx";

/**
 * Joins what was written in several places. Notes that nobody else has open are shown without it, so its code
 * comes after the first screen: whoever brings in what others wrote fetches it before.
 */
export const merging = lazyCode(() => import("../model/merge/rebase.ts"), { isUrgent: true, onlyTexts: [] });

export function fetchedMerging() {
  if (!merging.part) throw new Error("What others wrote came before the code that joins it");
  return merging.part;
}
