/*
 * Edits the single filter rule that a tile adds to its rows. Choosing a property starts a fresh
 * rule, and Comparison then changes its operator or its value; all of it goes through save, which
 * replaces the whole list of filters. Which operators and which value field appear depends on the
 * kind of value that the column holds.
 */
import { NumberField } from "../../../database/cells/NumberField.tsx";
import { relativeValues } from "../../../database/engine/modules/moduleConfig.ts";
import { defaultFilterValue, isPersonal } from "../../../database/engine/modules/sources/filterValues.ts";
import { filterOperators, filterValueKind } from "../../../database/engine/views/filterOperators.ts";
import type { Column, FilterRule } from "../../../model/records.ts";
import { Select } from "../../../ui/fields/Select.tsx";
import { TextField } from "../../../ui/fields/TextField.tsx";
import { withNarrow } from "../configChanges.ts";
import type { DatabaseSettings } from "./tileSettings.ts";

/**
 * Taken by position, so these names depend on the order of relativeValues.
 */
const [today, thisWeek, thisMonth, me] = relativeValues;
const operatorsFor = (column: Column) => filterOperators[filterValueKind(column)];

/**
 * The id can be fixed because a tile holds one rule at most. The rule starts with the first
 * operator for its column, or an empty one if there is none.
 */
const newRule = (column: Column): FilterRule => ({
  id: "module-filter",
  columnId: column.id,
  operator: operatorsFor(column)[0]?.op ?? "",
  value: defaultFilterValue(column),
});

/** The one condition that people set for the rows of a tile, beside those of the database. */
export function FilterField({ config, database, change }: DatabaseSettings) {
  const rule = config.narrow?.filters?.[0];
  // Undefined too when the rule's column was deleted. The choice then reads "No filter" and the
  // comparison is hidden, but the stored rule stays until something is chosen.
  const column = database.columns.find(({ id }) => id === rule?.columnId);
  // Without a rule an empty list is stored, which takes the place of the old one.
  const save = (next?: FilterRule) => change(withNarrow("filters", next ? [next] : []));
  return (
    <div className="connect-filter">
      <Select
        aria-label="Filter property"
        value={column?.id ?? ""}
        options={[
          { value: "", label: "No filter" },
          ...database.columns.map(({ id, name }) => ({ value: id, label: name, isOwnText: true })),
        ]}
        onChange={(id) => {
          // The entry "No filter" has an empty id, which matches no column, so save is called
          // without a rule and clears the filter.
          const chosen = database.columns.find((other) => other.id === id);
          save(chosen && newRule(chosen));
        }}
      />
      {rule && column && <Comparison rule={rule} column={column} save={save} />}
    </div>
  );
}

interface ComparisonProps {
  rule: FilterRule;
  column: Column;
  save(rule: FilterRule): void;
}

function Comparison({ rule, column, save }: ComparisonProps) {
  const operators = operatorsFor(column);
  // An operator that is not in the list counts as one that needs a value, so the field for it
  // stays visible.
  const needsValue = operators.find(({ op }) => op === rule.operator)?.needsValue ?? true;
  // Personal columns are checked first and offer only "Me"; date columns offer spans of time. For
  // others the list is empty, which leads to a number or text field below.
  const relative = isPersonal(column)
    ? [{ value: me, label: "Me" }]
    : filterValueKind(column) === "date"
      ? [
          { value: today, label: "Today" },
          { value: thisWeek, label: "This week" },
          { value: thisMonth, label: "This month" },
        ]
      : [];
  // Only the value changes here, as only the operator does below. A value therefore outlives a
  // switch to an operator that needs none, and is there again after switching back.
  const setValue = (value: string) => save({ ...rule, value });
  return (
    <>
      <Select
        aria-label="Filter operator"
        value={rule.operator}
        options={operators.map(({ op, label }) => ({ value: op, label }))}
        onChange={(operator) => save({ ...rule, operator })}
      />
      {needsValue && relative.length > 0 && (
        <Select aria-label="Filter value" value={rule.value} options={relative} onChange={setValue} />
      )}
      {needsValue &&
        relative.length === 0 &&
        (filterValueKind(column) === "number" ? (
          <NumberField
            aria-label="Filter value"
            value={rule.value}
            onChange={(number) => setValue(String(number))}
          />
        ) : (
          <TextField
            aria-label="Filter value"
            value={rule.value}
            onChange={({ target }) => setValue(target.value)}
          />
        ))}
    </>
  );
}
