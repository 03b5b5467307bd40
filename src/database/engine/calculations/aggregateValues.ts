/*
 * Folds a list of cell values into one result, chosen by the name of a function. The name is
 * looked up in a table of small functions, many of them built by helpers that first pick the
 * numbers or dates, or count what passes a test. Calculations over numbers, dates and single items
 * open lists and leave out blanks, whereas the counts of empty, filled and checked take each value
 * as a whole.
 */
import { type FormulaValue, isDate, isList } from "../../../formula/formulaValue.ts";
import { valueToText } from "../../../formula/values/valueToText.ts";
import { isBlankValue } from "../cells/isBlankValue.ts";

type Values = readonly FormulaValue[];

/**
 * Opens lists by one level and keeps the blank items in them, unlike `itemsOf`: [["a", ""], "b"]
 * gives "a", "" and "b".
 */
const openLists = (values: Values): Values => values.flatMap((value) => (isList(value) ? value : [value]));

/** The values with lists opened and blank ones left out. Rollups ask for thousands of short ones. */
function itemsOf(values: Values): Values {
  const items: FormulaValue[] = [];
  for (const value of values) {
    if (isBlankValue(value)) continue;
    if (!isList(value)) items.push(value);
    else for (const item of value) if (!isBlankValue(item)) items.push(item);
  }
  return items;
}

/** A fraction in 12 digits, so that 0.1 + 0.2 is 0.3; whole numbers stay as they are. */
export function roundSignificant(number: number): number {
  // `toPrecision` gives a text, which `Number` turns back: 5 / 3 becomes 1.66666666667. Safe
  // integers skip this, as 12 digits would make 1234567890120 of 1234567890123.
  return Number.isSafeInteger(number) ? number : Number(number.toPrecision(12));
}

function toNumber(value: FormulaValue): number {
  if (isDate(value)) return value.getTime();
  // `Number` would make 0 of a blank text and 5 of the list [5], so both are ruled out first. A
  // text such as "1,000" gives NaN by itself, and `numericValues` drops it.
  if (isList(value) || (typeof value === "string" && value.trim() === "")) return Number.NaN;
  return Number(value);
}

/** The numbers among some values; dates count in milliseconds and ticks as 1. */
export function numericValues(values: Values): number[] {
  return itemsOf(values)
    .map(toNumber)
    .filter((number) => !Number.isNaN(number));
}

/**
 * Starts from 0, so "sum" gives 0 without any numbers, where the calculations made by `ofNumbers`
 * give null.
 */
const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + number, 0);
/**
 * Without a start value `reduce` throws for an empty list, so these two rely on `ofNumbers` and
 * `ofTimes` to answer null before. Folding pair by pair also avoids passing thousands of arguments
 * to `Math.min` at once.
 */
const smallest = (numbers: readonly number[]) => numbers.reduce((a, b) => Math.min(a, b));
const largest = (numbers: readonly number[]) => numbers.reduce((a, b) => Math.max(a, b));

function median(numbers: readonly number[]): number {
  // Sorts a copy, and by size: without the comparison 10 would come before 2. For 1, 2, 3, 10 the
  // middle is index 2, so the result is (2 + 3) / 2 = 2.5.
  const sorted = numbers.toSorted((a, b) => a - b);
  const middle = sorted.length >> 1;
  const upper = sorted[middle] ?? 0;
  return sorted.length % 2 === 1 ? upper : roundSignificant(((sorted[middle - 1] ?? 0) + upper) / 2);
}

type Aggregate = (values: Values, count: number) => FormulaValue;

/** A calculation over numbers; without any there is no result. */
const ofNumbers =
  (calculate: (numbers: readonly number[]) => number): Aggregate =>
  (values) => {
    const numbers = numericValues(values);
    return numbers.length === 0 ? null : calculate(numbers);
  };

const ofTimes =
  (calculate: (times: readonly number[]) => FormulaValue): Aggregate =>
  (values) => {
    // Only real dates are taken; numbers and texts are passed over, not read as times.
    const times = itemsOf(values)
      .filter(isDate)
      .map((date) => date.getTime());
    return times.length === 0 ? null : calculate(times);
  };

const counting =
  (isCounted: (value: FormulaValue) => boolean): ((values: Values) => number) =>
  (values) =>
    values.reduce<number>((total, value) => total + (isCounted(value) ? 1 : 0), 0);

/**
 * Without rows the answer is 0, as 0 / 0 would be NaN. One empty value among 4 rows gives 25.
 */
const percentOf =
  (counter: (values: Values) => number): Aggregate =>
  (values, count) =>
    count === 0 ? 0 : roundSignificant((counter(values) / count) * 100);

function uniqueValues(values: Values): Values {
  const byText = new Map<string, FormulaValue>();
  for (const item of itemsOf(values)) {
    // Values are the same when their texts are: 5 and "5" count once. The first one met is kept,
    // with its type and its place in the order.
    const text = valueToText(item);
    if (!byText.has(text)) byText.set(text, item);
  }
  return [...byText.values()];
}

const countEmpty = counting(isBlankValue);
const countFilled = counting((value) => !isBlankValue(value));
const countChecked = counting((value) => value === true);

function daysBetween(times: readonly number[]): string {
  // The divisor is a day in milliseconds. Rounding makes up for a change of the clocks, when two
  // midnights lie 23 or 25 hours apart.
  const days = Math.round((largest(times) - smallest(times)) / 86_400_000);
  return days === 1 ? "1 day" : `${days} days`;
}

/**
 * A map finds only its own entries, so a name such as "constructor" gives nothing, where a plain
 * object would answer with an inherited function.
 */
const aggregates = new Map<string, Aggregate>([
  ["show_original", (values) => openLists(values.filter((value) => !isBlankValue(value)))],
  ["show_unique", uniqueValues],
  ["count", (_values, count) => count],
  ["count_values", (values) => itemsOf(values).length],
  ["count_unique", (values) => uniqueValues(values).length],
  ["count_empty", countEmpty],
  ["count_not_empty", countFilled],
  ["percent_empty", percentOf(countEmpty)],
  ["percent_not_empty", percentOf(countFilled)],
  ["sum", (values) => roundSignificant(sum(numericValues(values)))],
  ["average", ofNumbers((numbers) => roundSignificant(sum(numbers) / numbers.length))],
  ["median", ofNumbers(median)],
  ["min", ofNumbers(smallest)],
  ["max", ofNumbers(largest)],
  ["range", ofNumbers((numbers) => roundSignificant(largest(numbers) - smallest(numbers)))],
  ["checked", countChecked],
  ["unchecked", counting((value) => value !== true)],
  ["percent_checked", percentOf(countChecked)],
  ["earliest_date", ofTimes((times) => new Date(smallest(times)))],
  ["latest_date", ofTimes((times) => new Date(largest(times)))],
  ["date_range", ofTimes(daysBetween)],
]);

/**
 * Folds the values of some rows into one, for rollups, footers and charts. `count` is the number of rows
 * that "count" and percentages refer to. A function that is not known gives null.
 */
export function aggregateValues(fn: string, values: Values, count = values.length): FormulaValue {
  return aggregates.get(fn)?.(values, count) ?? null;
}
