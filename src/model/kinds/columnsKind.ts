import { newId } from "../ids.ts";
import { mapShared } from "../mapShared.ts";
import type { Block, ColumnsBlock } from "../records.ts";
import { type BlockKind, handsOverColors, withFields } from "./blockKind.ts";
import { records, text } from "./shapes.ts";
import { createBlock } from "./textKinds.ts";

/** A set of equal columns, each ready to write in; the first one may hold a given block. */
export function createColumnsBlock(count: number, first?: Block): ColumnsBlock {
  const columns = Array.from({ length: count }, (_unused, index) => ({
    id: newId("column"),
    blocks: [index === 0 && first ? first : createBlock()],
  }));
  return { id: newId("columns"), type: "columns", columns };
}

export const columnsKind: BlockKind<ColumnsBlock> = {
  make: () => createColumnsBlock(2),
  holdsText: false,
  isVerbatim: false,
  nests: false,
  lists: { field: "columns", inPlace: true },
  handsOver: handsOverColors,
  staysOutOf: ["columns"],
  shape: (blocks) => ({ columns: records({ id: text, blocks }) }),
  renew: (copy, renewAll) => ({
    ...copy,
    columns: copy.columns.map((column) => ({
      ...column,
      id: newId("column"),
      blocks: renewAll(column.blocks),
    })),
  }),
  structure: ({ columns }, keyOf) => columns.map(({ id, blocks }) => `${id}[${keyOf(blocks)}]`).join("+"),
  mapMedia: (block, _change, inner) =>
    withFields(block, {
      columns: mapShared(block.columns, (column) => withFields(column, { blocks: inner(column.blocks) })),
    }),
  lines: ({ columns }, inner) => columns.flatMap(({ blocks }) => inner(blocks)),
  searchParts: ({ columns }) => columns.map(({ blocks }) => ({ texts: [], blocks, arePlaces: true })),
};
