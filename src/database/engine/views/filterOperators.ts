import { type FormulaValue, isDate } from "../../../formula/formulaValue.ts";
import { newId } from "../../../model/ids.ts";
import { cellFormOf } from "../../../model/kinds/propertyKinds.ts";
import type { Column, FilterRule } from "../../../model/records.ts";
import { readDate } from "../reading/readDate.ts";
import { readNumber } from "../reading/readNumber.ts";
import { programs } from "../reading/region.ts";

export type FilterValueKind = "text" | "number" | "checkbox" | "date";

export interface FilterOperator {
  op: string;
  label: string;
  needsValue: boolean;
}

const withValue = (op: string, label: string): FilterOperator => ({ op, label, needsValue: true });
const alone = (op: string, label: string): FilterOperator => ({ op, label, needsValue: false });
const emptiness = [alone("is_empty", "is empty"), alone("is_not_empty", "is not empty")];

export const filterOperators: Readonly<Record<FilterValueKind, readonly FilterOperator[]>> = {
  text: [
    withValue("contains", "contains"),
    withValue("not_contains", "does not contain"),
    withValue("is", "is"),
    withValue("is_not", "is not"),
    ...emptiness,
  ],
  number: [
    withValue("is", "="),
    withValue("is_not", "≠"),
    withValue("gt", ">"),
    withValue("lt", "<"),
    withValue("gte", "≥"),
    withValue("lte", "≤"),
    ...emptiness,
  ],
  checkbox: [alone("checked", "is checked"), alone("unchecked", "is not checked")],
  date: [
    withValue("is", "is"),
    withValue("before", "is before"),
    withValue("after", "is after"),
    ...emptiness,
  ],
};

/** What the values of a property are compared as. For what is computed a sample value tells. */
export function filterValueKind(
  { type }: Pick<Column, "type">,
  sample: FormulaValue = null,
): FilterValueKind {
  const form = cellFormOf(type);
  if (form === "checkbox" || form === "number" || form === "date") return form;
  switch (type) {
    case "id":
      return "number";
    case "created_time":
    case "last_edited_time":
      return "date";
    case "formula":
    case "rollup":
      if (typeof sample === "number") return "number";
      if (typeof sample === "boolean") return "checkbox";
      return isDate(sample) ? "date" : "text";
    default:
      return "text";
  }
}

const operatorsFor = (property: Column, sample?: FormulaValue) =>
  filterOperators[filterValueKind(property, sample)];

/**
 * What a rule offers to choose from. A rule that hides every row also hides what its formula gives: until that
 * shows again its own operator is offered, too, so that the next edit of its value does not replace it.
 */
export function offeredOperators(
  rule: FilterRule,
  property: Column,
  sample: FormulaValue = null,
): readonly FilterOperator[] {
  const operators = operatorsFor(property, sample);
  const isOpen = sample === null && (property.type === "formula" || property.type === "rollup");
  if (!isOpen || operators.some(({ op }) => op === rule.operator)) return operators;
  const all = Object.values(filterOperators).flat();
  return [...all.filter(({ op }) => op === rule.operator).slice(0, 1), ...operators];
}

/** The operator that a rule shows as chosen: its own, or the first one where its own does not fit. */
export function shownOperator(rule: FilterRule, property: Column, sample?: FormulaValue): FilterOperator {
  const operators = offeredOperators(rule, property, sample);
  return operators.find(({ op }) => op === rule.operator) ?? (operators[0] as FilterOperator);
}

export function newFilterRule(property: Column, sample?: FormulaValue): FilterRule {
  const operator = operatorsFor(property, sample)[0]?.op ?? "";
  return { id: newId("filter"), columnId: property.id, operator, value: "" };
}

/** The rule for another property, from its beginning. */
export function withProperty(rule: FilterRule, property: Column, sample?: FormulaValue): FilterRule {
  return { ...newFilterRule(property, sample), id: rule.id };
}

/** The value of a rule as programs write it, in the form in which rules store theirs. */
export function readFilterValue(property: Pick<Column, "type">, text: string): string {
  const kind = filterValueKind(property);
  const value = kind === "number" ? readNumber(text, programs) : kind === "date" && readDate(text, programs);
  return value === undefined || value === false ? text : String(value);
}

/** The rule with another value, and with the operator that was shown beside it while this was written. */
export function withFilterValue(
  rule: FilterRule,
  value: string,
  property: Column,
  sample?: FormulaValue,
): FilterRule {
  return { ...rule, operator: shownOperator(rule, property, sample).op, value };
}
