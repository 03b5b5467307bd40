import { mapInnerLists } from "../blocks/blockWalk.ts";
import { remainingColumns } from "../blocks/moveBlocks.ts";
import { kindOf } from "../kinds/blockKinds.ts";
import type { Block } from "../records.ts";
import { isSameList } from "./mergeLists.ts";
import { type PageVersions, type Place, placesIn } from "./places.ts";

type MergeBlock = (base: Block | undefined, local: Block, remote: Block) => Block;

/**
 * Lists are merged one by one, which knows nothing of blocks that moved from one list into another: such a
 * block would stand in both when the other side changed it, or lose that change. Here it goes where it was
 * moved to, once, with the changes of both.
 */
export function joinMovedBlocks(merged: Block[], versions: PageVersions, mergeBlock: MergeBlock): Block[] {
  const { base, local, remote } = versions;
  const placesOf = (id: string) => [base, local, remote].map((version) => version.get(id)?.[0]);

  const joinContent = (blocks: Block[], around: readonly string[]): Block[] =>
    replaceEach(blocks, (block) => {
      // Each side moved one of two blocks into the other.
      if (around.includes(block.id)) return [];
      const [old, own, other] = placesOf(block.id);
      const isMoved =
        own && other && (own.holderId !== other.holderId || (old && old.holderId !== own.holderId));
      const joined = isMoved ? mergeBlock(old?.block, own.block, other.block) : block;
      const whole = mapInnerLists(joined, (list) => joinContent(list, [...around, block.id]));
      return whole.children?.length ? nestOrFollow(whole, [old, own, other]) : [whole];
    });
  const joined = joinContent(merged, []);

  const places = placesIn(joined);
  const repeated = [...places].filter(([, found]) => found.length > 1);
  if (repeated.length === 0) return joined;
  const homes = new Map(
    repeated.map(([id, found]) => {
      const [old, own, other] = placesOf(id);
      const mover = own && own.holderId !== old?.holderId ? own : other;
      const home = found.find(({ holderId }) => holderId === mover?.holderId) ?? (found[0] as Place);
      return [id, home.holderId];
    }),
  );
  const settled = keepOnce(joined, (id, holderId) => (homes.get(id) ?? holderId) === holderId);
  // Two such homes may lie in each other's other places. Then the first place of each counts.
  return placesIn(settled).size === places.size ? settled : keepOnce(joined, () => true);
}

/** What one side nested in a block that the other turned into a kind without nested blocks follows it. */
function nestOrFollow(block: Block, versions: (Place | undefined)[]): Block[] {
  const couldNest = versions.some((version) => version && kindOf(version.block).nests);
  if (!couldNest || kindOf(block).nests) return [block];
  const { children = [], ...rest } = block;
  return [rest as Block, ...children];
}

/** The very list when every block only gives itself. */
export function replaceEach(blocks: Block[], replace: (block: Block) => Block[]): Block[] {
  const result = blocks.flatMap(replace);
  return isSameList(result, blocks) ? blocks : result;
}

/** Keeps the first of the places that a block may have. */
function keepOnce(blocks: Block[], mayStand: (id: string, holderId: string) => boolean): Block[] {
  const seen = new Set<string>();
  const keep = (list: Block[], holderId: string): Block[] =>
    replaceEach(list, (block) => {
      if (seen.has(block.id) || !mayStand(block.id, holderId)) return [];
      seen.add(block.id);
      const kept = mapInnerLists(block, keep);
      return block.type === "columns" && kept.type === "columns" && kept !== block
        ? remainingColumns(block, kept.columns)
        : [kept];
    });
  return keep(blocks, "");
}
