import { localZone } from "../../../model/dateValues.ts";
import type { Column, ColumnType } from "../../../model/records.ts";
import { formulaPlan } from "./formulaPlan.ts";

const itsCell = "cell";

/**
 * What the value of a property follows: its cell, so that reading it anew takes less than looking it up; its row; or
 * other rows, the people and the row's place as well. Formulas say themselves what they read.
 */
const sources: { readonly [Type in ColumnType]: typeof itsCell | "row" | "others" } = {
  text: itsCell,
  number: itsCell,
  select: itsCell,
  multiselect: itsCell,
  status: itsCell,
  date: "row",
  person: "others",
  files: "row",
  checkbox: itsCell,
  url: itsCell,
  phone: itsCell,
  email: itsCell,
  relation: "others",
  rollup: "others",
  formula: "row",
  button: itsCell,
  id: "others",
  place: itsCell,
  created_time: "row",
  last_edited_time: "row",
  created_by: "others",
  last_edited_by: "others",
};

/** Everything about a property that the values of cells depend on. */
const signatureOf = ({ id, name, type, formula, rollup, relationDatabaseId }: Column): string =>
  JSON.stringify([id, name, type, formula, rollup, relationDatabaseId]);

/** The properties of a database as computing looks at them: by their places in the list. */
export class Schema {
  /** Equal for two lists of properties that give the same values, which dates do in one time zone only. */
  readonly signature: string;
  readonly #signatures: readonly string[];
  readonly #places: ReadonlyMap<string, number>;
  readonly #names = new Map<string, number>();
  readonly #isDirect: readonly boolean[];
  readonly #varies: readonly boolean[];

  constructor(
    readonly columns: readonly Column[],
    readonly zone: string,
  ) {
    this.#signatures = columns.map(signatureOf);
    this.signature = [zone, ...this.#signatures].join("\n");
    this.#places = new Map(columns.map(({ id }, place) => [id, place]));
    // The first of a name wins, and the exact name over one in other letters.
    for (const nameOf of [exactName, looseName]) {
      columns.forEach((column, place) => {
        const name = nameOf(column.name);
        if (!this.#names.has(name)) this.#names.set(name, place);
      });
    }
    this.#isDirect = columns.map(({ type }) => sources[type] === itsCell);
    this.#varies = this.#findVarying();
  }

  /** The place of a property, or -1 when the database holds none that computes the same. */
  placeOf(column: Column): number {
    const place = this.#places.get(column.id) ?? -1;
    const known = this.columns[place];
    return known === column || (known && this.#signatures[place] === signatureOf(column)) ? place : -1;
  }

  placeOfId(id: string | undefined): number {
    return this.#places.get(id ?? "") ?? -1;
  }

  /** The place of the property that formulas mean by a name, or -1. */
  placeOfName(name: string): number {
    return this.#names.get(exactName(name)) ?? this.#names.get(looseName(name)) ?? -1;
  }

  /** The properties of the same row that a formula reads, or may read. */
  readsOf(place: number): readonly number[] {
    const column = this.columns[place];
    if (column?.type !== "formula") return [];
    const { names } = formulaPlan(column);
    if (!names) return [...this.columns.keys()];
    return [...names].map((name) => this.placeOfName(name)).filter((read) => read !== -1);
  }

  isDirect(place: number): boolean {
    return this.#isDirect[place] ?? false;
  }

  /** Whether the value can change while its row stays the same. */
  varies(place: number): boolean {
    return this.#varies[place] ?? false;
  }

  #findVarying(): readonly boolean[] {
    const varies = this.columns.map((column) =>
      column.type === "formula" ? formulaPlan(column).readsClock : sources[column.type] === "others",
    );
    const formulas = [...this.columns.keys()]
      .map((place) => ({ place, reads: this.readsOf(place) }))
      .filter(({ reads }) => reads.length > 0);
    for (let isDone = false; !isDone; ) {
      isDone = true;
      for (const { place, reads } of formulas) {
        if (varies[place] || !reads.some((read) => varies[read])) continue;
        varies[place] = true;
        isDone = false;
      }
    }
    return varies;
  }
}

const exactName = (name: string) => `=${name}`;
const looseName = (name: string) => `~${name.toLowerCase()}`;

const schemas = new WeakMap<readonly Column[], Schema>();

export function schemaOf(columns: readonly Column[], zone = localZone()): Schema {
  const known = schemas.get(columns);
  const schema = known?.zone === zone ? known : new Schema(columns, zone);
  schemas.set(columns, schema);
  return schema;
}
