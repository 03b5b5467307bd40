import type { FormulaValue } from "../../../formula/formulaValue.ts";
import type { DatabaseIndex } from "../../../model/databaseIndex.ts";
import type { Person } from "../../../model/people.ts";
import type { Column, DatabaseBlock, Row } from "../../../model/records.ts";
import { foldedText } from "../../../model/searchFolding.ts";
import type { CellResult } from "../cellResult.ts";
import { valueLabel } from "../cells/valueLabel.ts";
import { memoryOf } from "./cellMemory.ts";
import { cellAt, valueAt, valueIn } from "./computeCell.ts";
import { type CellSource, Moment } from "./moment.ts";

/**
 * The computed cells of a database at one moment. Each is computed when it is first read and kept with its
 * row, so that the next moment has all of them but those that an edit changed, here or in a database that
 * they read. A result stays the same object while its value is the same.
 */
export interface DatabaseCells {
  readonly block: DatabaseBlock;
  /** While this is the same, so are the values of rows that did not change. */
  readonly surroundings: string;
  /** The same for one property alone. */
  surroundingsOf(column: Column): string;
  cellOf(row: Row, column: Column): CellResult;
  /** Null for a cell that could not be computed. */
  valueOf(row: Row, column: Column): FormulaValue;
  /** Computes every cell of a row, and keeps their texts for searches. */
  prepare(row: Row): void;
  /** The texts of all cells as searches compare them, while the row is prepared as it is now. */
  preparedText(row: Row): string | undefined;
}

const moments = new WeakMap<DatabaseIndex, Moment>();
const knownCells = new WeakMap<CellSource, DatabaseCells>();

function momentOf(databases: DatabaseIndex, people: readonly Person[], now: number): Moment {
  const minute = Math.floor(now / 60_000);
  const known = moments.get(databases);
  if (known?.people === people && known.minute === minute) return known;
  const moment = new Moment(databases, people, minute);
  moments.set(databases, moment);
  return moment;
}

/** The cells of a database, with the names of the given people; the same object while nothing differs. */
export function databaseCells(
  database: DatabaseBlock,
  databases: DatabaseIndex,
  people: readonly Person[],
  now = Date.now(),
): DatabaseCells {
  const source = momentOf(databases, people, now).sourceOf(database);
  const cells = knownCells.get(source) ?? readCells(source);
  knownCells.set(source, cells);
  return cells;
}

function readCells(source: CellSource): DatabaseCells {
  const cellOf = (row: Row, column: Column) => {
    const place = source.schema.placeOf(column);
    return place === -1 ? draftCell(source, row, column) : cellAt(source, row, place);
  };
  const readValue = (row: Row, column: Column) => {
    const place = source.schema.placeOf(column);
    return place === -1 ? draftCell(source, row, column).value : valueAt(source, row, place);
  };
  const prepare = (row: Row) => {
    // Nobody can search for what stands between the texts.
    const texts = source.schema.columns.map((_, place) => valueLabel(valueAt(source, row, place)));
    const searched = { text: foldedText(texts.join("\0")), surroundings: source.allSurroundings };
    memoryOf(row, source.schema).searched = searched;
  };
  const preparedText = (row: Row) => {
    const { searched } = memoryOf(row, source.schema);
    return searched?.surroundings === source.allSurroundings ? searched.text : undefined;
  };
  return {
    block: source.block,
    get surroundings() {
      return source.allSurroundings;
    },
    surroundingsOf: ({ id }) => source.surroundingsOf(source.schema.placeOfId(id)),
    cellOf,
    valueOf: readValue,
    prepare,
    preparedText,
  };
}

/** A cell as it would be with a property that is still being edited. */
function draftCell({ block, schema, moment }: CellSource, row: Row, column: Column): CellResult {
  const place = schema.placeOfId(column.id);
  const columns = place === -1 ? [...block.columns, column] : block.columns.with(place, column);
  const draft = new Moment(moment.databases, moment.people, moment.minute, moment.zone).sourceOf({
    ...block,
    columns,
  });
  return cellAt(draft, row, draft.schema.placeOf(column));
}

/**
 * Prepares every row, a few at a time, for idle moments: the first search through thousands of formulas then has
 * only to look at their texts.
 */
export function* computeAhead({ block, prepare, preparedText }: DatabaseCells): Generator<void, void> {
  for (const [index, row] of block.rows.entries()) {
    if (preparedText(row) === undefined) prepare(row);
    if (index % 20 === 19) yield;
  }
}

/** One cell. This never fails: what is wrong stands in the result. */
export function tryComputeCell(
  database: DatabaseBlock,
  row: Row,
  property: Column,
  databases: DatabaseIndex,
  people: readonly Person[],
): CellResult {
  return databaseCells(database, databases, people).cellOf(row, property);
}

/** The value of one cell; raises a `FormulaError` when it cannot be computed. */
export function computeCellValue(
  database: DatabaseBlock,
  row: Row,
  property: Column,
  databases: DatabaseIndex,
  people: readonly Person[],
): FormulaValue {
  return valueIn(tryComputeCell(database, row, property, databases, people));
}
