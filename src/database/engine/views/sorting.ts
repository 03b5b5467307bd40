import { type FormulaValue, isDate, isList } from "../../../formula/formulaValue.ts";
import { valueToText } from "../../../formula/values/valueToText.ts";
import type { Column, Row, SortRule } from "../../../model/records.ts";
import { isBlankValue } from "../cells/isBlankValue.ts";
import { isTagType } from "../properties/propertyTypes.ts";

/** Texts as people order them: "item 2" before "item 10", whatever the capitals and accents. */
const collator = new Intl.Collator(undefined, { numeric: true, sensitivity: "base" });
/** By so many letters texts are ordered: for some signs, twice the length takes four times as long to compare. */
export const sortedLetters = 200;

/** What the rows are compared by, worked out once for each. */
export interface SortKey {
  value: FormulaValue;
  /** The place of a tag among its options; behind them for a value that is none. */
  rank: number;
  /** Made when it is first compared: numbers and dates need none. */
  text: string | null;
}

const textOf = (key: SortKey): string => {
  key.text ??= valueToText(key.value).slice(0, sortedLetters);
  return key.text;
};

export function sortKeyMaker(property: Column): (value: FormulaValue) => SortKey {
  const options = isTagType(property.type) ? (property.options ?? []) : [];
  if (options.length === 0) return (value) => ({ value, rank: 0, text: null });
  const ranks = new Map(options.map((option, index) => [option, index]));
  return (value) => {
    const tag = valueToText(isList(value) ? (value[0] ?? null) : value);
    return { value, rank: ranks.get(tag) ?? options.length, text: null };
  };
}

/** What is no number comes last: compared with it, nothing would have an order. */
function compareNumbers(a: number, b: number): number {
  const difference = a - b;
  return Number.isNaN(difference) ? Number(Number.isNaN(a)) - Number(Number.isNaN(b)) : difference;
}

/** Negative when the left value comes first in ascending order, 0 when neither does. */
export function compareKeys(left: SortKey, right: SortKey): number {
  if (left.rank !== right.rank) return left.rank - right.rank;
  const [a, b] = [left.value, right.value];
  if (typeof a === "number" && typeof b === "number") return compareNumbers(a, b);
  if (isDate(a) && isDate(b)) return a.getTime() - b.getTime();
  if (typeof a === "boolean" || typeof b === "boolean") return Number(b === true) - Number(a === true);
  const [leftText, rightText] = [textOf(left), textOf(right)];
  return leftText === rightText ? 0 : collator.compare(leftText, rightText);
}

/** Negative when the left value comes first in ascending order, 0 when neither does. */
export function compareCellValues(property: Column, left: FormulaValue, right: FormulaValue): number {
  const keyOf = sortKeyMaker(property);
  return compareKeys(keyOf(left), keyOf(right));
}

/** The rows that hold one value, by their places. */
interface Bunch {
  key: SortKey;
  places: number[];
}

/** Puts rows with the same value together: only the values need to be compared, and most repeat. */
class Bunches {
  /** Dates are told apart by their time. */
  readonly #dates = new Map<number, Bunch>();
  readonly #others = new Map<FormulaValue, Bunch>();
  readonly #keyOf: (value: FormulaValue) => SortKey;

  constructor(property: Column) {
    this.#keyOf = sortKeyMaker(property);
  }

  find(value: FormulaValue): Bunch | undefined {
    if (isDate(value)) return this.#dates.get(value.getTime());
    return this.#others.get(isList(value) ? valueToText(value) : value);
  }

  add(value: FormulaValue, place: number): void {
    const found = this.find(value);
    if (found) {
      found.places.push(place);
      return;
    }
    const bunch = { key: this.#keyOf(value), places: [place] };
    if (isDate(value)) this.#dates.set(value.getTime(), bunch);
    else this.#others.set(isList(value) ? valueToText(value) : value, bunch);
  }

  all(): Bunch[] {
    return [...this.#dates.values(), ...this.#others.values()];
  }
}

/**
 * The rows in the order of one property; those that compare equal keep the order they have. `before` may be
 * an earlier answer: most values are still in its order, and sorting them again takes a fifth of the time.
 */
export function sortRows(
  rows: readonly Row[],
  property: Column,
  direction: SortRule["direction"],
  read: (row: Row) => FormulaValue,
  before: readonly Row[] = [],
): Row[] {
  const bunches = new Bunches(property);
  const blank: number[] = [];
  for (let place = 0; place < rows.length; place++) {
    const value = read(rows[place] as Row);
    if (isBlankValue(value) || Number.isNaN(value)) blank.push(place);
    else bunches.add(value, place);
  }
  const known = before.map((row) => bunches.find(read(row))).filter((bunch) => bunch !== undefined);
  const ordered = [...new Set([...known, ...bunches.all()])];
  const sign = direction === "desc" ? -1 : 1;
  let hasEqual = false;
  ordered.sort((a, b) => {
    const order = compareKeys(a.key, b.key);
    hasEqual ||= order === 0;
    return sign * order;
  });
  // Blank values, and texts among numbers, come last in both directions.
  const places = [...(hasEqual ? joinEqual(ordered) : ordered).map((bunch) => bunch.places), blank];
  return places.flat().map((place) => rows[place] as Row);
}

/** Different values can compare equal, as texts do that differ in their capitals: their rows keep their order. */
function joinEqual(ordered: readonly Bunch[]): Bunch[] {
  const joined: Bunch[] = [];
  for (const { key, places } of ordered) {
    const last = joined.at(-1);
    if (last && compareKeys(last.key, key) === 0) for (const place of places) last.places.push(place);
    else joined.push({ key, places });
  }
  for (const { places } of joined) places.sort((a, b) => a - b);
  return joined;
}
