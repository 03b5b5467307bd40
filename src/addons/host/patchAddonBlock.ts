import type { AddonBlock } from "../../model/records.ts";
import { isStorable } from "../../model/storable.ts";
import type { AddonBlockPatch } from "../api/addonApi.ts";

/** What is an add-on's own in its block. */
const members = ["schemaVersion", "data", "text", "preview", "files", "height"] as const;

/**
 * The block with what its add-on changed; a member that is given as `undefined` is removed. Throws when a value
 * cannot be stored: it would keep the whole page from being saved.
 */
export function patchAddonBlock(block: AddonBlock, patch: AddonBlockPatch): AddonBlock {
  const change = typeof patch === "function" ? patch(block) : patch;
  const changed = members.filter((name) => name in change && change[name] !== block[name]);
  if (changed.length === 0) return block;
  const next = { ...block };
  for (const name of changed) {
    const value = change[name];
    if (!isStorable(value)) throw new TypeError(`“${name}” holds something that can't be saved.`);
    if (value === undefined) delete next[name];
    else Object.assign(next, { [name]: value });
  }
  return next;
}
