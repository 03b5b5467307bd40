import {
  ArrowLeftRight,
  ArrowLeftToLine,
  ArrowRightToLine,
  Copy,
  Eraser,
  EyeOff,
  Funnel,
  Pin,
  PinOff,
  Rows3,
  WrapText,
} from "lucide-react";
import { localize } from "../../i18n/localize.ts";
import { setColumnHidden } from "../../model/blocks/savedViews.ts";
import type { Column, SortRule } from "../../model/records.ts";
import { Select } from "../../ui/fields/Select.tsx";
import { MenuDivider, MenuItem } from "../../ui/menu/MenuItem.tsx";
import { calculationOptions, shownCalculation } from "../engine/calculations/calculationMenu.ts";
import { isGroupableType, isPastableProperty } from "../engine/properties/propertyTypes.ts";
import { duplicateProperty } from "../engine/properties/schemaChanges.ts";
import { clearValues } from "../engine/rows/cellEdits.ts";
import { newFilterRule } from "../engine/views/filterOperators.ts";
import type { DatabaseView } from "../views/databaseView.ts";
import { ownSignature } from "../views/ownSignature.ts";
import { sampleValue, withSetting } from "./tableChanges.ts";

interface TableSettingsProps {
  view: DatabaseView;
  column: Column;
  /** False for the title property, which every view shows. */
  canHide: boolean;
  onChange(change: (column: Column) => Column): void;
  onChooseType(): void;
  /** A filter for the property was made: its menu is to open. */
  onShowFilters(): void;
  onClose(): void;
}

const directions: readonly { value: SortRule["direction"]; label: string }[] = [
  { value: "asc", label: "Ascending" },
  { value: "desc", label: "Descending" },
];

/** What a table does with a property: sort by it, calculate over it, group, freeze, hide and copy it. */
export function TableSettings({
  view,
  column,
  canHide,
  onChange,
  onChooseType,
  onShowFilters,
  onClose,
}: TableSettingsProps) {
  const { block, change, addProperty } = view;
  const { id: columnId } = column;
  const index = block.columns.findIndex(({ id }) => id === columnId);
  const sorted = block.sort?.columnId === columnId ? block.sort.direction : undefined;
  const sample = sampleValue(view, column);
  const isNumeric = typeof sample === "number";
  const isGrouped = block.groupColumnId === columnId;
  const isFrozen = block.frozenColumnId === columnId;
  const calculations = calculationOptions(column, isNumeric).map(({ kind, label }) => ({
    value: kind,
    label,
  }));

  /** Entries close the menu first: what they open takes its place. */
  const closeAnd = (act: () => void) => () => {
    onClose();
    act();
  };
  const clear = () => {
    if (window.confirm(localize("Clear every value in this property?")))
      change((latest) => clearValues(latest, columnId, ownSignature()));
  };
  const filter = () => {
    change((latest) => ({ ...latest, filters: [...(latest.filters ?? []), newFilterRule(column, sample)] }));
    onShowFilters();
  };

  return (
    <>
      <div className="field" role="group" aria-label="Sort">
        <span className="field-label">Sort</span>
        <div className="sort-directions">
          {directions.map(({ value, label }) => (
            <button
              key={value}
              type="button"
              className="button button-plain"
              aria-pressed={sorted === value}
              onClick={() =>
                change((latest) =>
                  withSetting(latest, "sort", sorted === value ? undefined : { columnId, direction: value }),
                )
              }
            >
              {label}
            </button>
          ))}
        </div>
      </div>
      <Select
        label="Calculate"
        value={shownCalculation(column, isNumeric)}
        options={calculations}
        onChange={(calculation) => onChange((latest) => ({ ...latest, calculation }))}
      />
      <MenuDivider />
      <MenuItem icon={ArrowLeftRight} label="Change type" onSelect={onChooseType} />
      <MenuItem icon={Funnel} label="Filter" onSelect={closeAnd(filter)} />
      {isGroupableType(column.type) && (
        <MenuItem
          icon={Rows3}
          label={isGrouped ? "Ungroup" : "Group"}
          onSelect={closeAnd(() =>
            change((latest) => withSetting(latest, "groupColumnId", isGrouped ? undefined : columnId)),
          )}
        />
      )}
      <MenuItem
        icon={isFrozen ? PinOff : Pin}
        label={isFrozen ? "Unfreeze" : "Freeze"}
        onSelect={closeAnd(() =>
          change((latest) => withSetting(latest, "frozenColumnId", isFrozen ? undefined : columnId)),
        )}
      />
      {canHide && (
        <MenuItem
          icon={EyeOff}
          label="Hide in view"
          onSelect={closeAnd(() => change((latest) => setColumnHidden(latest, columnId, true)))}
        />
      )}
      <MenuItem
        icon={WrapText}
        label={column.wrap ? "Unwrap content" : "Wrap content"}
        onSelect={closeAnd(() => onChange((latest) => ({ ...latest, wrap: !latest.wrap })))}
      />
      <MenuItem
        icon={ArrowLeftToLine}
        label="Insert left"
        onSelect={closeAnd(() => addProperty("text", Math.max(1, index)))}
      />
      <MenuItem
        icon={ArrowRightToLine}
        label="Insert right"
        onSelect={closeAnd(() => addProperty("text", index + 1))}
      />
      <MenuItem
        icon={Copy}
        label="Duplicate property"
        onSelect={closeAnd(() => change((latest) => duplicateProperty(latest, columnId)))}
      />
      {isPastableProperty(column) && (
        <MenuItem icon={Eraser} label="Clear values" onSelect={closeAnd(clear)} />
      )}
    </>
  );
}
