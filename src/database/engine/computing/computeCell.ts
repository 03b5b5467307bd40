import { evaluateFormulaTree } from "../../../formula/evaluateFormula.ts";
import type { FormulaBudget } from "../../../formula/formulaBudget.ts";
import { FormulaError, type FormulaValue, quoted, tooComplex } from "../../../formula/formulaValue.ts";
import { valuesEqual } from "../../../formula/values/comparison.ts";
import { boundedValue, valueSize } from "../../../formula/values/valueSize.ts";
import { rowTitle } from "../../../model/databaseIndex.ts";
import type { Row } from "../../../model/records.ts";
import { aggregateValues } from "../calculations/aggregateValues.ts";
import type { CellResult } from "../cellResult.ts";
import { linkedRows, placeOfRow } from "../rows/findRow.ts";
import { type Check, memoryOf } from "./cellMemory.ts";
import { formulaPlan } from "./formulaPlan.ts";
import type { CellSource } from "./moment.ts";
import { storedValue } from "./storedValue.ts";

const isSameResult = (a: CellResult, b: CellResult) =>
  a.error === b.error && (Object.is(a.value, b.value) || valuesEqual(a.value, b.value));

/** One cell of a database; properties go by their places. */
interface Cell {
  source: CellSource;
  row: Row;
  place: number;
}

/** Most cells read no others that can change. */
const none: readonly never[] = [];

/** A cell, computed unless it is known and nothing that it depends on has changed since. */
export function cellAt(source: CellSource, row: Row, place: number): CellResult {
  const memory = memoryOf(row, source.schema);
  const known = memory.results[place];
  if (!source.schema.varies(place)) {
    const result = known ?? compute({ source, row, place });
    memory.results[place] = result;
    return result;
  }

  const surroundings = source.surroundingsOf(place);
  const check = memory.checks?.[place];
  if (known && check?.surroundings === surroundings) return known;
  const next: Check = { surroundings, inputs: none, places: none };
  const result = compute({ source, row, place }, next, known && check && { known, check });
  if (check && result === known) {
    check.surroundings = surroundings;
    return known;
  }
  const kept = known && isSameResult(known, result) ? known : result;
  memory.results[place] = kept;
  memory.checks ??= new Array(source.schema.columns.length);
  memory.checks[place] = next;
  return kept;
}

/** The value of a cell alone; null for one that could not be computed. */
export function valueAt(source: CellSource, row: Row, place: number): FormulaValue {
  return source.schema.isDirect(place)
    ? storedValue(source.columnAt(place), row, source.moment.people)
    : cellAt(source, row, place).value;
}

export function valueIn({ value, error }: CellResult): FormulaValue {
  if (error !== undefined) throw new FormulaError(error);
  return value;
}

const complexity = tooComplex().message;

/** Notes in `next` what it read. Gives the result from `before` when that was computed from the same. */
function compute(cell: Cell, next?: Check, before?: { known: CellResult; check: Check }): CellResult {
  const { source, place } = cell;
  const { type } = source.columnAt(place);
  if (type !== "formula" && type !== "rollup") return { value: plainValue(cell) };
  const { limits } = source.moment;
  try {
    return limits.run((budget) => {
      if (source.isCircular(place)) return { value: followCircle(cell, [], budget) };
      if (before && hasSameInputs(cell, before.check)) return before.known;
      const value = derive(cell, { budget, next, read: cellAt });
      // It will be kept: thousands of long texts would fill the memory.
      budget.spendOnPieces(valueSize(value));
      return { value };
    });
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error);
    // Alone this cell may well stay within the limits: it is the one asked for that is over them.
    if (message === complexity && limits.isNested) throw error;
    return { value: null, error: message };
  }
}

function hasSameInputs({ source, row, place }: Cell, { inputs, places }: Check): boolean {
  const column = source.columnAt(place);
  if (column.type === "formula") {
    if (formulaPlan(column).readsClock) return false;
    return places.every((read, index) => cellAt(source, row, read) === inputs[index]);
  }
  const target = source.rollupTarget(place);
  // Over no rows a sum is 0, and without a property to sum it is nothing.
  if (!target || inputs.length === 0) return false;
  const rows = linkedRows(target.source.block, row.cells[target.relation.id]);
  return (
    rows.length === inputs.length &&
    rows.every((linked, index) => cellAt(target.source, linked, target.place) === inputs[index])
  );
}

function plainValue({ source, row, place }: Cell): FormulaValue {
  const column = source.columnAt(place);
  if (column.type === "id") return row.number ?? placeOfRow(source.block, row.id) + 1;
  if (column.type !== "relation") return storedValue(column, row, source.moment.people);
  const related = source.moment.related(column.relationDatabaseId)?.block;
  return related ? linkedRows(related, row.cells[column.id]).map((linked) => rowTitle(related, linked)) : [];
}

/** What a formula or a rollup works with. */
interface Derivation {
  budget: FormulaBudget;
  /** Gets another cell. */
  read(source: CellSource, row: Row, place: number): CellResult;
  /** Takes a note of what was read. */
  next?: Check | undefined;
}

function derive(cell: Cell, derivation: Derivation): FormulaValue {
  const isRollup = cell.source.columnAt(cell.place).type === "rollup";
  return isRollup ? rollUp(cell, derivation) : evaluate(cell, derivation);
}

function evaluate({ source, row, place }: Cell, { budget, read, next }: Derivation): FormulaValue {
  const { schema } = source;
  const { tree } = formulaPlan(source.columnAt(place));
  if (tree === null) return null;
  if (tree instanceof FormulaError) throw tree;
  const prop = (name: string) => {
    const named = schema.placeOfName(name);
    if (named === -1) throw new FormulaError(`There is no property called ${quoted(name)}`);
    if (schema.isDirect(named)) return valueAt(source, row, named);
    const result = read(source, row, named);
    if (next && schema.varies(named) && !next.places.includes(named)) {
      next.inputs = [...next.inputs, result];
      next.places = [...next.places, named];
    }
    return valueIn(result);
  };
  return evaluateFormulaTree(tree, { rowId: row.id, prop, budget });
}

function rollUp({ source, row, place }: Cell, { budget, read, next }: Derivation): FormulaValue {
  const target = source.rollupTarget(place);
  if (!target) return null;
  const rows = linkedRows(target.source.block, row.cells[target.relation.id]);
  budget.spend(rows.length);
  const inputs = rows.map((linked) => read(target.source, linked, target.place));
  if (next) next.inputs = inputs;
  const values = inputs.map((input) => {
    const value = valueIn(input);
    budget.spendOn(value);
    return value;
  });
  return boundedValue(aggregateValues(source.columnAt(place).rollup?.fn ?? "", values));
}

/**
 * Computes a property that can lead back to itself, for a row where it may not: there a rollup may find no
 * rows, or a condition decide otherwise. Whether such a path goes round depends on where it began, so that
 * nothing on it is kept.
 */
function followCircle(cell: Cell, path: readonly string[], budget: FormulaBudget): FormulaValue {
  const { id, name } = cell.source.columnAt(cell.place);
  const step = `${cell.source.block.id} ${id}`;
  if (path.includes(step)) throw new FormulaError(`${quoted(name)} refers back to itself`);
  const steps = [...path, step];
  const read: Derivation["read"] = (source, row, place) =>
    source.isCircular(place)
      ? { value: followCircle({ source, row, place }, steps, budget) }
      : cellAt(source, row, place);
  return derive(cell, { budget, read });
}
