import { mapInnerLists } from "../blocks/blockWalk.ts";
import type { Block, Column, DatabaseBlock, Page, Row } from "../records.ts";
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

/** A row with only those cells, words and lines that another version of it has as well. */
export function sharedRow(
  row: Row,
  other: Row,
  columns: readonly Column[],
  shareText: ShareText = sharedText,
): Row {
  const isText = (id: string) => columns.some((column) => column.id === id && column.type === "text");
  const cells = Object.entries(row.cells).flatMap(([id, cell]) => {
    const there = other.cells[id];
    if (there === undefined) return [];
    const areTexts = typeof cell === "string" && typeof there === "string" && isText(id);
    return [[id, areTexts ? shareText(cell, there) : cell]];
  });
  const blocks = row.blocks && sharedBlocks(row.blocks, other.blocks ?? [], shareText);
  return { ...row, cells: Object.fromEntries(cells), ...(blocks && { blocks }) };
}

function sharedRows({ columns, rows }: DatabaseBlock, other: DatabaseBlock, shareText: ShareText): Row[] {
  const others = new Map(other.rows.map((row) => [row.id, row]));
  return rows.flatMap((row) => {
    const known = others.get(row.id);
    return known ? [sharedRow(row, known, columns, shareText)] : [];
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
