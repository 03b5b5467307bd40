import { Bell, Calendar } from "lucide-react";
import { isList } from "../../formula/formulaValue.ts";
import { valueToText } from "../../formula/values/valueToText.ts";
import { idList } from "../../model/databaseIndex.ts";
import { cellFormOf } from "../../model/kinds/propertyKinds.ts";
import type { Column, Row } from "../../model/records.ts";
import { plainCellText, tagList } from "../engine/cells/cellValues.ts";
import { isBlankValue } from "../engine/cells/isBlankValue.ts";
import { isTagType } from "../engine/properties/propertyTypes.ts";
import { ComputedCell } from "./ComputedCell.tsx";
import type { CellHost } from "./cellHost.ts";
import { NumberDisplay } from "./NumberDisplay.tsx";
import { PersonChip } from "./PersonCell.tsx";
import { LinkedRowChip } from "./relation/LinkedRowChip.tsx";
import { readStoredDate } from "./storedDate.ts";
import { TagChip } from "./TagChip.tsx";
import "./cells.css";

export interface CardPropertyProps {
  view: Pick<CellHost, "cellOf">;
  row: Row;
  column: Column;
}

/** One property of a row on a card or a line, to read; draws nothing for a cell without a value. */
export function CardProperty({ view, row, column }: CardPropertyProps) {
  const result = view.cellOf(row, column);
  const { value, error } = result;
  const stored = row.cells[column.id];
  const form = cellFormOf(column.type);
  // Cells for numbers and dates may hold texts, too.
  const isText = (form === "date" && value === null) || (form === "number" && Number.isNaN(value));
  const text = isText ? plainCellText(stored) : undefined;
  if (!error && (isBlankValue(text ?? value) || value === false)) return null;

  if (isTagType(column.type)) {
    return tagList(column, stored).map((tag) => <TagChip key={tag} name={tag} column={column} />);
  }
  if (column.type === "person") return idList(stored).map((id) => <PersonChip key={id} id={id} />);
  if (column.type === "relation" && isList(value)) {
    return value.map((title, index) => (
      // Two rows may well have the same title.
      // biome-ignore lint/suspicious/noArrayIndexKey: the list is drawn anew as a whole
      <LinkedRowChip key={index} title={valueToText(title)} />
    ));
  }
  const date = form === "date" && typeof stored === "string" ? readStoredDate(stored) : null;
  const isNumber = (form === "number" || column.type === "rollup") && typeof value === "number" && !isText;
  if (error) return <ComputedCell result={result} column={column} />;
  return (
    <span className="card-property" data-tip={column.name || undefined} translate="no">
      {date ? (
        <>
          <Calendar size={13} aria-hidden="true" />
          <span>{date.label}</span>
          {date.hasReminder && <Bell size={12} aria-hidden="true" />}
        </>
      ) : isNumber ? (
        <NumberDisplay value={value} column={column} />
      ) : (
        <ComputedCell result={text === undefined ? result : { value: text }} column={column} />
      )}
    </span>
  );
}
