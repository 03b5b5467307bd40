import { type FormulaValue, isDate, isList } from "../../../formula/formulaValue.ts";
import { valueToText } from "../../../formula/values/valueToText.ts";
import type { Column, Row, SortRule } from "../../../model/records.ts";
import { isBlankValue } from "../cells/isBlankValue.ts";
import { isTagType } from "../properties/propertyTypes.ts";

/** Texts as people order them: "item 2" before "item 10", whatever the capitals and accents. */
const collator = new Intl.Collator(undefined, { numeric: true, sensitivity: "base" });

/** What the rows are compared by, worked out once for each. */
interface SortKey {
  value: FormulaValue;
  /** The place of a tag among its options; behind them for a value that is none. */
  rank: number;
  /** Made when it is first compared: numbers and dates need none. */
  text: string | null;
}

const textOf = (key: SortKey): string => {
  key.text ??= valueToText(key.value);
  return key.text;
};

function sortKeyMaker(property: Column): (value: FormulaValue) => SortKey {
  const options = isTagType(property.type) ? (property.options ?? []) : [];
  if (options.length === 0) return (value) => ({ value, rank: 0, text: null });
  const ranks = new Map(options.map((option, index) => [option, index]));
  return (value) => {
    const tag = valueToText(isList(value) ? (value[0] ?? null) : value);
    return { value, rank: ranks.get(tag) ?? options.length, text: null };
  };
}

function compareKeys(left: SortKey, right: SortKey): number {
  if (left.rank !== right.rank) return left.rank - right.rank;
  const [a, b] = [left.value, right.value];
  if (typeof a === "number" && typeof b === "number") return a - b;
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

interface Entry {
  row: Row;
  place: number;
  /** Null for a blank value: those come last in both directions. */
  key: SortKey | null;
}

/**
 * The rows in the order of one property; those that compare equal keep the order they have. `before` may be
 * an earlier answer: most rows are still in its order, and sorting them again takes a fifth of the time.
 */
export function sortRows(
  rows: readonly Row[],
  property: Column,
  direction: SortRule["direction"],
  read: (row: Row) => FormulaValue,
  before: readonly Row[] = [],
): Row[] {
  const keyOf = sortKeyMaker(property);
  const sign = direction === "desc" ? -1 : 1;
  const entries = new Map<Row, Entry>();
  for (const [place, row] of rows.entries()) {
    const value = read(row);
    entries.set(row, { row, place, key: isBlankValue(value) ? null : keyOf(value) });
  }
  const ordered: Entry[] = [];
  for (const row of before) {
    const entry = entries.get(row);
    if (!entry) continue;
    ordered.push(entry);
    entries.delete(row);
  }
  ordered.push(...entries.values());
  ordered.sort((a, b) => {
    if (!a.key || !b.key) return Number(!a.key) - Number(!b.key) || a.place - b.place;
    return sign * compareKeys(a.key, b.key) || a.place - b.place;
  });
  return ordered.map(({ row }) => row);
}
