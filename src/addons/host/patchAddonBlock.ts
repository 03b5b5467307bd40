import type { AddonBlock } from "../../model/records.ts";
import type { AddonBlockPatch } from "../api/addonApi.ts";

/** The block with what its add-on changed; a member that is given as `undefined` is removed. */
export function patchAddonBlock(block: AddonBlock, patch: AddonBlockPatch): AddonBlock {
  const change = typeof patch === "function" ? patch(block) : patch;
  const next = { ...block, ...change };
  for (const [name, value] of Object.entries(change)) {
    if (value === undefined) delete next[name as keyof AddonBlock];
  }
  const isSame = Object.entries(change).every(([name, value]) => block[name as keyof AddonBlock] === value);
  return isSame ? block : next;
}
