import { type CSSProperties, memo, type PointerEvent } from "react";
import { cellFormOf } from "../../model/kinds/propertyKinds.ts";
import type { Column, Row } from "../../model/records.ts";
import { CellEditor } from "../cells/CellEditor.tsx";
import type { CellResult } from "../engine/cellResult.ts";
import { isPastableProperty } from "../engine/properties/propertyTypes.ts";
import type { LayoutProps } from "../views/databaseView.ts";
import { type OpenMode, TitleCell, TitleField } from "./TitleCell.tsx";
import type { TableState } from "./useTableState.ts";

export interface TableCellProps extends LayoutProps {
  table: TableState;
  row: Row;
  column: Column;
  /** What the cell shows; kept as long as that stays the same. */
  result: CellResult;
  isTitle: boolean;
  /** Its title is being written. */
  isEdited: boolean;
  isActive: boolean;
  /** It is selected with others, or about to be filled. */
  isMarked: boolean;
  frozenAt?: number;
  openMode: OpenMode;
  onFill(event: PointerEvent, row: Row, column: Column): void;
}

function Cell(props: TableCellProps) {
  const { view, table, row, column, isTitle, isEdited, isActive, isMarked, frozenAt, onFill } = props;
  const activate = () => table.activate({ rowId: row.id, columnId: column.id });
  const style: CSSProperties | undefined =
    frozenAt === undefined ? undefined : { insetInlineStart: frozenAt };
  const countsUp = cellFormOf(column.type) === "number";
  return (
    <td
      tabIndex={-1}
      style={style}
      data-live-col={column.id}
      data-frozen={frozenAt === undefined ? undefined : true}
      data-active={isActive || undefined}
      data-marked={isMarked || undefined}
      data-wrapped={column.wrap || undefined}
      onPointerDown={activate}
      onFocus={() => {
        activate();
        table.setHasFocus(true);
      }}
    >
      {!isTitle && <CellEditor view={view} row={row} column={column} />}
      {isTitle && !isEdited && <TitleCell {...props} />}
      {isTitle && isEdited && (
        <TitleField view={view} row={row} column={column} onLeave={() => table.leaveTitle(row.id)} />
      )}
      {isActive && !table.range && isPastableProperty(column) && (
        <span
          className="fill-handle"
          aria-hidden="true"
          data-tip={
            countsUp
              ? "Drag to count up into the rows above or below. Hold Ctrl to copy instead"
              : "Drag to copy into the rows above or below"
          }
          onPointerDown={(event) => onFill(event, row, column)}
        />
      )}
    </td>
  );
}

const drawn: readonly (keyof TableCellProps)[] = [
  "column",
  "result",
  "isTitle",
  "isEdited",
  "isMarked",
  "frozenAt",
  "openMode",
];

/**
 * One cell of the table. It is drawn again when something that it shows changed, and always while it is the
 * active one: whatever opens in it then reads the newest view.
 */
export const TableCell = memo(
  Cell,
  (before, after) =>
    !before.isActive &&
    !after.isActive &&
    before.row.cells[after.column.id] === after.row.cells[after.column.id] &&
    before.row.icon === after.row.icon &&
    drawn.every((name) => before[name] === after[name]),
);
