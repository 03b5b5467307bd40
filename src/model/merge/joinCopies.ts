import { mapInnerLists } from "../blocks/blockWalk.ts";
import type { Block, CellValue, DatabaseBlock, Page, Row } from "../records.ts";
import { diffWords } from "./diffTokens.ts";
import { mergeBlock } from "./mergeBlocks.ts";
import { blocksOf, findBlock, visitBlocks, withBlocks, withBothTexts } from "./pageBlocks.ts";
import { textBlock } from "./textFlows.ts";
import { textTokens } from "./textTokens.ts";

/** What two texts have in common. */
function sharedText(text: string, other: string): string {
  if (text === other) return text;
  const tokens = textTokens(text);
  let [shared, from] = ["", 0];
  for (const { start, end } of diffWords(tokens, textTokens(other))) {
    shared += tokens.slice(from, start).join("");
    from = end;
  }
  return shared + tokens.slice(from).join("");
}

function sharedRows({ columns, rows }: DatabaseBlock, other: DatabaseBlock): DatabaseBlock["rows"] {
  const isText = new Set(columns.flatMap(({ id, type }) => (type === "text" ? id : [])));
  const others = new Map(other.rows.map((row) => [row.id, row]));
  return rows.flatMap((row) => {
    const known = others.get(row.id);
    if (!known) return [];
    const cells = Object.entries(row.cells).map(([id, cell]): [string, CellValue | undefined] => {
      const there = known.cells[id];
      const isShared = isText.has(id) && typeof cell === "string" && cell !== there;
      return [id, isShared ? sharedText(cell, typeof there === "string" ? there : "") : cell];
    });
    return [{ ...row, cells: Object.fromEntries(cells) as Row["cells"] }];
  });
}

/** A block with only those lines, rows and words that a copy of it has as well. */
function sharedWith(copy: Block, block: Block): Block {
  const copies = new Map<string, Block>();
  visitBlocks([copy], (one) => copies.set(one.id, one));
  const share = (one: Block): Block => {
    const other = copies.get(one.id);
    const [text, there] = [textBlock(one), textBlock(other)];
    let shared = one;
    if (text && there) shared = { ...text, content: sharedText(text.content, there.content) };
    if (one.type === "database" && other?.type === "database")
      shared = { ...one, rows: sharedRows(one, other) };
    return mapInnerLists(shared, (list) => list.filter(({ id }) => copies.has(id)).map(share));
  };
  return share(block);
}

/**
 * Joins a second copy with a block of a page. What the block lacks was not deleted there: it may be the older one of the
 * two, and never have had it. `before` is what both came from, if that is known. Where they are no longer of one kind
 * the copy follows, under ids with the given ending.
 */
export function withCopy(page: Page, id: string, copy: Block, ending: string, before = copy): Page {
  const block = findBlock(blocksOf(page), id);
  if (!block) return page;
  const isOneKind = block.type === copy.type || (textBlock(block) && textBlock(copy));
  return isOneKind
    ? withBlocks(page, id, [mergeBlock(sharedWith(block, before), block, copy)])
    : withBothTexts(page, id, copy, ending);
}
