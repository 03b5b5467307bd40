import { looseList } from "../../../src/ai/tools/looseCells.ts";
import { isTicked } from "../../../src/database/engine/cells/cellValues.ts";
import { isBlankValue } from "../../../src/database/engine/cells/isBlankValue.ts";
import { storedValue } from "../../../src/database/engine/computing/storedValue.ts";
import { isDerivedProperty } from "../../../src/database/engine/properties/propertyTypes.ts";
import { linkedRows } from "../../../src/database/engine/rows/findRow.ts";
import {
  compareKeys,
  type SortKey,
  sortedLetters,
  sortKeyMaker,
} from "../../../src/database/engine/views/sorting.ts";
import type { FormulaValue } from "../../../src/formula/formulaValue.ts";
import { type DatabaseIndex, idList, titleText } from "../../../src/model/databaseIndex.ts";
import type { Person } from "../../../src/model/people.ts";
import type { Column, DatabaseBlock, Row } from "../../../src/model/records.ts";
import { sortInSteps } from "../../frame/turns.ts";

/** A row as programs read it: its properties by their names. */
export interface ApiRow {
  id: string;
  createdAt?: number;
  updatedAt?: number;
  properties: Record<string, unknown>;
}

interface RowFilter {
  property: Column;
  equals: unknown;
}

export interface RowWish {
  filter?: RowFilter[];
  sort?: { property: Column; direction: "asc" | "desc" }[];
}

/** Cells that others wrote can hold anything. */
const nameKey = (name: unknown) => String(name).trim().toLowerCase();

/** What each linked row takes of the memory beside its title. */
const linkWeight = 100;

/** The rows of one database, with what its relations link to as far as that may be read. */
export class RowReading {
  /** Titles as they are compared, by the linked rows: many cells may link to one. */
  readonly #titleKeys = new Map<Row, string>();

  constructor(
    readonly database: DatabaseBlock,
    readonly index: DatabaseIndex,
    readonly people: readonly Person[],
    /** Told of the memory that linked titles take. It can throw. */
    readonly hold: (bytes: number) => void,
  ) {}

  #related({ relationDatabaseId = "" }: Column): DatabaseBlock | undefined {
    return this.index.get(relationDatabaseId)?.block;
  }

  #links(column: Column, row: Row): { id: string; title: string }[] {
    const related = this.#related(column);
    if (!related) return [];
    return linkedRows(related, row.cells[column.id]).map((linked) => {
      const title = titleText(related, linked);
      this.hold(linkWeight + title.length);
      return { id: linked.id, title };
    });
  }

  #record(row: Row): ApiRow {
    const { id, createdAt, updatedAt, cells } = row;
    const stored = this.database.columns.filter(
      (column) => !isDerivedProperty(column) && cells[column.id] !== undefined,
    );
    const properties = Object.fromEntries(
      stored.map((column) => [
        column.name,
        column.type === "relation" ? this.#links(column, row) : cells[column.id],
      ]),
    );
    return { id, ...(createdAt && { createdAt }), ...(updatedAt && { updatedAt }), properties };
  }

  *records(rows: readonly Row[]): Generator<undefined, ApiRow[]> {
    const records: ApiRow[] = [];
    for (const row of rows) {
      records.push(this.#record(row));
      yield;
    }
    return records;
  }

  #titleKey(related: DatabaseBlock, linked: Row): string {
    const known = this.#titleKeys.get(linked) ?? nameKey(titleText(related, linked));
    this.#titleKeys.set(linked, known);
    return known;
  }

  /** What a cell can be called. */
  #keysOf(column: Column, row: Row): Set<string> {
    const cell = row.cells[column.id];
    const value = storedValue(column, row, this.people);
    const keys = new Set(
      idList(cell)
        .concat(Array.isArray(value) ? value.map(String) : String(cell))
        .map(nameKey),
    );
    const related = column.type === "relation" && this.#related(column);
    if (related) for (const linked of linkedRows(related, cell)) keys.add(this.#titleKey(related, linked));
    return keys;
  }

  /**
   * Tries all that is wanted of one property. Rows are compared as people read them: names of people, titles of linked
   * rows, and no matter which capitals.
   */
  #test(column: Column, wishes: readonly unknown[]): (row: Row) => boolean {
    const wanted = wishes.map((wish) => ({
      wish,
      isBlank: wish === null || wish === "",
      names: (Array.isArray(wish) ? (looseList(wish) ?? []) : [String(wish)]).map(nameKey),
    }));
    return (row) => {
      const cell = row.cells[column.id];
      if (column.type === "checkbox")
        return wanted.every(({ wish }) => isTicked(cell) === (wish === true || wish === "true"));
      const isBlank =
        cell === undefined || cell === null || cell === "" || (Array.isArray(cell) && !cell.length);
      if (isBlank || wanted.some((one) => one.isBlank)) return isBlank && wanted.every((one) => one.isBlank);
      if (column.type === "number") return wanted.every(({ wish }) => Number(cell) === Number(wish));
      const keys = this.#keysOf(column, row);
      return wanted.every(({ names }) => names.every((name) => keys.has(name)));
    };
  }

  #sortValue(column: Column, row: Row): FormulaValue {
    const related = column.type === "relation" && this.#related(column);
    if (!related) return column.type === "relation" ? null : storedValue(column, row, this.people);
    let text = "";
    for (const linked of linkedRows(related, row.cells[column.id])) {
      if (text.length >= sortedLetters) break;
      text += `${text && ", "}${titleText(related, linked).slice(0, sortedLetters)}`;
    }
    return text;
  }

  *#sort(
    rows: readonly Row[],
    { property, direction }: NonNullable<RowWish["sort"]>[number],
  ): Generator<undefined, Row[]> {
    const keyOf = sortKeyMaker(property);
    const filled: { row: Row; key: SortKey }[] = [];
    const blank: Row[] = [];
    for (const row of rows) {
      const value = this.#sortValue(property, row);
      if (isBlankValue(value) || Number.isNaN(value)) blank.push(row);
      else filled.push({ row, key: keyOf(value) });
      yield;
    }
    const sign = direction === "desc" ? -1 : 1;
    const sorted = yield* sortInSteps(filled, (a, b) => sign * compareKeys(a.key, b.key));
    return [...sorted.map(({ row }) => row), ...blank];
  }

  /** The rows that meet all filters, in order. Each property is read once for each row. */
  *find({ filter = [], sort = [] }: RowWish): Generator<undefined, Row[]> {
    const wishes = new Map<Column, unknown[]>();
    for (const { property, equals } of filter)
      wishes.set(property, [...(wishes.get(property) ?? []), equals]);
    const tests = [...wishes].map(([column, wanted]) => this.#test(column, wanted));
    let found: Row[] = [];
    for (const row of this.database.rows) {
      if (tests.every((holds) => holds(row))) found.push(row);
      yield;
    }
    // Rows that compare equal keep their order: the first rule is applied last. A property named again decides nothing.
    const rules = new Map<Column, (typeof sort)[number]>();
    for (const rule of sort) if (!rules.has(rule.property)) rules.set(rule.property, rule);
    for (const rule of [...rules.values()].reverse()) found = yield* this.#sort(found, rule);
    return found;
  }
}
