import { GripVertical, Plus, Square, SquareCheck } from "lucide-react";
import { type DragEvent, memo, type PointerEvent } from "react";
import type { Column, Row } from "../../model/records.ts";
import { IconButton } from "../../ui/IconButton.tsx";
import type { CellResult } from "../engine/cellResult.ts";
import type { LayoutProps } from "../views/databaseView.ts";
import { TableCell } from "./TableCell.tsx";
import type { OpenMode } from "./TitleCell.tsx";
import { shownRowIds } from "./tableCells.ts";
import type { TableState } from "./useTableState.ts";

export interface TableLineProps extends LayoutProps {
  table: TableState;
  row: Row;
  columns: readonly Column[];
  results: readonly CellResult[];
  frozen: readonly number[];
  openMode: OpenMode;
  isSelected: boolean;
  isEdited: boolean;
  /** The active cell of this row, if it has one. */
  activeColumnId?: string;
  /** The properties whose cells are selected in this row, or about to be filled. */
  markedColumnIds?: readonly string[];
  /** Why rows cannot be dragged now. */
  keepsOrder?: "sort" | "group";
  isDragged: boolean;
  dropSide?: "before" | "after";
  onDragStart(event: DragEvent, row: Row): void;
  onDragEnd(): void;
  onFill(event: PointerEvent, row: Row, column: Column): void;
}

const dragHints = {
  sort: "Clear the sort to reorder rows by hand",
  group: "Remove the grouping to reorder rows by hand",
};

function Line(props: TableLineProps) {
  const { view, table, row, columns, results, frozen, isSelected, keepsOrder, isDragged, dropSide } = props;
  return (
    <tr
      data-row-id={row.id}
      data-selected={isSelected || undefined}
      data-dragged={isDragged || undefined}
      data-drop={dropSide}
    >
      <td className="row-grip" data-frozen={frozen.length > 0 || undefined}>
        <div>
          <IconButton
            icon={Plus}
            size={15}
            label="Insert a row below"
            tabIndex={-1}
            onClick={() => view.insertRowBelow(row.id)}
          />
          <IconButton
            icon={GripVertical}
            size={15}
            label={keepsOrder ? dragHints[keepsOrder] : "Drag to reorder this row"}
            tabIndex={-1}
            className="row-handle"
            draggable={!keepsOrder}
            onDragStart={(event) => props.onDragStart(event, row)}
            onDragEnd={props.onDragEnd}
          />
          <IconButton
            icon={isSelected ? SquareCheck : Square}
            size={15}
            label={isSelected ? "Deselect row" : "Select row"}
            className="row-select"
            aria-pressed={isSelected}
            onClick={({ currentTarget, shiftKey }) =>
              table.toggleSelected(row.id, shiftKey ? shownRowIds(currentTarget) : undefined)
            }
          />
        </div>
      </td>
      {columns.map((column, index) => (
        <TableCell
          key={column.id}
          view={view}
          table={table}
          row={row}
          column={column}
          result={results[index] as CellResult}
          isTitle={index === 0}
          isEdited={index === 0 && props.isEdited}
          isActive={props.activeColumnId === column.id}
          isMarked={props.markedColumnIds?.includes(column.id) === true}
          frozenAt={frozen[index]}
          openMode={props.openMode}
          onFill={props.onFill}
        />
      ))}
      <td />
    </tr>
  );
}

/** What calls back may be of an earlier drawing; whatever it does works on the newest rows. */
const functions: readonly (keyof TableLineProps)[] = [
  "view",
  "table",
  "results",
  "onDragStart",
  "onDragEnd",
  "onFill",
];

function isSameLine(before: TableLineProps, after: TableLineProps): boolean {
  if (before.activeColumnId || after.activeColumnId) return false;
  const names = Object.keys(after) as (keyof TableLineProps)[];
  return (
    names.every((name) => functions.includes(name) || before[name] === after[name]) &&
    after.results.every((result, index) => result === before.results[index])
  );
}

/** One row of the table; only rows in which something changed are drawn again. */
export const TableLine = memo(Line, isSameLine);
