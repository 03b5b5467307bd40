import { evaluateFormulaTree } from "../../../formula/evaluateFormula.ts";
import type { FormulaBudget } from "../../../formula/formulaBudget.ts";
import { FormulaError, type FormulaValue, quoted, tooComplex } from "../../../formula/formulaValue.ts";
import { valuesEqual } from "../../../formula/values/comparison.ts";
import { boundedValue } from "../../../formula/values/valueSize.ts";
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

/** A cell, computed unless it is known and nothing that it depends on has changed since. */
export function cellAt(source: CellSource, row: Row, place: number): CellResult {
  const memory = memoryOf(row, source.schema);
  const known = memory.results[place];
  if (!source.schema.varies(place)) {
    const result = known ?? compute(source, row, place);
    memory.results[place] = result;
    return result;
  }

  const surroundings = source.surroundingsOf(place);
  const check = memory.checks?.[place];
  if (known && check?.surroundings === surroundings) return known;
  const next: Check = { surroundings, inputs: [], places: [] };
  const result = compute(source, row, place, next, known && check && { known, check });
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

/** Gets a cell that another one is computed from. */
type ReadCell = (source: CellSource, row: Row, place: number) => CellResult;

export function valueIn({ value, error }: CellResult): FormulaValue {
  if (error !== undefined) throw new FormulaError(error);
  return value;
}

const complexity = tooComplex().message;

/** Notes what it read in `next`. Gives the result from `before` when that was computed from the same. */
function compute(
  source: CellSource,
  row: Row,
  place: number,
  next?: Check,
  before?: { known: CellResult; check: Check },
): CellResult {
  const { type } = source.columnAt(place);
  if (type !== "formula" && type !== "rollup") return { value: plainValue(source, row, place) };
  const read: ReadCell = (from, other, at) => {
    const result = cellAt(from, other, at);
    if (next && (type === "rollup" || (from.schema.varies(at) && !next.places.includes(at)))) {
      next.inputs.push(result);
      next.places.push(at);
    }
    return result;
  };
  const { limits } = source.moment;
  try {
    return limits.run((budget) => {
      if (source.isCircular(place)) return { value: followCircle(source, row, place, [], budget) };
      if (before && hasSameInputs(source, row, place, before.check)) return before.known;
      return { value: derive(source, row, place, budget, read) };
    });
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error);
    // Alone this cell may well stay within the limits: it is the one asked for that is over them.
    if (message === complexity && limits.isNested) throw error;
    return { value: null, error: message };
  }
}

function hasSameInputs(source: CellSource, row: Row, place: number, { inputs, places }: Check): boolean {
  const column = source.columnAt(place);
  if (column.type === "formula") {
    if (formulaPlan(column).readsClock) return false;
    return places.every((read, index) => cellAt(source, row, read) === inputs[index]);
  }
  const target = source.rollupTarget(place);
  if (!target) return inputs.length === 0;
  const rows = linkedRows(target.source.block, row.cells[target.relation.id]);
  return (
    rows.length === inputs.length &&
    rows.every((linked, index) => cellAt(target.source, linked, target.place) === inputs[index])
  );
}

function plainValue(source: CellSource, row: Row, place: number): FormulaValue {
  const column = source.columnAt(place);
  if (column.type === "id") return row.number ?? placeOfRow(source.block, row.id) + 1;
  if (column.type !== "relation") return storedValue(column, row, source.moment.people);
  const related = source.moment.related(column.relationDatabaseId)?.block;
  return related ? linkedRows(related, row.cells[column.id]).map((linked) => rowTitle(related, linked)) : [];
}

function derive(
  source: CellSource,
  row: Row,
  place: number,
  budget: FormulaBudget,
  read: ReadCell,
): FormulaValue {
  return source.columnAt(place).type === "rollup"
    ? rollUp(source, row, place, budget, read)
    : evaluate(source, row, place, budget, read);
}

function evaluate(
  source: CellSource,
  row: Row,
  place: number,
  budget: FormulaBudget,
  read: ReadCell,
): FormulaValue {
  const { tree } = formulaPlan(source.columnAt(place));
  if (tree === null) return null;
  if (tree instanceof FormulaError) throw tree;
  const prop = (name: string) => {
    const named = source.schema.placeOfName(name);
    if (named === -1) throw new FormulaError(`There is no property called ${quoted(name)}`);
    return valueIn(read(source, row, named));
  };
  return evaluateFormulaTree(tree, { rowId: row.id, prop, budget });
}

function rollUp(
  source: CellSource,
  row: Row,
  place: number,
  budget: FormulaBudget,
  read: ReadCell,
): FormulaValue {
  const target = source.rollupTarget(place);
  if (!target) return null;
  const rows = linkedRows(target.source.block, row.cells[target.relation.id]);
  budget.spend(rows.length);
  const values = rows.map((linked) => {
    const value = valueIn(read(target.source, linked, target.place));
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
function followCircle(
  source: CellSource,
  row: Row,
  place: number,
  path: readonly string[],
  budget: FormulaBudget,
): FormulaValue {
  const { id, name } = source.columnAt(place);
  const step = `${source.block.id} ${id}`;
  if (path.includes(step)) throw new FormulaError(`${quoted(name)} refers back to itself`);
  const steps = [...path, step];
  return derive(source, row, place, budget, (from, other, at) =>
    from.isCircular(at) ? { value: followCircle(from, other, at, steps, budget) } : cellAt(from, other, at),
  );
}
