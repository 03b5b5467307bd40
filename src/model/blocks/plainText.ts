import { cellText } from "../fileCells.ts";
import type { Block, Column, DatabaseBlock, Row } from "../records.ts";
import { contentPlainText } from "../text/contentText.ts";

const present = (pieces: (string | undefined)[]) =>
  pieces.filter((piece): piece is string => !!piece?.trim());

function filledCells(columns: readonly Column[], row: Row): string[] {
  return columns
    .map((column) => {
      const value = row.cells[column.id];
      return value === undefined || value === null || value === "" || value === false
        ? ""
        : cellText(column.type, value);
    })
    .filter((text) => text !== "");
}

const readableRowBlocks = (row: Row) => (row.passwordLocked ? [] : (row.blocks ?? []));

function databaseLines(block: DatabaseBlock): string[] {
  return [
    block.title,
    ...block.rows.flatMap((row) => [
      filledCells(block.columns, row).join(" · "),
      ...blocksToPlainText(readableRowBlocks(row)),
    ]),
  ];
}

function blockLines(block: Block): (string | undefined)[] {
  switch (block.type) {
    case "divider":
      return ["———"];
    case "toc":
    case "page":
    case "breadcrumb":
    case "view":
      return [];
    case "table":
      return block.rows.map((row) => present(row).join(" · "));
    case "image":
      return [block.caption];
    case "embed":
      return [block.caption, block.url];
    case "addon":
      return [block.text];
    case "columns":
      return block.columns.flatMap((column) => blocksToPlainText(column.blocks));
    case "database":
      return databaseLines(block);
    case "file":
      return [block.name, block.transcript];
    case "equation":
      return [block.expression];
    case "button":
      return [block.label];
    case "toggle":
    case "bulleted":
    case "numbered":
    case "todo":
      return [contentPlainText(block.content), ...blocksToPlainText(block.children ?? [])];
    default:
      return [contentPlainText(block.content)];
  }
}

/** The readable lines of a block list, for copies, previews and word counts. */
export function blocksToPlainText(blocks: readonly Block[]): string[] {
  return blocks.flatMap(blockLines).filter((line): line is string => line !== undefined && line !== "");
}

export interface SearchEntry {
  /** The block to scroll to: the outermost one for nested texts. */
  blockId: string;
  text: string;
}

function searchPieces(block: Block): (string | undefined)[] {
  switch (block.type) {
    case "divider":
    case "page":
    case "toc":
    case "breadcrumb":
    case "view":
    case "columns":
      return [];
    case "table":
      return block.rows.flat();
    case "image":
      return [block.caption, block.alt, block.fileName];
    case "embed":
      return [block.caption, block.url];
    case "database":
      return [block.title];
    case "file":
      return [block.name, block.transcript];
    case "equation":
      return [block.expression];
    case "button":
      return [block.label];
    case "addon":
      return [block.text];
    default:
      return [contentPlainText(block.content)];
  }
}

function entriesOf(blocks: readonly Block[], owner?: string): SearchEntry[] {
  return blocks.flatMap((block) => {
    const blockId = owner ?? block.id;
    const entry = (pieces: (string | undefined)[]): SearchEntry[] => {
      const text = present(pieces).join(" · ");
      return text ? [{ blockId, text }] : [];
    };
    const own = entry(searchPieces(block));
    if (block.type === "columns") return block.columns.flatMap((column) => entriesOf(column.blocks, owner));
    if (block.type === "database") {
      const rows = block.rows.flatMap((row) => [
        ...entry(filledCells(block.columns, row)),
        ...entriesOf(readableRowBlocks(row), blockId),
      ]);
      return [...own, ...rows];
    }
    return block.children ? [...own, ...entriesOf(block.children, blockId)] : own;
  });
}

const knownEntries = new WeakMap<readonly Block[], SearchEntry[]>();

/** The texts of a page with the blocks they stand in; remembered for each list. */
export function blockSearchEntries(blocks: readonly Block[]): SearchEntry[] {
  const entries = knownEntries.get(blocks) ?? entriesOf(blocks);
  knownEntries.set(blocks, entries);
  return entries;
}
