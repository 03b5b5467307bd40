import type { Row } from "../../../model/records.ts";
import type { CellResult } from "../cellResult.ts";
import type { Schema } from "./schema.ts";

/** What tells whether a value that can change while its row stays the same still holds. */
export interface Check {
  /** The state of everything outside the row that it depends on; while that is the same, it holds. */
  surroundings: string;
  /** The cells that it was computed from: for formulas those of the same row, with their places. */
  inputs: readonly CellResult[];
  places: readonly number[];
}

/** What is known of the cells of a row, by the places of their properties. */
export interface RowMemory {
  schema: Schema;
  results: (CellResult | undefined)[];
  /** Only for what can change while the row stays the same. */
  checks: (Check | undefined)[] | null;
  /** The texts of all cells for searches, with the state of everything outside the row at that time. */
  searched: { text: string; surroundings: string } | null;
}

/** An edited row is a new object, so that nothing but its own cells is forgotten. */
const memories = new WeakMap<Row, RowMemory>();

export function memoryOf(row: Row, schema: Schema): RowMemory {
  const known = memories.get(row);
  if (known?.schema === schema) return known;
  if (known?.schema.signature === schema.signature) {
    known.schema = schema;
    return known;
  }
  const memory: RowMemory = {
    schema,
    results: new Array(schema.columns.length),
    checks: null,
    searched: null,
  };
  memories.set(row, memory);
  return memory;
}
