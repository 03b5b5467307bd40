/*
 * Builds and changes sets of columns without altering what it is given. A layout is a list of
 * relative shares: it can make a new set or be applied to an existing one, and equal shares are
 * stored as no width at all, which `columnWidths` reads back as 1. The functions that take a whole
 * list find the set by its id and return an edit, or null when there is no such set. Columns that
 * are made or refilled here get at least one block, so there is a place to write.
 */
import { maxColumns } from "../../model/blocks/moveBlocks.ts";
import { newId } from "../../model/ids.ts";
import { createBlock } from "../../model/kinds/textKinds.ts";
import type { Block, ColumnsBlock, LayoutColumn } from "../../model/records.ts";
import type { ListEdit } from "../blockList.ts";

interface ColumnLayout {
  id: string;
  label: string;
  /** Relative shares of the row. */
  widths: readonly number[];
}

export const columnLayouts: readonly ColumnLayout[] = [
  { id: "full", label: "Full width", widths: [1] },
  { id: "halves", label: "½ ½", widths: [1, 1] },
  { id: "third-twothirds", label: "⅓ ⅔", widths: [1, 2] },
  { id: "twothirds-third", label: "⅔ ⅓", widths: [2, 1] },
  { id: "quarter-threequarters", label: "¼ ¾", widths: [1, 3] },
  { id: "threequarters-quarter", label: "¾ ¼", widths: [3, 1] },
  { id: "thirds", label: "⅓ ⅓ ⅓", widths: [1, 1, 1] },
  { id: "quarter-half-quarter", label: "¼ ½ ¼", widths: [1, 2, 1] },
  { id: "half-quarter-quarter", label: "½ ¼ ¼", widths: [2, 1, 1] },
  { id: "quarter-quarter-half", label: "¼ ¼ ½", widths: [1, 1, 2] },
  { id: "quarters", label: "¼ ¼ ¼ ¼", widths: [1, 1, 1, 1] },
];

const areEqual = (widths: readonly number[]) => widths.every((width) => width === widths[0]);

/**
 * Drops the old width first and leaves the field out when there is none, instead of storing
 * undefined.
 */
function withWidth({ width: _old, ...column }: LayoutColumn, width?: number): LayoutColumn {
  return width === undefined ? column : { ...column, width };
}

/** The set with these shares; equal columns store none. */
function setColumnWidths(set: ColumnsBlock, widths: readonly number[]): ColumnsBlock {
  // Shares of 1 and 2 are stored as they are; 1 and 1, or 2 and 2, are even and clear widths left
  // from an earlier layout.
  const isEven = areEqual(widths);
  const columns = set.columns.map((column, index) => withWidth(column, isEven ? undefined : widths[index]));
  return { ...set, columns };
}

/**
 * Ids and first blocks come from parameters, so a caller can supply its own.
 */
export function columnsBlockFromLayout(
  widths: readonly number[],
  makeId: (prefix: string) => string = newId,
  makeBlock: () => Block = createBlock,
): ColumnsBlock {
  const columns = widths.map(() => ({ id: makeId("column"), blocks: [makeBlock()] }));
  return setColumnWidths({ id: makeId("columns"), type: "columns", gap: "tight", columns }, widths);
}

/** Another layout for a set. The blocks of columns that go move to the end of the last one that stays. */
export function applyColumnLayout(
  set: ColumnsBlock,
  widths: readonly number[],
  makeId: (prefix: string) => string = newId,
  makeBlock: () => Block = createBlock,
): ColumnsBlock {
  const count = widths.length;
  // Going from a | b | c to two columns, c is the surplus and the result is a | b c. `widths`
  // needs at least one entry, as otherwise no column would be left to take the blocks in.
  const surplus = set.columns.slice(count).flatMap((column) => column.blocks);
  const columns = widths.map((_width, index): LayoutColumn => {
    const column = set.columns[index];
    if (!column) return { id: makeId("column"), blocks: [makeBlock()] };
    return { ...column, blocks: [...column.blocks, ...(index === count - 1 ? surplus : [])] };
  });
  return setColumnWidths({ ...set, columns }, widths);
}

/**
 * The minimum of 0 lets a column become narrower than its content; a bare fr would let a long word
 * widen it. Shares 1 and 2 give "minmax(0, 1fr) minmax(0, 2fr)".
 */
export const columnGridTemplate = (widths: readonly number[]): string =>
  widths.map((width) => `minmax(0, ${width}fr)`).join(" ");

export const columnWidths = (set: ColumnsBlock): number[] => set.columns.map((column) => column.width ?? 1);

/**
 * Looks only at the list itself, not into nested ones. `change` may return several blocks, which
 * take the place of the set; an unknown id or a block of another type gives null.
 */
function changeSet(
  blocks: Block[],
  setId: string,
  change: (set: ColumnsBlock) => readonly Block[],
): ListEdit | null {
  const index = blocks.findIndex((block) => block.id === setId);
  const set = blocks[index];
  return set?.type === "columns" ? { blocks: blocks.toSpliced(index, 1, ...change(set)) } : null;
}

export function addColumn(blocks: Block[], setId: string): ListEdit | null {
  return changeSet(blocks, setId, (set) => {
    // A full set is returned as it is, so the caller gets an edit without a difference, not null.
    if (set.columns.length >= maxColumns) return [set];
    // The new column has no width and so counts as one share: beside 1 and 2 the row becomes 1, 2,
    // 1.
    return [{ ...set, columns: [...set.columns, { id: newId("column"), blocks: [createBlock()] }] }];
  });
}

/** Takes a column away; a set that is left with one column gives way to what stands in it. */
export function removeColumn(blocks: Block[], setId: string, columnId: string): ListEdit | null {
  return changeSet(blocks, setId, (set) => {
    const columns = set.columns.filter((column) => column.id !== columnId);
    if (columns.length > 1) return [{ ...set, columns }];
    // The blocks of the remaining column move up into the list where the set stood. If there are
    // none, an empty text keeps the place.
    const left = columns[0]?.blocks ?? [];
    return left.length > 0 ? left : [createBlock()];
  });
}

export function updateColumn(
  blocks: Block[],
  setId: string,
  columnId: string,
  inner: Block[],
): ListEdit | null {
  // A column whose last block was taken out gets a fresh text, so it is never stored empty.
  const filled = inner.length > 0 ? inner : [createBlock()];
  return changeSet(blocks, setId, (set) => [
    {
      ...set,
      columns: set.columns.map((column) => (column.id === columnId ? { ...column, blocks: filled } : column)),
    },
  ]);
}
