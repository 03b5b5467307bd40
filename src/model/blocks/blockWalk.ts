import { kindOf } from "../kinds/blockKinds.ts";
import { mapShared } from "../mapShared.ts";
import type { Block } from "../records.ts";

/** A column, or the row of a database. */
export interface Holder {
  id: string;
  blocks?: Block[];
}

/** The records inside a block that hold further lists. */
export function holdersIn(block: Block): { field: string; holders: Holder[]; inPlace: boolean } | null {
  const { lists } = kindOf(block);
  return lists && { ...lists, holders: block[lists.field as keyof Block] as unknown as Holder[] };
}

/** Changes a list; `holderId` names the block, column or row that holds it. */
type ListChange = (blocks: Block[], holderId: string) => Block[];

/** The block lists that an editor shows inside a block: columns, and the children of nesting blocks. */
export function nestedLists(block: Block): Block[][] {
  const inside = holdersIn(block);
  if (inside?.inPlace) return listsOf(inside.holders);
  return kindOf(block).nests && block.children ? [block.children] : [];
}

/** Every block list inside a block, the pages of database rows included. */
export function innerLists(block: Block): Block[][] {
  const inside = holdersIn(block);
  const lists = inside ? listsOf(inside.holders) : [];
  return block.children ? [block.children, ...lists] : lists;
}

const listsOf = (holders: readonly Holder[]) => holders.flatMap(({ blocks }) => (blocks ? [blocks] : []));

/** A block with its inner lists changed; the very block when none of them did. */
export function mapInnerLists(block: Block, change: ListChange): Block {
  const children = block.children && change(block.children, block.id);
  const base = children === block.children ? block : { ...block, children };
  const inside = holdersIn(base);
  if (!inside) return base;
  const holders = mapShared(inside.holders, (holder) => {
    const blocks = holder.blocks && change(holder.blocks, holder.id);
    return blocks === holder.blocks ? holder : { ...holder, blocks };
  });
  return holders === inside.holders ? base : ({ ...base, [inside.field]: holders } as Block);
}

/** Whether a block or anything that editors show inside it has the id. */
export function containsBlock(block: Block, id: string): boolean {
  return block.id === id || nestedLists(block).some((list) => list.some((inner) => containsBlock(inner, id)));
}

/** The first block with the id, searched in columns and nested lists, but not in database rows. */
export function findBlockDeep(blocks: readonly Block[], id: string): Block | undefined {
  for (const block of blocks) {
    if (block.id === id) return block;
    for (const list of nestedLists(block)) {
      const found = findBlockDeep(list, id);
      if (found) return found;
    }
  }
  return undefined;
}
