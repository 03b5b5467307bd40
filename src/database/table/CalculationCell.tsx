import { type CSSProperties, useRef } from "react";
import type { Column } from "../../model/records.ts";
import { FloatingMenu } from "../../ui/menu/FloatingMenu.tsx";
import { MenuItem } from "../../ui/menu/MenuItem.tsx";
import { aggregateValues } from "../engine/calculations/aggregateValues.ts";
import {
  calculationLabel,
  calculationOptions,
  footerText,
  shownCalculation,
} from "../engine/calculations/calculationMenu.ts";
import { changeProperty } from "../properties/propertyHost.ts";
import { sampleValue } from "../properties/tableChanges.ts";
import type { LayoutProps } from "../views/databaseView.ts";
import type { TableState } from "./useTableState.ts";

interface CalculationCellProps extends LayoutProps {
  table: TableState;
  column: Column;
  frozenAt?: number;
}

/** What the foot of the table says of all the rows that the view shows. */
export function CalculationCell({ view, table, column, frozenAt }: CalculationCellProps) {
  const button = useRef<HTMLButtonElement>(null);
  const isOpen = table.openAt?.part === "calculation" && table.openAt.columnId === column.id;
  const close = () => table.setOpenAt(null);
  // Finding a value goes through all rows where there is none.
  const isAsked = isOpen || (column.calculation ?? "none") !== "none";
  const isNumeric = isAsked && typeof sampleValue(view, column) === "number";
  const kind = shownCalculation(column, isNumeric);
  const style: CSSProperties | undefined =
    frozenAt === undefined ? undefined : { insetInlineStart: frozenAt };

  const choose = (calculation: string) => {
    close();
    changeProperty(view, column.id, (current) => ({ ...current, calculation }));
  };

  return (
    <td style={style} data-frozen={frozenAt === undefined ? undefined : true}>
      <button
        ref={button}
        type="button"
        className="calculation"
        data-chosen={kind === "none" ? undefined : true}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={() => table.setOpenAt(isOpen ? null : { columnId: column.id, part: "calculation" })}
      >
        {kind === "none" ? <span>Calculate</span> : <Result view={view} column={column} kind={kind} />}
      </button>
      {isOpen && (
        <FloatingMenu anchorRef={button} label="Calculate" onClose={close}>
          {calculationOptions(column, isNumeric).map((option) => (
            <MenuItem
              key={option.kind}
              label={option.label}
              checked={option.kind === kind}
              onSelect={() => choose(option.kind)}
            />
          ))}
        </FloatingMenu>
      )}
    </td>
  );
}

function Result({ view, column, kind }: LayoutProps & { column: Column; kind: string }) {
  const values = view.filteredRows.map((row) => view.valueOf(row, column));
  const result = aggregateValues(kind, values, values.length);
  return (
    <>
      <span>{calculationLabel(kind)}</span> <strong dir="auto">{footerText(column, kind, result)}</strong>
    </>
  );
}
