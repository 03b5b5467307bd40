import { useRef } from "react";
import type { CellValue, Column } from "../../model/records.ts";
import { hasNumberDisplay } from "../engine/cells/numberFormat.ts";
import { NumberDisplay } from "./NumberDisplay.tsx";
import { propertyName } from "./propertyName.ts";
import { useNumberDraft } from "./useNumberDraft.ts";
import "./cells.css";

interface NumberCellProps {
  column: Column;
  value: CellValue | undefined;
  onChange(value: CellValue): void;
}

/** A number: as its property shows it, and as plain digits while it is written. */
export function NumberCell({ column, value, onChange }: NumberCellProps) {
  const field = useNumberDraft(value, onChange);
  const isEntering = useRef(false);
  const isEmpty = value === undefined || value === null || value === "";
  const number = isEmpty ? Number.NaN : Number(value);
  return (
    <span className="cell-number-field">
      <input
        {...field}
        type="text"
        inputMode="decimal"
        autoComplete="off"
        dir="ltr"
        className="cell-field cell-number"
        data-empty={field.value === "" || undefined}
        aria-label={propertyName(column)}
        translate="no"
        onMouseDown={({ currentTarget }) => {
          isEntering.current = document.activeElement !== currentTarget;
        }}
        // As with the Tab key, what is typed next replaces the number. A second click places the caret.
        onClick={({ currentTarget: input }) => {
          if (isEntering.current && input.selectionStart === input.selectionEnd) input.select();
        }}
      />
      {hasNumberDisplay(column.number) && Number.isFinite(number) && (
        <span className="cell-number-shown">
          <NumberDisplay value={number} column={column} />
        </span>
      )}
    </span>
  );
}
