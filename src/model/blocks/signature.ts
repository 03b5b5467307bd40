import { kindOf } from "../kinds/blockKinds.ts";
import type { Block, Page } from "../records.ts";

const colorPart = (block: Block) => `${block.textColor ?? ""}/${block.backgroundColor ?? ""}`;

/** Keys of whole lists: stored lists never change in place. */
const knownKeys = new WeakMap<readonly Block[], string>();

/** A fingerprint of which blocks stand where, without any text or value in them. */
export function blockStructureKey(blocks: readonly Block[]): string {
  const known = knownKeys.get(blocks);
  if (known !== undefined) return known;
  const key = blocks
    .map((block) => {
      const inner = kindOf(block).structure(block, blockStructureKey);
      return `${block.id}:${block.type}{${colorPart(block)}}${inner === undefined ? "" : `(${inner})`}`;
    })
    .join("|");
  knownKeys.set(blocks, key);
  return key;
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

/** Whether two lists have the same structure key; of a list that was edited only the changed blocks are read. */
function hasSameStructure(a: readonly Block[], b: readonly Block[]): boolean {
  return (
    a.length === b.length &&
    a.every((block, index) => {
      const other = b[index] as Block;
      return block === other || blockStructureKey([block]) === blockStructureKey([other]);
    })
  );
}

/** Whether two states of a page have the same signature. */
export function hasSameSignature(a: Page, b: Page): boolean {
  return (
    hasSameStructure(a.blocks, b.blocks) &&
    pageSignature({ ...a, blocks: [] }) === pageSignature({ ...b, blocks: [] })
  );
}
