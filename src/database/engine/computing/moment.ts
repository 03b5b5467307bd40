import type { DatabaseIndex } from "../../../model/databaseIndex.ts";
import { localZone } from "../../../model/dateValues.ts";
import type { Person } from "../../../model/people.ts";
import type { Column, DatabaseBlock } from "../../../model/records.ts";
import { ComputingLimits } from "./computingLimits.ts";
import { formulaPlan } from "./formulaPlan.ts";
import { type Schema, schemaOf } from "./schema.ts";

/** Everything that cells are computed from, at one moment: they may read those of other databases. */
export class Moment {
  readonly limits = new ComputingLimits();
  readonly #sources = new WeakMap<DatabaseBlock, CellSource>();

  constructor(
    readonly databases: DatabaseIndex,
    readonly people: readonly Person[],
    /** Formulas may read the clock: what they gave holds for a minute. */
    readonly minute: number,
    readonly zone = localZone(),
  ) {}

  sourceOf(database: DatabaseBlock): CellSource {
    const source = this.#sources.get(database) ?? new CellSource(this, database);
    this.#sources.set(database, source);
    return source;
  }

  related(databaseId: string | undefined): CellSource | undefined {
    const entry = this.databases.get(databaseId ?? "");
    return entry && this.sourceOf(entry.block);
  }
}

/** A number for each state of something that becomes a new object when it changes. */
const stateNumbers = new WeakMap<object, number>();
let lastNumber = 0;
function stateOf(thing: object): number {
  const number = stateNumbers.get(thing) ?? ++lastNumber;
  stateNumbers.set(thing, number);
  return number;
}

/** One database at a moment, and what its properties depend on. These go by their places. */
export class CellSource {
  readonly schema: Schema;
  readonly #circular: boolean[] = [];
  readonly #states: ReadonlySet<number>[] = [];
  readonly #surroundings: string[] = [];
  #allSurroundings: string | undefined;

  constructor(
    readonly moment: Moment,
    readonly block: DatabaseBlock,
  ) {
    this.schema = schemaOf(block.columns, moment.zone);
  }

  columnAt(place: number): Column {
    return this.schema.columns[place] as Column;
  }

  /** The property whose values a rollup folds into one, and the relation to its rows; null while unset. */
  rollupTarget(place: number): { relation: Column; source: CellSource; place: number } | null {
    const { rollup } = this.columnAt(place);
    const relation = this.schema.columns[this.schema.placeOfId(rollup?.relationColumnId)];
    if (relation?.type !== "relation") return null;
    const source = this.moment.related(relation.relationDatabaseId);
    const target = source?.schema.placeOfId(rollup?.targetColumnId) ?? -1;
    return source && target !== -1 ? { relation, source, place: target } : null;
  }

  /** Whether computing a property can lead back to one that is being computed. */
  isCircular(place: number): boolean {
    const known = this.#circular[place];
    if (known !== undefined) return known;
    // Whoever comes back here before the answer stands has gone round a circle.
    this.#circular[place] = true;
    const target = this.columnAt(place).type === "rollup" ? this.rollupTarget(place) : null;
    const isCircular = target
      ? target.source.isCircular(target.place)
      : this.schema.readsOf(place).some((read) => this.isCircular(read));
    this.#circular[place] = isCircular;
    return isCircular;
  }

  /**
   * The state of everything outside its row that a cell of the property depends on: at another moment with
   * the same surroundings its value is the same.
   */
  surroundingsOf(place: number): string {
    const known = this.#surroundings[place] ?? [...this.#statesAround(place)].join(" ");
    this.#surroundings[place] = known;
    return known;
  }

  /** The state of everything outside a row that any of its cells depends on. */
  get allSurroundings(): string {
    this.#allSurroundings ??= this.schema.columns
      .map((_, place) => (this.schema.varies(place) ? this.surroundingsOf(place) : ""))
      .join();
    return this.#allSurroundings;
  }

  #statesAround(place: number): ReadonlySet<number> {
    const states = this.#states[place] ?? new Set(this.#findStates(place));
    this.#states[place] = states;
    return states;
  }

  #findStates(place: number): Iterable<number> {
    const { databases, people, minute } = this.moment;
    if (this.isCircular(place)) return [databases, this.block, people].map(stateOf).concat(-minute);
    const column = this.columnAt(place);
    const rowsOf = ({ rows, columns }: DatabaseBlock) => [stateOf(rows), stateOf(columns)];
    switch (column.type) {
      case "id":
        return [stateOf(this.block.rows)];
      case "person":
      case "created_by":
      case "last_edited_by":
        return [stateOf(people)];
      case "relation": {
        const related = this.moment.related(column.relationDatabaseId);
        return related ? rowsOf(related.block) : [];
      }
      case "rollup": {
        const target = this.rollupTarget(place);
        return target ? [...rowsOf(target.source.block), ...target.source.#statesAround(target.place)] : [];
      }
      case "formula": {
        const read = this.schema.readsOf(place).flatMap((other) => [...this.#statesAround(other)]);
        return formulaPlan(column).readsClock ? [...read, -minute] : read;
      }
      default:
        return [];
    }
  }
}
