/*
 * Draws a table of text cells and turns keys, pastes and buttons into edits of its record. Events
 * in a cell arrive through the steady actions handed to the rows; an edit goes out through
 * onUpdate as a function of the current record, and the changed rows come back in the block. Since
 * a new cell is not there until the next drawing, the place for the caret waits in a ref until an
 * effect can focus it. Arrows past the first or last row leave the table instead of changing it.
 */
import { Plus } from "lucide-react";
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import type { TableBlock as TableRecord } from "../../../model/records.ts";
import type { BlockKindProps } from "../../../seams/blockProps.ts";
import { Checkbox } from "../../../ui/fields/Checkbox.tsx";
import { IconButton } from "../../../ui/IconButton.tsx";
import { isImeKey } from "../../../ui/shortcuts/keyCombos.ts";
import { htmlReader } from "../../paste/htmlReader.ts";
import { isTouchFirst } from "../../shell/touchFirst.ts";
import { leaveTable } from "./leaveTable.ts";
import { TableRow, useSteadyActions } from "./TableRow.tsx";
import {
  addColumn,
  addRow,
  type CellPlace,
  type Cells,
  cellAfterKey,
  deleteColumn,
  deleteRow,
  layCells,
  setCell,
} from "./tableEdits.ts";
import { useLineKeys } from "./useLineKeys.ts";
import "./tableBlock.css";

/** The column under an element of the table. */
function columnOf(target: EventTarget): number | null {
  // Starts at whatever part of the cell was hit, such as a link or a button, and climbs to the
  // element that carries the column. Outside a cell the result is null, which hides the delete
  // button of the column.
  const cell = target instanceof Element ? target.closest<HTMLElement>("[data-column]") : null;
  return cell ? Number(cell.dataset.column) : null;
}

export function TableBlock({ block, onUpdate }: BlockKindProps<TableRecord>) {
  const { rows, headerRow = false, headerColumn = false } = block;
  const table = useRef<HTMLTableElement>(null);
  /** Where the caret goes once the table is drawn with other rows or columns. */
  const wish = useRef<CellPlace | null>(null);
  const [hoveredColumn, setHoveredColumn] = useState<number | null>(null);
  const { rowKeys, columnKeys } = useLineKeys(rows);
  const width = columnKeys.length;
  // The change is applied to the rows of the record at that time, not to those of this drawing, so
  // edits made in quick succession build on each other.
  const edit = (change: (rows: Cells) => Cells) =>
    onUpdate((current) => ({ ...current, rows: change(current.rows) }));

  function focusCell({ row, column }: CellPlace): boolean {
    // Finds the field by the place written in its data-cell. A place outside the table, such as
    // "-1:0", matches nothing, and the false tells the caller so.
    const cell = table.current?.querySelector<HTMLTextAreaElement>(`[data-cell="${row}:${column}"]`);
    if (!cell) return false;
    cell.focus();
    cell.setSelectionRange(cell.value.length, cell.value.length);
    return true;
  }
  // Without a dependency list this runs after every drawing. The wish is dropped only once its
  // cell was found, so a drawing that comes before the new rows does not lose it.
  useEffect(() => {
    if (wish.current && focusCell(wish.current)) wish.current = null;
  });

  function onCellKey(event: KeyboardEvent<HTMLTextAreaElement>, from: CellPlace): void {
    // Undo, search and the like are for the workspace.
    if (event.ctrlKey || event.metaKey || event.altKey) return;
    // Other keys never split, merge or delete the block around a table.
    event.stopPropagation();
    // While an input method composes, Enter or an arrow belongs to its choice of words and must
    // not move the caret to another cell.
    if (isImeKey(event.nativeEvent)) return;
    const { selectionStart, selectionEnd, value } = event.currentTarget;
    const next = cellAfterKey(rows, from, {
      key: event.key,
      shiftKey: event.shiftKey,
      start: selectionStart,
      end: selectionEnd,
      length: value.length,
    });
    // Undefined leaves the key to the browser, so it must return before preventDefault; null is
    // used up and goes no further than the next check.
    if (next === undefined) return;
    event.preventDefault();
    // What is left after this line is a place with no cell. In a table of two rows, Tab in the
    // last cell gives row 2: a row is added and the wish focuses it. ArrowDown there gives row 2
    // as well, but leaves the table.
    if (!next || focusCell(next)) return;
    if (event.key.startsWith("Arrow")) {
      leaveTable(event.currentTarget, next.row < 0 ? "up" : "down");
      return;
    }
    wish.current = next;
    edit(addRow);
  }

  function pasteCells(field: HTMLTextAreaElement, place: CellPlace, cells: Cells): void {
    // Counts cells over all rows: a single tab is two empty cells and is laid over the table,
    // while one cell goes in at the selection.
    if (cells.flat().length > 1) {
      // The row under the caret may not be known again by what it says now.
      if (field === document.activeElement) wish.current = place;
      edit((current) => layCells(current, place, cells));
      return;
    }
    // One cell is text like any other.
    field.setRangeText(cells[0]?.[0] ?? "", field.selectionStart, field.selectionEnd, "end");
    // setRangeText changes the field without an input event, so the new text has to be written to
    // the record here.
    edit((current) => setCell(current, place, field.value));
  }

  /** The button that took cells away goes with them, or stands at others: the caret goes on beside the gap. */
  const writeNear = (place: CellPlace) => {
    // On touch devices focus would bring up the keyboard after a mere deletion.
    if (!isTouchFirst()) wish.current = place;
  };

  const actions = useSteadyActions({
    write: (place, text) => edit((current) => setCell(current, place, text)),
    press: onCellKey,
    paste(event, place) {
      // The field is taken out now because currentTarget is no longer set once the handler is
      // done, and the paste may finish later.
      const { clipboardData, currentTarget: field } = event;
      // The clipboard can be read only during the event, so both forms are fetched before anything
      // waits.
      const [text, html] = [clipboardData.getData("text/plain"), clipboardData.getData("text/html")];
      const reader = htmlReader.part;
      const cells = reader ? reader.readClippedCells(text, html) : null;
      // A paste right after the page was opened waits for the code that tells cells from text.
      if (!cells && (reader || !/[\t\r\n]/.test(text))) return;
      // Has to happen before the wait below, as the browser would otherwise have put in the raw
      // text by then.
      event.preventDefault();
      if (cells) pasteCells(field, place, cells);
      else {
        // If loading or reading fails, or finds no cells, the text goes in as one cell, so the
        // held back paste is not lost.
        const read = async () => (await htmlReader.fetch()).readClippedCells(text, html);
        void read()
          .catch(() => null)
          .then((found) => pasteCells(field, place, found ?? [[text]]));
      }
    },
    deleteRow(row) {
      // Rows still has the old count here: of three rows, deleting the last (2) gives min(2, 1) =
      // 1, the new last row; deleting row 0 stays at 0, where the next one moves up.
      writeNear({ row: Math.min(row, rows.length - 2), column: 0 });
      edit((current) => deleteRow(current, row));
    },
    deleteColumn(column) {
      // The index would otherwise stand for the column that moves into the gap.
      setHoveredColumn(null);
      writeNear({ row: 0, column: Math.min(column, width - 2) });
      edit((current) => deleteColumn(current, column));
    },
  });

  return (
    <div className="table-block" onPointerLeave={() => setHoveredColumn(null)}>
      <div className="table-options">
        <Checkbox
          label="Header row"
          checked={headerRow}
          onChange={(isOn) => onUpdate((current) => ({ ...current, headerRow: isOn }))}
        />
        <Checkbox
          label="Header column"
          checked={headerColumn}
          onChange={(isOn) => onUpdate((current) => ({ ...current, headerColumn: isOn }))}
        />
      </div>
      <div className="table-scroller">
        <div className="table-frame">
          <table
            ref={table}
            onPointerOver={(event) => setHoveredColumn(columnOf(event.target))}
            onFocus={(event) => setHoveredColumn(columnOf(event.target))}
          >
            <tbody>
              {rows.map((cells, row) => (
                <TableRow
                  key={rowKeys[row]}
                  cells={cells}
                  row={row}
                  columnKeys={columnKeys}
                  isHeader={headerRow && row === 0}
                  hasHeaderCell={headerColumn}
                  canDelete={rows.length > 1}
                  deletableColumn={row === 0 && width > 1 ? hoveredColumn : null}
                  actions={actions}
                />
              ))}
            </tbody>
          </table>
        </div>
      </div>
      <IconButton
        className="table-add of-column"
        icon={Plus}
        size={14}
        label="Add a column"
        onClick={() => edit(addColumn)}
      />
      <IconButton
        className="table-add of-row"
        icon={Plus}
        size={14}
        label="Add a row"
        onClick={() => edit(addRow)}
      />
    </div>
  );
}
