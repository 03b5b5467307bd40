/*
 * Names the calculations, decides which of them the footer of a property offers, and writes out
 * their results. The offers are cut from the list for rollups, so labels and order are the same in
 * both. The stored choice is checked against these offers, and the result comes in ready made,
 * since nothing is calculated here. Each `fn` has to be a key that `aggregateValues` knows, or its
 * result is null.
 */
import type { FormulaValue } from "../../../formula/formulaValue.ts";
import { cellFormOf } from "../../../model/kinds/propertyKinds.ts";
import type { Column } from "../../../model/records.ts";
import { formatColumnNumber } from "../cells/numberFormat.ts";
import { valueLabel } from "../cells/valueLabel.ts";

/** What a rollup can make of the values of the related rows. */
export const rollupFunctions = [
  { fn: "show_original", label: "Show original" },
  { fn: "show_unique", label: "Show unique values" },
  { fn: "count", label: "Count all" },
  { fn: "count_values", label: "Count values" },
  { fn: "count_unique", label: "Count unique values" },
  { fn: "count_empty", label: "Count empty" },
  { fn: "count_not_empty", label: "Count not empty" },
  { fn: "percent_empty", label: "Percent empty" },
  { fn: "percent_not_empty", label: "Percent not empty" },
  { fn: "sum", label: "Sum" },
  { fn: "average", label: "Average" },
  { fn: "median", label: "Median" },
  { fn: "min", label: "Min" },
  { fn: "max", label: "Max" },
  { fn: "range", label: "Range" },
  { fn: "checked", label: "Checked" },
  { fn: "percent_checked", label: "Percent checked" },
  { fn: "earliest_date", label: "Earliest date" },
  { fn: "latest_date", label: "Latest date" },
  { fn: "date_range", label: "Date range" },
] as const;

export interface CalculationOption {
  kind: string;
  label: string;
}

const none: CalculationOption = { kind: "none", label: "None" };
/**
 * Takes a stretch of the rollup functions with both ends included: "sum" to "range" gives six.
 * Moving or inserting an entry in that list therefore changes the footer's menus too. Both names
 * must be in it, as `indexOf` gives -1 for others and the slice would go astray.
 */
const entries = (from: string, to: string): CalculationOption[] => {
  // Widened to `string`, because `indexOf` on the literal types of `as const` would not accept any
  // string.
  const names = rollupFunctions.map(({ fn }) => fn as string);
  return rollupFunctions
    .slice(names.indexOf(from), names.indexOf(to) + 1)
    .map(({ fn, label }) => ({ kind: fn, label }));
};
const ofAllTypes = [none, ...entries("count", "percent_not_empty")];
const ofNumbers = [...ofAllTypes, ...entries("sum", "range")];
/**
 * "unchecked" is no rollup function, so it is written out here, between stretches of a single
 * entry.
 */
const ofCheckboxes = [
  none,
  ...entries("count", "count"),
  ...entries("checked", "checked"),
  { kind: "unchecked", label: "Unchecked" },
  ...entries("percent_checked", "percent_checked"),
];

/** What the footer can calculate; `numeric` tells whether the first value shown is a number. */
export function calculationOptions({ type }: Column, numeric: boolean): readonly CalculationOption[] {
  const form = cellFormOf(type);
  if (form === "checkbox") return ofCheckboxes;
  // Ids are always offered the sums, but formulas and rollups only while their values are numbers.
  // For other types `numeric` makes no difference.
  const isNumber = form === "number" || type === "id";
  return isNumber || (numeric && (type === "formula" || type === "rollup")) ? ofNumbers : ofAllTypes;
}

/** What the footer shows: a calculation that the values no longer allow waits until they do again. */
export function shownCalculation(column: Column, numeric: boolean): string {
  // Only the answer changes, not the column: a stored "sum" reads as "none" on a text property and
  // is back once numbers are.
  const { calculation = none.kind } = column;
  return calculationOptions(column, numeric).some(({ kind }) => kind === calculation)
    ? calculation
    : none.kind;
}

/**
 * A percentage shares its word with the matching count, as the sign after the result tells them
 * apart. Kinds that are not listed get an empty label.
 */
const shortLabels = new Map([
  ["count", "Count"],
  ["count_values", "Values"],
  ["count_unique", "Unique"],
  ["count_empty", "Empty"],
  ["count_not_empty", "Not empty"],
  ["percent_empty", "Empty"],
  ["percent_not_empty", "Not empty"],
  ["sum", "Sum"],
  ["average", "Average"],
  ["median", "Median"],
  ["min", "Min"],
  ["max", "Max"],
  ["range", "Range"],
  ["checked", "Checked"],
  ["unchecked", "Unchecked"],
  ["percent_checked", "Checked"],
]);

/** What stands before the result in the footer. */
export const calculationLabel = (kind: string): string => shortLabels.get(kind) ?? "";

export function calculationText(kind: string, result: FormulaValue): string {
  return kind.startsWith("percent") ? `${valueLabel(result)}%` : valueLabel(result);
}

/**
 * These results are in the unit of the values themselves. A count is not: three prices are 3, not
 * $3.00.
 */
const formattedCalculations = ["sum", "average", "median", "min", "max", "range"];

/** The result as the footer shows it: amounts in the number format of their property. */
export function footerText(property: Column, kind: string, result: FormulaValue): string {
  // Formulas and ids are offered sums as well, but their results are written plainly. So is a
  // null, which is no number.
  const isFormatted = cellFormOf(property.type) === "number" || property.type === "rollup";
  return isFormatted && typeof result === "number" && formattedCalculations.includes(kind)
    ? formatColumnNumber(result, property.number)
    : calculationText(kind, result);
}
