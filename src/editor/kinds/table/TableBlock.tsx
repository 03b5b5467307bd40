import { Plus, X } from "lucide-react";
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import type { TableBlock as TableRecord } from "../../../model/records.ts";
import { Checkbox } from "../../../ui/fields/Switch.tsx";
import { IconButton } from "../../../ui/IconButton.tsx";
import { isImeKey } from "../../../ui/shortcuts/keyCombos.ts";
import type { BlockKindProps } from "../../contract.ts";
import { TableCell } from "./TableCell.tsx";
import {
  addColumn,
  addRow,
  type CellPlace,
  type Cells,
  cellAfterKey,
  deleteColumn,
  deleteRow,
  setCell,
  tableWidth,
} from "./tableEdits.ts";
import "./tableBlock.css";

/** The column under an element of the table. */
function columnOf(target: EventTarget): number | null {
  const cell = target instanceof Element ? target.closest<HTMLElement>("[data-column]") : null;
  return cell ? Number(cell.dataset.column) : null;
}

export function TableBlock({ block, onUpdate }: BlockKindProps<TableRecord>) {
  const { rows, headerRow = false, headerColumn = false } = block;
  const table = useRef<HTMLTableElement>(null);
  /** Where the caret goes once a new row is drawn. */
  const wish = useRef<CellPlace | null>(null);
  const [hoveredColumn, setHoveredColumn] = useState<number | null>(null);
  const width = tableWidth(rows);
  const edit = (change: (rows: Cells) => string[][]) =>
    onUpdate((current) => ({ ...current, rows: change(current.rows) }));

  function focusCell({ row, column }: CellPlace): boolean {
    const cell = table.current?.querySelector<HTMLTextAreaElement>(`[data-cell="${row}:${column}"]`);
    if (!cell) return false;
    cell.focus();
    cell.setSelectionRange(cell.value.length, cell.value.length);
    return true;
  }
  useEffect(() => {
    if (wish.current && focusCell(wish.current)) wish.current = null;
  });

  function onCellKey(event: KeyboardEvent<HTMLTextAreaElement>, from: CellPlace): void {
    // Keys in a table never split, merge or delete the block around it.
    event.stopPropagation();
    if (isImeKey(event.nativeEvent) || event.ctrlKey || event.metaKey || event.altKey) return;
    const { selectionStart, selectionEnd, value } = event.currentTarget;
    const next = cellAfterKey(rows, from, {
      key: event.key,
      shiftKey: event.shiftKey,
      start: selectionStart,
      end: selectionEnd,
      length: value.length,
    });
    if (next === undefined) return;
    event.preventDefault();
    if (!next || focusCell(next)) return;
    wish.current = next;
    edit(addRow);
  }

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
            style={{ inlineSize: width * 160 }}
            onPointerOver={(event) => setHoveredColumn(columnOf(event.target))}
          >
            <tbody>
              {rows.map((cells, row) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: rows have no identity but their place
                <tr key={row}>
                  {Array.from({ length: width }, (_cell, column) => (
                    <TableCell
                      // biome-ignore lint/suspicious/noArrayIndexKey: nor have columns
                      key={column}
                      place={{ row, column }}
                      value={cells[column] ?? ""}
                      isHeader={(headerRow && row === 0) || (headerColumn && column === 0)}
                      onChange={(text) => edit((current) => setCell(current, { row, column }, text))}
                      onKeyDown={(event) => onCellKey(event, { row, column })}
                    >
                      {row === 0 && width > 1 && column === hoveredColumn && (
                        <IconButton
                          className="table-delete of-column"
                          icon={X}
                          size={12}
                          label="Delete column"
                          onClick={() => {
                            setHoveredColumn(null);
                            edit((current) => deleteColumn(current, column));
                          }}
                        />
                      )}
                      {column === width - 1 && rows.length > 1 && (
                        <IconButton
                          className="table-delete of-row"
                          icon={X}
                          size={12}
                          label="Delete row"
                          onClick={() => edit((current) => deleteRow(current, row))}
                        />
                      )}
                    </TableCell>
                  ))}
                </tr>
              ))}
            </tbody>
          </table>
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
      </div>
    </div>
  );
}
