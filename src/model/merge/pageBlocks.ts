import { innerLists, mapInnerLists } from "../blocks/blockWalk.ts";
import { remainingColumns, takeBlock } from "../blocks/moveBlocks.ts";
import { blocksToPlainText } from "../blocks/plainText.ts";
import type { PageMap } from "../pageMap.ts";
import type { Block, Page } from "../records.ts";
import { replaceEach } from "./movedBlocks.ts";
import { placesIn } from "./places.ts";

export const blocksOf = (page: Page | null | undefined) => page?.blocks ?? [];

export function findBlock(blocks: readonly Block[], id: string): Block | undefined {
  for (const block of blocks) {
    if (block.id === id) return block;
    for (const list of innerLists(block)) {
      const found = findBlock(list, id);
      if (found) return found;
    }
  }
  return undefined;
}

/** Puts blocks in the place of one. */
export function withBlocks(page: Page, id: string, blocks: readonly Block[]): Page {
  return { ...page, blocks: takeBlock(page.blocks, id, blocks)?.blocks ?? page.blocks };
}

/** Visits blocks and everything inside them, from top to bottom. */
export function visitBlocks(blocks: readonly Block[], visit: (block: Block) => void): void {
  for (const block of blocks) {
    visit(block);
    for (const list of innerLists(block)) visitBlocks(list, visit);
  }
}

/** The pages on which each of some blocks stands. */
export function findBlocks(pages: PageMap, wanted: { has(id: string): boolean }, among: Iterable<string>) {
  const found = new Map<string, string[]>();
  for (const pageId of among) {
    visitBlocks(blocksOf(pages[pageId]), ({ id }) => {
      if (wanted.has(id)) found.set(id, [...(found.get(id) ?? []), pageId]);
    });
  }
  return found;
}

/**
 * Takes the first block with an id out of a page, or the one after as many as are to be left. Several
 * devices do so at once: the empty line of a page that lost its last block has the same id everywhere.
 */
export function takeOut(page: Page | undefined, id: string, left = 0): { page: Page; taken: Block } | null {
  let taken: Block | undefined;
  let passed = 0;
  const remove = (blocks: Block[]): Block[] =>
    replaceEach(blocks, (block) => {
      if (!taken && block.id === id && passed++ === left) {
        taken = block;
        return [];
      }
      const kept = mapInnerLists(block, remove);
      return block.type === "columns" && kept.type === "columns" && kept !== block
        ? remainingColumns(block, kept.columns)
        : [kept];
    });
  const blocks = remove(blocksOf(page));
  const blank: Block = { id: `${id}-gone`, type: "paragraph", content: "" };
  return page && taken ? { page: { ...page, blocks: blocks.length > 0 ? blocks : [blank] }, taken } : null;
}

/**
 * Lets two pages between which a block was settled both change, by themselves alone: of two devices that
 * settle it in different ways, the second then learns of the first before it takes the other copy away.
 */
export function markChanged(pages: PageMap, ids: readonly string[]): void {
  const updatedAt = Math.max(...ids.map((id) => pages[id]?.updatedAt ?? 0)) + 1;
  for (const id of ids) pages[id] = { ...(pages[id] as Page), updatedAt };
}

const linesOf = (block: Block | undefined) => (block ? blocksToPlainText([block]) : []);

export function holdsWordsOf(block: Block, other: Block): boolean {
  const words = new Set(linesOf(block).join(" ").split(/\s+/));
  return linesOf(other).every((line) => line.split(/\s+/).every((word) => words.has(word)));
}

/** Lets a second copy follow a block when it has text of its own, under ids with the given ending. */
export function withBothTexts(page: Page, id: string, copy: Block, ending: string): Page {
  const block = findBlock(page.blocks, id);
  const text = linesOf(block).join("\n");
  const isHeld = linesOf(copy).every((line) => text.includes(line));
  return isHeld || !block ? page : withBlocks(page, id, [block, withNewIds(copy, `-${ending}`, page)]);
}

/** A copy with other ids, inside it as well, none of which stands on the page: the same on every device. */
function withNewIds(copy: Block, ending: string, page: Page): Block {
  const taken = placesIn(page.blocks);
  const places = placesIn([copy]);
  const old = new Set([...places].flatMap(([id, found]) => [id, ...found.map(({ holderId }) => holderId)]));
  let last = ending;
  while ([...old].some((id) => taken.has(id + last))) last += ending;
  let text = JSON.stringify(copy);
  for (const id of old) if (id) text = text.replaceAll(JSON.stringify(id), JSON.stringify(id + last));
  return JSON.parse(text) as Block;
}
