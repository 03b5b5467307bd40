/*
 * Edits the filter rules that are stored on the block. The menu draws one editor for each
 * applicable rule, and every edit goes through changeFilters, which works on the latest list and
 * finds the rule again by its id. What an editor shows is worked out from the rule, its column and
 * a sample value of that column, so the condition on display can differ from the stored one. A
 * value field appears only where the shown condition needs a value.
 */
import { Plus, Trash2, X } from "lucide-react";
import { useState } from "react";
import { mapShared } from "../../model/mapShared.ts";
import type { Column, DatabaseBlock, FilterRule } from "../../model/records.ts";
import { Select } from "../../ui/fields/Select.tsx";
import { TextField } from "../../ui/fields/TextField.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import { MenuCaption, MenuItem } from "../../ui/menu/MenuItem.tsx";
import { NumberField } from "../cells/NumberField.tsx";
import { isTagType } from "../engine/properties/propertyTypes.ts";
import {
  type FilterValueKind,
  filterValueKind,
  newFilterRule,
  offeredOperators,
  shownOperator,
  withFilterValue,
  withProperty,
} from "../engine/views/filterOperators.ts";
import { applicableFilters } from "../engine/views/shownRows.ts";
import { sampleValue } from "../properties/tableChanges.ts";
import type { LayoutProps } from "./databaseView.ts";
import "./filterMenu.css";

/**
 * Turns an edit of the rule list into an updater for the whole block. A block without filters
 * counts as an empty list, so callers need no check of their own.
 */
const changeFilters = (change: (filters: FilterRule[]) => FilterRule[]) => (latest: DatabaseBlock) => ({
  ...latest,
  filters: change(latest.filters ?? []),
});

/** The rules that a row has to pass to be shown. */
export function FilterMenu({ view }: LayoutProps) {
  const { block, change } = view;
  const [first] = block.columns;
  // Only these rules are drawn, while "Remove all filters" empties the whole stored list,
  // including any rule that is left out here.
  const rules = applicableFilters(block);
  return (
    <>
      <MenuCaption>Show rows where</MenuCaption>
      {rules.map((rule) => (
        <FilterRuleEditor key={rule.id} view={view} rule={rule} />
      ))}
      {first && (
        <MenuItem
          icon={Plus}
          label="Add a filter"
          onSelect={() => {
            // Made ahead of the change and not inside the updater: however often that runs, it
            // adds one and the same rule.
            const rule = newFilterRule(first, sampleValue(view, first));
            change(changeFilters((filters) => [...filters, rule]));
          }}
        />
      )}
      {rules.length > 0 && (
        <MenuItem
          icon={Trash2}
          label="Remove all filters"
          onSelect={() => change((latest) => ({ ...latest, filters: [] }))}
        />
      )}
    </>
  );
}

function FilterRuleEditor({ view, rule }: LayoutProps & { rule: FilterRule }) {
  // Remembers that the property was switched in this editor, which keeps the new value field from
  // taking the focus.
  const [isOtherProperty, setOtherProperty] = useState(false);
  const { columns } = view.block;
  const column = columns.find(({ id }) => id === rule.columnId);
  // A rule whose column is gone has nothing to be edited with, so it draws nothing.
  if (!column) return null;
  const sample = sampleValue(view, column);
  // Can differ from `rule.operator`. If it does and needs no value, the select stands on "Choose…"
  // until the person picks; if it needs a value, it shows as chosen and the value field appears
  // beside it.
  const operator = shownOperator(rule, column, sample);
  const operators = offeredOperators(rule, column, sample).map(({ op, label }) => ({ value: op, label }));
  // One that stands alone has to be picked, and what already shows as chosen cannot be.
  const isToPick = operator.op !== rule.operator && !operator.needsValue;
  // Looks the rule up by id in the latest list, so an edit of a rule that was removed meanwhile
  // changes nothing. Other rules are handed back as the same objects.
  const edit = (edited: (rule: FilterRule) => FilterRule) =>
    view.change(
      changeFilters((filters) => mapShared(filters, (one) => (one.id === rule.id ? edited(one) : one))),
    );

  return (
    <div className="filter-rule" role="group" aria-label="Filter">
      <Select
        aria-label="Property"
        value={column.id}
        options={columns.map(({ id, name }) => ({ value: id, label: name || "Untitled", isOwnText: !!name }))}
        onChange={(id) => {
          const next = columns.find((one) => one.id === id);
          // Belongs with the edit below: the new column id is the key of FilterValue, which mounts
          // afresh, and its autofocus would pull the person away from the property select.
          setOtherProperty(true);
          if (next) edit((one) => withProperty(one, next, sampleValue(view, next)));
        }}
      />
      <Select
        aria-label="Condition"
        value={isToPick ? "" : operator.op}
        options={isToPick ? [{ value: "", label: "Choose…" }, ...operators] : operators}
        onChange={(op) => edit((one) => ({ ...one, operator: op }))}
      />
      {operator.needsValue && (
        <FilterValue
          key={column.id}
          column={column}
          kind={filterValueKind(column, sample)}
          value={rule.value}
          // An unfinished rule is gone on with, whether it was just added or the menu opens with it.
          takesFocus={rule.value === "" && !isOtherProperty}
          onChange={(value) => edit((one) => withFilterValue(one, value, column, sample))}
        />
      )}
      <IconButton
        icon={X}
        size={15}
        label="Remove filter"
        onClick={() => view.change(changeFilters((filters) => filters.filter(({ id }) => id !== rule.id)))}
      />
    </div>
  );
}

interface FilterValueProps {
  column: Column;
  kind: FilterValueKind;
  /**
   * Text for every kind, numbers and dates too. An empty string means that the rule is unfinished.
   */
  value: string;
  takesFocus: boolean;
  onChange(value: string): void;
}

/**
 * Chooses the field for a value: a select for a tag column that has options, otherwise a number,
 * date or text field. A tag column without options therefore gets a field to type in. The key set
 * by the editor makes this mount anew for another column, which is what lets the kept `type`
 * change.
 */
function FilterValue({ column, kind, value, takesFocus, onChange }: FilterValueProps) {
  const { options = [] } = column;
  // With the rows that a formula's rule hides its kind goes, too: the field would lose the caret's place.
  const [type] = useState(kind === "date" || kind === "number" ? kind : "text");
  // The data attribute is left out when it does not apply, since "false" would still be matched by
  // a selector for its presence.
  const focus = { autoFocus: takesFocus, "data-autofocus": takesFocus || undefined };
  if (isTagType(column.type) && options.length > 0) {
    // A rule may name an option that is gone.
    const names = value === "" || options.includes(value) ? options : [value, ...options];
    // With the options A and B and a rule on C, the select offers "Choose…", C, A and B, so it can
    // still show what the rule holds.
    const offered = names.map((option) => ({ value: option, label: option, isOwnText: true }));
    return (
      <Select
        aria-label="Value"
        {...focus}
        value={value}
        options={[{ value: "", label: "Choose…" }, ...offered]}
        onChange={onChange}
      />
    );
  }
  const field = { "aria-label": "Value", placeholder: "Value", value, ...focus };
  // Rules keep text, so 12 is passed on as "12".
  if (type === "number") return <NumberField {...field} onChange={(number) => onChange(String(number))} />;
  return <TextField {...field} type={type} onChange={(event) => onChange(event.target.value)} />;
}
