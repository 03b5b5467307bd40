import { kindOf } from "../kinds/blockKinds.ts";
import type { Block, Page } from "../records.ts";
import { type Holder, holdersIn } from "./blockWalk.ts";

type List = readonly Block[];

const colorPart = (block: Block) => `${block.textColor ?? ""}/${block.backgroundColor ?? ""}`;

function entryOf(block: Block, keyOf: (list: List) => string): string {
  const inner = kindOf(block).structure(block, keyOf);
  return `${block.id}:${block.type}{${colorPart(block)}}${inner === undefined ? "" : `(${inner})`}`;
}

/** A fingerprint of which blocks stand where, without any text or value in them. */
export function blockStructureKey(blocks: List): string {
  return blocks.map((block) => entryOf(block, blockStructureKey)).join("|");
}

/** Equal for two states of a page that differ only in text and values: such edits join one undo step. */
export function pageSignature(page: Page): string {
  const { icon, iconSize, iconX, cover, coverPosition, parentId, blocks } = page;
  return [
    icon,
    `${iconSize ?? ""},${iconX ?? ""}`,
    cover ?? "",
    coverPosition ? `${coverPosition.x},${coverPosition.y}` : "",
    parentId ?? "",
    blockStructureKey(blocks),
  ].join("|");
}

function areAlike<Item>(
  a: readonly Item[],
  b: readonly Item[],
  isLike: (one: Item, other: Item) => boolean,
): boolean {
  return (
    a === b || (a.length === b.length && a.every((item, at) => item === b[at] || isLike(item, b[at] as Item)))
  );
}

/**
 * Whether two lists have the same structure key. Only what was edited is read, down to the one row of a
 * long database: this is asked at every letter.
 */
export function hasSameStructure(a: List, b: List): boolean {
  return areAlike(a, b, isSameBlock);
}

function isSameBlock(a: Block, b: Block): boolean {
  const [one, other] = [partsOf(a), partsOf(b)];
  return (
    one.entry === other.entry &&
    areAlike(one.lists, other.lists, hasSameStructure) &&
    areAlike(one.holders, other.holders, isSameHolder)
  );
}

const isSameHolder = (a: Holder, b: Holder) =>
  a.id === b.id && hasSameStructure(a.blocks ?? [], b.blocks ?? []);

/** The entry of a block without the lists inside it, and these lists. */
function partsOf(block: Block): { entry: string; lists: readonly List[]; holders: readonly Holder[] } {
  const lists: List[] = [];
  const inside = holdersIn(block);
  const alone = inside ? ({ ...block, [inside.field]: [] } as Block) : block;
  const entry = entryOf(alone, (list) => {
    lists.push(list);
    return "";
  });
  return { entry, lists, holders: inside?.holders ?? [] };
}

/** Whether two states of a page have the same signature. */
export function hasSameSignature(a: Page, b: Page): boolean {
  return (
    hasSameStructure(a.blocks, b.blocks) &&
    pageSignature({ ...a, blocks: [] }) === pageSignature({ ...b, blocks: [] })
  );
}
