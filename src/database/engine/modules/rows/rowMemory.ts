import type { Column, Row } from "../../../../model/records.ts";

interface KnownValues {
  /** What the values depend on besides their rows. */
  state: string;
  rows: readonly Row[];
  values: readonly unknown[];
}

export type IsSame<Value> = (before: Value, now: Value) => boolean;

/**
 * What a tile read from the rows of its database last time. An edit leaves all rows but one the same objects, so
 * that only that one is read again, and nothing is worked out when what it gives is the same.
 */
export class RowMemory {
  readonly #lists = new Map<string, KnownValues>();
  #last: { inputs: readonly unknown[]; result: unknown } | undefined;

  constructor(readonly state: string) {}

  /** A value for each row: the same list as before while all of them are the same. */
  read<Value>(
    name: string,
    state: string,
    rows: readonly Row[],
    read: (row: Row) => Value,
    isSame: IsSame<Value>,
  ): readonly Value[] {
    const known = this.#lists.get(name);
    const values =
      known?.state === state
        ? readChanged({ rows: known.rows, values: known.values as readonly Value[] }, rows, read, isSame)
        : rows.map(read);
    this.#lists.set(name, { state, rows, values });
    return values;
  }

  /** The last result, as long as it was worked out from the very same things. */
  once<Result>(inputs: readonly unknown[], work: () => Result): Result {
    const last = this.#last;
    if (
      last?.inputs.length === inputs.length &&
      inputs.every((input, index) => input === last.inputs[index])
    ) {
      return last.result as Result;
    }
    const result = work();
    this.#last = { inputs, result };
    return result;
  }
}

function readChanged<Value>(
  before: { rows: readonly Row[]; values: readonly Value[] },
  rows: readonly Row[],
  read: (row: Row) => Value,
  isSame: IsSame<Value>,
): readonly Value[] {
  if (before.rows === rows) return before.values;
  let hasChanged = before.rows.length !== rows.length;
  let place = 0;
  const values = rows.map((row) => {
    if (before.rows[place] !== row && before.rows[place + 1] === row && before.rows[place]?.id !== row.id) {
      // The row that stood here is gone.
      place++;
      hasChanged = true;
    }
    if (before.rows[place] === row) return before.values[place++] as Value;
    const value = read(row);
    if (before.rows[place]?.id === row.id) {
      const old = before.values[place++] as Value;
      if (isSame(old, value)) return old;
    }
    hasChanged = true;
    return value;
  });
  return hasChanged ? values : before.values;
}

/** More tiles than this over one database begin anew each time. */
const mostMemories = 100;

/** By the properties of a database, which stay the same when its rows are edited. */
const memories = new WeakMap<readonly Column[], Map<string, RowMemory>>();

/** The memory of a tile over a database, empty when the state is another than last time. */
export function rowMemory(columns: readonly Column[], tile: string, state: string): RowMemory {
  const known = memories.get(columns) ?? new Map<string, RowMemory>();
  memories.set(columns, known);
  const last = known.get(tile);
  if (last?.state === state) return last;
  if (known.size >= mostMemories) known.clear();
  const memory = new RowMemory(state);
  known.set(tile, memory);
  return memory;
}
