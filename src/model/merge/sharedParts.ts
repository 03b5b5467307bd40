import { mapInnerLists } from "../blocks/blockWalk.ts";
import type { Block, CellValue, DatabaseBlock, Page, Row } from "../records.ts";
import { diffWords } from "./diffTokens.ts";
import { visitBlocks } from "./pageBlocks.ts";
import { textBlock } from "./textFlows.ts";
import { textTokens } from "./textTokens.ts";

type ShareText = (text: string, other: string) => string;

/** Lets the other text replace this one, unless it is empty. */
export const replacedText: ShareText = (text, other) => (other ? text : "");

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

function sharedRows(
  { columns, rows }: DatabaseBlock,
  other: DatabaseBlock,
  shareText: ShareText,
): DatabaseBlock["rows"] {
  const isText = new Set(columns.flatMap(({ id, type }) => (type === "text" ? id : [])));
  const others = new Map(other.rows.map((row) => [row.id, row]));
  return rows.flatMap((row) => {
    const known = others.get(row.id);
    if (!known) return [];
    const cells = Object.entries(row.cells).map(([id, cell]): [string, CellValue | undefined] => {
      const there = known.cells[id];
      const isShared = isText.has(id) && typeof cell === "string" && cell !== there;
      return [id, isShared ? shareText(cell, typeof there === "string" ? there : "") : cell];
    });
    return [{ ...row, cells: Object.fromEntries(cells) as Row["cells"] }];
  });
}

/** Blocks with only those lines, rows and words that other versions of them have as well. */
export function sharedBlocks(
  blocks: readonly Block[],
  others: readonly Block[],
  shareText: ShareText = sharedText,
): Block[] {
  const copies = new Map<string, Block>();
  visitBlocks(others, (one) => copies.set(one.id, one));
  const share = (one: Block): Block => {
    const other = copies.get(one.id);
    const [text, there] = [textBlock(one), textBlock(other)];
    let shared = one;
    if (text && there) shared = { ...text, content: shareText(text.content, there.content) };
    if (one.type === "database" && other?.type === "database")
      shared = { ...one, rows: sharedRows(one, other, shareText) };
    return mapInnerLists(shared, shareList);
  };
  const shareList = (list: readonly Block[]) => list.filter(({ id }) => copies.has(id)).map(share);
  return shareList(blocks);
}

/**
 * What two versions of a page have in common, for want of the one that both came from: merged against it, nothing of
 * either is lost, and nothing stands there twice.
 */
export function sharedPage(page: Page, other: Page, shareText: ShareText = sharedText): Page {
  const title = shareText(page.title, other.title);
  return { ...page, title, blocks: sharedBlocks(page.blocks, other.blocks, shareText) };
}
