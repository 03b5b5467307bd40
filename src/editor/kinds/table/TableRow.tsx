/*
 * Draws one row of a table, and supplies the steady functions that let unchanged rows skip
 * drawing. The table passes its newest handlers through useSteadyActions and gives the result to
 * its rows; a row adds its own place to each event of a cell before calling them. The saving
 * depends on both halves: memo compares the props, and the actions among them keep their identity.
 */
import { X } from "lucide-react";
import { type ClipboardEvent, type KeyboardEvent, memo, useLayoutEffect, useRef, useState } from "react";
import { IconButton } from "../../../ui/IconButton.tsx";
import { TableCell } from "./TableCell.tsx";
import type { CellPlace } from "./tableEdits.ts";

interface RowActions {
  write(place: CellPlace, text: string): void;
  press(event: KeyboardEvent<HTMLTextAreaElement>, place: CellPlace): void;
  paste(event: ClipboardEvent<HTMLTextAreaElement>, place: CellPlace): void;
  deleteRow(row: number): void;
  deleteColumn(column: number): void;
}

/** Functions that stay the same and call the newest ones: a keystroke then draws one row, not all. */
export function useSteadyActions(actions: RowActions): RowActions {
  const newest = useRef(actions);
  // Runs after the drawing is committed and before the browser paints, so an event finds handlers
  // that know the rows on screen. Setting the ref while drawing could leave handlers of a drawing
  // that was thrown away.
  useLayoutEffect(() => {
    newest.current = actions;
  });
  // Made once by the state initializer. Each function reads the ref when called; passing
  // newest.current.write itself would hold on to the first handlers and their old rows.
  const [steady] = useState<RowActions>(() => ({
    write: (place, text) => newest.current.write(place, text),
    press: (event, place) => newest.current.press(event, place),
    paste: (event, place) => newest.current.paste(event, place),
    deleteRow: (row) => newest.current.deleteRow(row),
    deleteColumn: (column) => newest.current.deleteColumn(column),
  }));
  return steady;
}

interface TableRowProps {
  /**
   * Compared by identity: a changed row needs a new array, since one altered in place would not be
   * drawn again.
   */
  cells: readonly string[];
  row: number;
  /** One for each cell to show; the row itself may have fewer. */
  columnKeys: readonly number[];
  isHeader: boolean;
  hasHeaderCell: boolean;
  /**
   * False for the last remaining row, which cannot be deleted.
   */
  canDelete: boolean;
  /** The column that shows its delete button on this row. */
  deletableColumn: number | null;
  actions: RowActions;
}

/**
 * With steady actions and shared arrays, typing in row 3 changes the cells of that row alone.
 * Inserting a row above also changes the row number, so those below are drawn again.
 */
export const TableRow = memo(function TableRow(props: TableRowProps) {
  const { cells, row, columnKeys, isHeader, hasHeaderCell, canDelete, deletableColumn, actions } = props;
  return (
    <tr>
      {columnKeys.map((key, column) => (
        <TableCell
          key={key}
          place={{ row, column }}
          value={cells[column] ?? ""}
          isHeader={isHeader || (hasHeaderCell && column === 0)}
          onChange={(text) => actions.write({ row, column }, text)}
          onKeyDown={(event) => actions.press(event, { row, column })}
          onPaste={(event) => actions.paste(event, { row, column })}
        >
          {column === deletableColumn && (
            <IconButton
              className="table-delete of-column"
              icon={X}
              size={12}
              label="Delete column"
              onClick={() => actions.deleteColumn(column)}
            />
          )}
          {canDelete && column === columnKeys.length - 1 && (
            <IconButton
              className="table-delete of-row"
              icon={X}
              size={12}
              label="Delete row"
              onClick={() => actions.deleteRow(row)}
            />
          )}
        </TableCell>
      ))}
    </tr>
  );
});
