import { TriangleAlert } from "lucide-react";
import { isDate, isList } from "../../formula/formulaValue.ts";
import type { Column } from "../../model/records.ts";
import { Tag } from "../../ui/Tag.tsx";
import type { CellResult } from "../engine/cellResult.ts";
import { dateTimeLabel } from "../engine/cells/dateTimeLabel.ts";
import { valueLabel } from "../engine/cells/valueLabel.ts";
import { propertyName } from "./propertyName.ts";
import "./cells.css";

export interface ComputedCellProps {
  result: CellResult;
  column: Column;
}

/** The value of a formula, a rollup or a stamp, to read; of one that failed, what is wrong. */
export function ComputedCell({ result: { value, error }, column }: ComputedCellProps) {
  if (error !== undefined) {
    return (
      <span className="cell-error" data-tip={error}>
        <TriangleAlert size={14} aria-hidden="true" />
        <span>{error}</span>
      </span>
    );
  }
  if (typeof value === "boolean") {
    return (
      <input
        type="checkbox"
        className="checkbox"
        aria-label={propertyName(column)}
        translate="no"
        checked={value}
        disabled
      />
    );
  }
  if (isList(value)) {
    return (
      <span className="cell-list">
        {value.map((item, index) => (
          // Two rows may well have the same title.
          // biome-ignore lint/suspicious/noArrayIndexKey: the list is drawn anew as a whole
          <Tag key={index}>{valueLabel(item)}</Tag>
        ))}
      </span>
    );
  }
  if (isDate(value)) return <span className="cell-computed">{dateTimeLabel(value)}</span>;
  return (
    <span className={typeof value === "number" ? "cell-computed cell-number" : "cell-computed"}>
      <span dir="auto">{valueLabel(value)}</span>
    </span>
  );
}
