/*
 * Shows the stored value of a button step in readable form and turns what is typed back into the
 * stored form. `shownText` leads from stored to shown, `keptActionValue` leads the other way, and
 * `useCellDraft` holds the text in between. A refused text is marked when the field loses the
 * focus, and the next letter clears the mark.
 */
import { useState } from "react";
import { dateValueLabel, parseDateValue } from "../../../model/dateValues.ts";
import { cellFormOf } from "../../../model/kinds/propertyKinds.ts";
import type { Column } from "../../../model/records.ts";
import { TextField } from "../../../ui/fields/TextField.tsx";
import { useCellDraft } from "../../cells/useCellDraft.ts";
import { refusals } from "../../cells/useRefusal.ts";
import { plainNumberText } from "../../engine/cells/numberFormat.ts";
import { regionOf } from "../../engine/reading/region.ts";
import { keptActionValue } from "../../engine/rows/actionValue.ts";

/** A value of the settings as people of this country write it. */
function shownText(column: Column, stored: string): string {
  const form = cellFormOf(column.type);
  if (form === "number") return plainNumberText(stored);
  // For a form other than a date this is false, and the stored text then serves as its own label.
  const date = form === "date" && parseDateValue(stored);
  const label = date ? dateValueLabel(date, false) : stored;
  // The label is used only if it reads back to the very same stored text; otherwise the stored
  // text itself is shown.
  return keptActionValue(column, label, regionOf()) === stored ? label : stored;
}

interface ActionValueFieldProps {
  column: Column;
  value: string;
  onChange(value: string): void;
}

/** The new value that a button gives a property. It is read here, so that a press does the same on every device. */
export function ActionValueField({ column, value, onChange }: ActionValueFieldProps) {
  const [isRefused, setRefused] = useState(false);
  const read = (typed: string) => {
    const stored = keptActionValue(column, typed, regionOf());
    // Undefined tells that the property refuses the text. An accepted text comes back as
    // `shownText` writes it, not as it was typed.
    return stored === undefined ? undefined : shownText(column, stored);
  };
  // The last argument reads the shown text once more before it is written; should it be refused
  // there, an empty string is written.
  const {
    onBlur,
    onChange: onType,
    ...field
  } = useCellDraft(shownText(column, value), read, (shown) =>
    onChange(keptActionValue(column, String(shown), regionOf()) ?? ""),
  );
  return (
    <TextField
      {...field}
      aria-label="New value"
      placeholder="New value (commas for multi-select, true/false for checkbox)"
      error={isRefused ? refusals[column.type] : undefined}
      onChange={(event) => {
        setRefused(false);
        onType(event);
      }}
      onBlur={() => {
        setRefused(read(field.value) === undefined);
        onBlur();
      }}
    />
  );
}
