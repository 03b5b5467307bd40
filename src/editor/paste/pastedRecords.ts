import { cloneBlocks } from "../../model/blocks/cloneBlock.ts";
import { isBlock } from "../../model/blocks/foreignBlocks.ts";
import type { Surroundings } from "../../model/kinds/blockKind.ts";
import { mayStandIn } from "../../model/kinds/blockKinds.ts";
import type { Block } from "../../model/records.ts";

/** Copied blocks travel over the clipboard as records. Any program can write there. */
function parse(json: string): Block[] | null {
  try {
    const value: unknown = JSON.parse(json);
    return Array.isArray(value) && value.length > 0 && value.every(isBlock) ? value : null;
  } catch {
    // Not JSON, or nested deeper than any page: the text of the clipboard is pasted instead.
    return null;
  }
}

/** The copied blocks with fresh ids. Null when there are none, or one of them may not stand where they go. */
export function readPastedRecords(json: string, around: readonly Surroundings[]): Block[] | null {
  const found = parse(json);
  return found?.every((block) => mayStandIn(block, around)) ? cloneBlocks(found) : null;
}
