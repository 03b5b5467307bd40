import { newId } from "../ids.ts";
import type { TableBlock } from "../records.ts";
import { type BlockKind, mapChildMedia, withoutText } from "./blockKind.ts";
import { list, text } from "./shapes.ts";

export const tableKind: BlockKind<TableBlock> = {
  ...withoutText,
  make: () => ({
    id: newId("table"),
    type: "table",
    headerRow: true,
    rows: [0, 1, 2].map(() => ["", "", ""]),
  }),
  shape: () => ({ rows: list(list(text)) }),
  structure: ({ rows, headerRow, headerColumn }) =>
    `${rows.length}x${rows[0]?.length ?? 0}/${headerRow ? "h" : ""}${headerColumn ? "c" : ""}`,
  mapMedia: mapChildMedia,
  lines: ({ rows }) => rows.map((row) => row.filter((cell) => cell.trim()).join(" · ")),
  searchParts: ({ rows }) => [{ texts: rows.flat() }],
};
