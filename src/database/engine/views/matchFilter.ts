import { parseDateText } from "../../../formula/dates/parseDateText.ts";
import { type FormulaValue, isDate, isList } from "../../../formula/formulaValue.ts";
import { valueToText } from "../../../formula/values/valueToText.ts";
import type { FilterRule } from "../../../model/records.ts";
import { isBlankValue } from "../cells/isBlankValue.ts";

/** Whether two moments lie on one day of the local calendar. */
export function isSameDay(first: Date, second: Date): boolean {
  return (
    first.getDate() === second.getDate() &&
    first.getMonth() === second.getMonth() &&
    first.getFullYear() === second.getFullYear()
  );
}

type Test<Value> = (value: Value) => boolean;

/** Tests that look at the cell alone. */
const cellTests = new Map<string, Test<FormulaValue>>([
  ["is_empty", isBlankValue],
  ["is_not_empty", (value) => !isBlankValue(value)],
  ["checked", (value) => value === true],
  ["unchecked", (value) => value !== true],
]);

const dateTests = new Map<string, (value: Date, wanted: Date) => boolean>([
  ["before", (value, wanted) => value < wanted && !isSameDay(value, wanted)],
  ["after", (value, wanted) => value > wanted && !isSameDay(value, wanted)],
  ["is", isSameDay],
  ["is_not", (value, wanted) => !isSameDay(value, wanted)],
]);

const numberTests = new Map<string, (value: number, wanted: number) => boolean>([
  ["is", (value, wanted) => value === wanted],
  ["is_not", (value, wanted) => value !== wanted],
  ["gt", (value, wanted) => value > wanted],
  ["lt", (value, wanted) => value < wanted],
  ["gte", (value, wanted) => value >= wanted],
  ["lte", (value, wanted) => value <= wanted],
]);

const textTests = new Map<string, (texts: readonly string[], wanted: string) => boolean>([
  ["contains", (texts, wanted) => texts.some((text) => text.includes(wanted))],
  ["not_contains", (texts, wanted) => !texts.some((text) => text.includes(wanted))],
  ["is", (texts, wanted) => texts.includes(wanted)],
  ["is_not", (texts, wanted) => !texts.includes(wanted)],
]);

const onlyForDates = ["before", "after"];
const onlyForNumbers = ["gt", "lt", "gte", "lte"];

/** The test of a rule, with everything in it read that is the same for all rows. */
export function filterTest({ operator, value }: Pick<FilterRule, "operator" | "value">): Test<FormulaValue> {
  const ofCell = cellTests.get(operator);
  if (ofCell) return ofCell;
  const text = value.trim();
  // An unfinished rule filters nothing.
  if (text === "") return () => true;

  const wantedDate = parseDateText(value);
  const wantedNumber = Number(text);
  const wantedText = text.toLowerCase();
  const ofDates = dateTests.get(operator);
  const ofNumbers = numberTests.get(operator);
  const ofTexts = textTests.get(operator);

  return (cell) => {
    const isBlank = isBlankValue(cell);
    if (isDate(cell) || (onlyForDates.includes(operator) && !isBlank)) {
      if (!wantedDate || !isDate(cell)) return false;
      if (ofDates) return ofDates(cell, wantedDate);
    }
    if (typeof cell === "number" || onlyForNumbers.includes(operator)) {
      if (isBlank || Number.isNaN(wantedNumber)) return operator === "is_not";
      if (ofNumbers) return ofNumbers(Number(cell), wantedNumber);
    }
    if (!ofTexts) return true;
    const texts = isList(cell) ? cell.map(valueToText) : [valueToText(cell)];
    return ofTexts(
      texts.map((one) => one.toLowerCase()),
      wantedText,
    );
  };
}

/** Whether a computed value passes a rule. */
export function matchFilter(rule: Pick<FilterRule, "operator" | "value">, value: FormulaValue): boolean {
  return filterTest(rule)(value);
}
