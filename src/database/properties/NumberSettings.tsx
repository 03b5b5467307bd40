/*
 * Edits how a number property is shown, from its format and decimals to a bar or ring. The
 * controls read the stored settings with defaults filled in, and each change passes through one
 * setter that merges it into the latest column. A default is thus only displayed and not written
 * until someone chooses it.
 */
import { useId } from "react";
import { localize } from "../../i18n/localize.ts";
import type { Column, NumberDisplay } from "../../model/records.ts";
import { SegmentedChoice } from "../../ui/fields/Choice.tsx";
import { Select } from "../../ui/fields/Select.tsx";
import { SwitchRow } from "../../ui/fields/Switch.tsx";
import { NumberField } from "../cells/NumberField.tsx";
import { currencies } from "../engine/cells/currencies.ts";
import { numberFormats } from "../engine/cells/numberFormat.ts";
import { ColorSwatches } from "./ColorSwatches.tsx";

interface NumberSettingsProps {
  column: Column;
  /**
   * Takes a function and not a finished column, so that a change builds on the newest state.
   */
  onChange(change: (column: Column) => Column): void;
}

/**
 * The empty string stands for no fixed number of decimals and is labelled "Default". "0" is not an
 * empty string, so it keeps its own label.
 */
const decimalOptions = ["", "0", "1", "2", "3", "4", "5"].map((value) => ({
  value,
  label: value || "Default",
}));

/** How the numbers of a property show. */
export function NumberSettings({ column, onChange }: NumberSettingsProps) {
  // Decimals and the divisor get no default here, so that the controls can show them as not set.
  const {
    format = "number",
    decimals,
    showAs = "number",
    color = "blue",
    divideBy,
    showValue = true,
  } = column.number ?? {};
  // Keeps the id of the field unique even when these settings are on the page twice.
  const goalId = useId();
  /** A setting without a value is left out of the record. */
  const set = (settings: NumberDisplay) =>
    onChange((latest) => {
      // Choosing "Default" passes decimals as undefined, which overrides a stored 2 and is then
      // filtered out, so the key disappears. Only undefined is dropped: 0 decimals and a showValue
      // of false stay in the record.
      const entries = Object.entries({ ...latest.number, ...settings });
      return { ...latest, number: Object.fromEntries(entries.filter(([, value]) => value !== undefined)) };
    });

  // Color, divisor and the switch show for bars and rings only. Going back to a plain number hides
  // them but leaves their values stored, so they return with the next bar or ring.
  return (
    <>
      <Select
        label="Number format"
        value={format}
        options={numberFormats}
        groups={[{ label: localize("Currency"), options: currencies }]}
        onChange={(next) => set({ format: next })}
      />
      <Select
        label="Decimal places"
        value={decimals === undefined ? "" : String(decimals)}
        options={decimalOptions}
        onChange={(next) => set({ decimals: next === "" ? undefined : Number(next) })}
      />
      <div className="field">
        <span className="field-label">Show as</span>
        <SegmentedChoice
          label="Show as"
          value={showAs}
          options={[
            { value: "number", label: "Number" },
            { value: "bar", label: "Bar" },
            { value: "ring", label: "Ring" },
          ]}
          onChange={(next) => set({ showAs: next })}
        />
      </div>
      {showAs !== "number" && (
        <>
          <div className="field">
            <span className="field-label">Color</span>
            <ColorSwatches label="Color" value={color} onChoose={(next) => set({ color: next })} />
          </div>
          <NumberField
            id={goalId}
            label="Divide by"
            placeholder="100"
            value={divideBy}
            onChange={(number) => set({ divideBy: number === "" ? undefined : number })}
          />
          <SwitchRow label="Show number" on={showValue} onChange={(next) => set({ showValue: next })} />
        </>
      )}
    </>
  );
}
