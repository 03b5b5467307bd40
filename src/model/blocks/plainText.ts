import { kindOf } from "../kinds/blockKinds.ts";
import { getPeople } from "../people.ts";
import type { Block } from "../records.ts";

const isFilled = (line: string | undefined): line is string => line !== undefined && line !== "";

/** The readable lines of a block list, for copies, previews and word counts. */
export function blocksToPlainText(blocks: readonly Block[]): string[] {
  return blocks.flatMap((block) => kindOf(block).lines(block, blocksToPlainText)).filter(isFilled);
}

export interface SearchEntry {
  /** The block to scroll to: the outermost one for nested texts. */
  blockId: string;
  text: string;
}

function entriesOf(blocks: readonly Block[], owner?: string): SearchEntry[] {
  return blocks.flatMap((block) => {
    const blockId = owner ?? block.id;
    return kindOf(block)
      .searchParts(block)
      .flatMap(({ texts, blocks: inner, arePlaces }) => {
        const text = texts.filter((piece) => piece?.trim()).join(" · ");
        const nested = inner ? entriesOf(inner, arePlaces ? owner : blockId) : [];
        return text ? [{ blockId, text }, ...nested] : nested;
      });
  });
}

let knownEntries = new WeakMap<readonly Block[], SearchEntry[]>();
let knownPeople = getPeople();

/** The texts of a page with the blocks they stand in; remembered for each list while people keep their names. */
export function blockSearchEntries(blocks: readonly Block[]): SearchEntry[] {
  if (knownPeople !== getPeople()) {
    knownPeople = getPeople();
    knownEntries = new WeakMap();
  }
  const entries = knownEntries.get(blocks) ?? entriesOf(blocks);
  knownEntries.set(blocks, entries);
  return entries;
}
