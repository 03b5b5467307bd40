import { isNestingBlock } from "../pageRules.ts";
import type { Block, Row } from "../records.ts";

/** Changes a list; `holderId` names the block, column or row that holds it. */
type ListChange = (blocks: Block[], holderId: string) => Block[];

/** The block lists that an editor shows inside a block: columns, and the children of nesting blocks. */
export function nestedLists(block: Block): Block[][] {
  if (block.type === "columns") return block.columns.map((column) => column.blocks);
  return isNestingBlock(block) && block.children ? [block.children] : [];
}

/** Every block list inside a block, the pages of database rows included. */
export function innerLists(block: Block): Block[][] {
  const lists = block.children ? [block.children] : [];
  if (block.type === "columns") return [...lists, ...block.columns.map((column) => column.blocks)];
  if (block.type !== "database") return lists;
  return [...lists, ...block.rows.flatMap((row) => (row.blocks ? [row.blocks] : []))];
}

/** The same list when no item changed. */
export function mapShared<Item>(items: Item[], change: (item: Item) => Item): Item[] {
  let changed: Item[] | undefined;
  for (const [index, item] of items.entries()) {
    const next = change(item);
    if (next === item) continue;
    changed ??= [...items];
    changed[index] = next;
  }
  return changed ?? items;
}

function withBlocks<Holder extends { id: string; blocks?: Block[] }>(
  holder: Holder,
  change: ListChange,
): Holder {
  const blocks = holder.blocks && change(holder.blocks, holder.id);
  return blocks === holder.blocks ? holder : { ...holder, blocks };
}

/** A block with its inner lists changed; the very block when none of them did. */
export function mapInnerLists(block: Block, change: ListChange): Block {
  const children = block.children && change(block.children, block.id);
  const base = children === block.children ? block : { ...block, children };
  if (base.type === "columns") {
    const columns = mapShared(base.columns, (column) => withBlocks(column, change));
    return columns === base.columns ? base : { ...base, columns };
  }
  if (base.type === "database") {
    const rows = mapShared<Row>(base.rows, (row) => withBlocks(row, change));
    return rows === base.rows ? base : { ...base, rows };
  }
  return base;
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
