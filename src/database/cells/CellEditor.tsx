import { cellText } from "../../model/fileCells.ts";
import type { Column, Row } from "../../model/records.ts";
import type { CellHost } from "./cellHost.ts";
import { TagChip } from "./TagChip.tsx";

export interface CellEditorProps {
  view: CellHost;
  row: Row;
  column: Column;
}

/** One cell of a database, edited in place: in a table as on the page of a row. */
export function CellEditor({ view, row, column }: CellEditorProps) {
  const value = row.cells[column.id];
  const name = column.name || "Untitled";
  switch (column.type) {
    case "checkbox":
      return (
        <input
          type="checkbox"
          className="checkbox"
          aria-label={name}
          checked={Boolean(value)}
          onChange={(event) => view.setCell(row.id, column.id, event.target.checked)}
        />
      );
    case "select":
    case "status":
    case "multiselect":
      return (Array.isArray(value) ? value : value ? [String(value)] : []).map((option) => (
        <TagChip key={option} name={option} color={column.optionColors?.[option] ?? "gray"} />
      ));
    default:
      return (
        <input
          dir="auto"
          aria-label={name}
          type={column.type === "number" ? "number" : "text"}
          value={cellText(column.type, value)}
          onChange={({ target }) => {
            const isNumber = column.type === "number" && target.value !== "";
            view.setCell(row.id, column.id, isNumber ? target.valueAsNumber : target.value);
          }}
        />
      );
  }
}
