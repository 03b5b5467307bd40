import { mapInnerLists } from "../blocks/blockWalk.ts";
import { remainingColumns } from "../blocks/moveBlocks.ts";
import type { Block } from "../records.ts";

interface Place {
  block: Block;
  /** The block, column or row whose list it stands in; empty on the page itself. */
  holderId: string;
  /** The block around it, which is the holder or has it. */
  outerId: string;
}
type Places = Map<string, Place[]>;

function placesIn(blocks: Block[], holderId = "", outerId = "", places: Places = new Map()): Places {
  for (const block of blocks) {
    places.set(block.id, [...(places.get(block.id) ?? []), { block, holderId, outerId }]);
    mapInnerLists(block, (list, id) => {
      placesIn(list, id, block.id, places);
      return list;
    });
  }
  return places;
}

interface Versions {
  base: Block[];
  local: Block[];
  remote: Block[];
}
type MergeBlock = (base: Block | undefined, local: Block, remote: Block) => Block;

/** Joining two versions of a block can bring others together that stood apart, so it takes a few rounds. */
const mostRounds = 6;

/**
 * Lists are merged one by one, which knows nothing of blocks that moved from one list into another: such a
 * block would stand in both when the other side changed it, or lose that change. Here it goes where it was
 * moved to, once, with the changes of both.
 */
export function joinMovedBlocks(merged: Block[], versions: Versions, mergeBlock: MergeBlock): Block[] {
  if (merged === versions.local || merged === versions.remote) return merged;
  const [base, local, remote] = [versions.base, versions.local, versions.remote].map((blocks) =>
    placesIn(blocks),
  ) as [Places, Places, Places];
  const isMoved = (id: string) => {
    const [old, own, other] = [base, local, remote].map((version) => version.get(id)?.[0]?.holderId);
    return old !== undefined && own !== undefined && other !== undefined && (own !== old || other !== old);
  };
  let result = merged;
  for (let round = 0; round < mostRounds; round++) {
    const places = placesIn(result);
    const unsettled = [...places].filter(([id, { length }]) => length > 1 || (round === 0 && isMoved(id)));
    if (unsettled.length === 0) break;
    const homes = new Map<string, Place>();
    for (const [id, found] of unsettled) {
      const [old, own, other] = [base, local, remote].map((version) => version.get(id)?.[0]);
      const first = found[0] as Place;
      const block = own && other ? mergeBlock(old?.block, own.block, other.block) : first.block;
      const settle = (wanted: Place | undefined) =>
        homes.set(id, { ...(found.find((place) => place.holderId === wanted?.holderId) ?? first), block });
      settle(own && own.holderId !== old?.holderId ? own : other);
      // Each side moved one of two blocks into the other.
      if (isInsideItself(id, homes, places)) settle(own);
    }
    result = keepAtHome(result, "", homes);
  }
  return result;
}

function isInsideItself(id: string, homes: ReadonlyMap<string, Place>, places: Places): boolean {
  const seen = new Set<string>();
  let outerId = id;
  while (outerId && !seen.has(outerId)) {
    seen.add(outerId);
    outerId = (homes.get(outerId) ?? places.get(outerId)?.[0])?.outerId ?? "";
  }
  return outerId !== "";
}

function keepAtHome(blocks: Block[], holderId: string, homes: ReadonlyMap<string, Place>): Block[] {
  return blocks.flatMap((block) => {
    const home = homes.get(block.id);
    if (home && home.holderId !== holderId) return [];
    const before = home?.block ?? block;
    const kept = mapInnerLists(before, (list, id) => keepAtHome(list, id, homes));
    return before.type === "columns" && kept.type === "columns" && kept !== before
      ? remainingColumns(before, kept.columns)
      : [kept];
  });
}
