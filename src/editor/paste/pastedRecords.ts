import { cloneBlocks } from "../../model/blocks/cloneBlock.ts";
import { isBlock } from "../../model/blocks/foreignBlocks.ts";
import type { Surroundings } from "../../model/kinds/blockKind.ts";
import { mayStandIn } from "../../model/kinds/blockKinds.ts";
import type { Block, Workspace } from "../../model/records.ts";
import { movedBlocks } from "./cutBlocks.ts";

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

/**
 * The copied blocks with fresh ids, but for those that are moved. Null when there are none, or one of them may
 * not stand where they go.
 */
export function readPastedRecords(
  json: string,
  around: readonly Surroundings[],
  workspace: Workspace | null = null,
): Block[] | null {
  const found = parse(json);
  if (!found?.every((block) => mayStandIn(block, around))) return null;
  const moved = movedBlocks(found, workspace);
  const copies = cloneBlocks(found.filter((block) => !moved.has(block))).values();
  return found.map((block) => (moved.has(block) ? block : (copies.next().value as Block)));
}
