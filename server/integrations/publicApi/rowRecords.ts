import { looseList } from "../../../src/ai/tools/looseCells.ts";
import { isTicked } from "../../../src/database/engine/cells/cellValues.ts";
import { storedValue } from "../../../src/database/engine/computing/storedValue.ts";
import { isDerivedProperty } from "../../../src/database/engine/properties/propertyTypes.ts";
import { findRow } from "../../../src/database/engine/rows/findRow.ts";
import { sortRows } from "../../../src/database/engine/views/sorting.ts";
import { type DatabaseIndex, idList, titleText } from "../../../src/model/databaseIndex.ts";
import type { Person } from "../../../src/model/people.ts";
import type { Column, DatabaseBlock, Row } from "../../../src/model/records.ts";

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

/** The rows of one database, with what its relations link to as far as that may be read. */
export class RowReading {
  constructor(
    readonly database: DatabaseBlock,
    readonly index: DatabaseIndex,
    readonly people: readonly Person[],
  ) {}

  #links(column: Column, row: Row): { id: string; title: string }[] {
    const related = this.index.get(column.relationDatabaseId ?? "")?.block;
    return idList(row.cells[column.id]).flatMap((id) => {
      const linked = related && findRow(related, id);
      return linked ? [{ id, title: titleText(related, linked) }] : [];
    });
  }

  record(row: Row): ApiRow {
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

  /** Rows are compared as people read them: names of people, titles of linked rows, and no matter which capitals. */
  #test({ property: column, equals: wanted }: RowFilter): (row: Row) => boolean {
    const isBlankWanted = wanted === null || wanted === "";
    const names = Array.isArray(wanted) ? (looseList(wanted) ?? []) : [String(wanted)];
    const all = [...new Set(names.map(nameKey))];
    return (row) => {
      const cell = row.cells[column.id];
      if (column.type === "checkbox") return isTicked(cell) === (wanted === true || wanted === "true");
      const isBlank =
        cell === undefined || cell === null || cell === "" || (Array.isArray(cell) && !cell.length);
      if (isBlankWanted || isBlank) return isBlank && isBlankWanted;
      if (column.type === "number") return Number(cell) === Number(wanted);
      const items =
        column.type === "relation" ? this.#links(column, row).flatMap(({ id, title }) => [id, title]) : [];
      const value = storedValue(column, row, this.people);
      const texts = items.concat(idList(cell), Array.isArray(value) ? value.map(String) : String(cell));
      const keys = new Set(texts.map(nameKey));
      return all.every((name) => keys.has(name));
    };
  }

  find({ filter = [], sort = [] }: RowWish): Row[] {
    const tests = filter.map((rule) => this.#test(rule));
    const found = this.database.rows.filter((row) => tests.every((holds) => holds(row)));
    // Rows that compare equal keep their order: the first rule is applied last.
    return sort.reduceRight(
      (rows, { property, direction }) =>
        sortRows(rows, property, direction, (row) =>
          property.type === "relation"
            ? this.#links(property, row).map(({ title }) => title)
            : storedValue(property, row, this.people),
        ),
      found,
    );
  }
}
