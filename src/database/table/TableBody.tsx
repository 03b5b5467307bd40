import { Plus } from "lucide-react";
import { Fragment, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { isSameList } from "../../model/merge/mergeLists.ts";
import type { Column } from "../../model/records.ts";
import { isImeKey, isPlainKey } from "../../ui/shortcuts/keyCombos.ts";
import { useKept } from "../../ui/useKept.ts";
import { cellForGroupKey, groupLabel, type TableGroup } from "../engine/rows/grouping.ts";
import type { LayoutProps } from "../views/databaseView.ts";
import { useUndoSteps } from "../views/useUndoSteps.ts";
import { type CellRange, cellFurtherOn, clearRange, rangeBetween } from "./cellRange.ts";
import type { DrawnGroup } from "./drawnGroups.ts";
import { startFillDrag } from "./fillCells.ts";
import { GroupTitle } from "./GroupTitle.tsx";
import { idsBetween } from "./idsBetween.ts";
import { NextTitle } from "./NextTitle.tsx";
import { TableLine } from "./TableLine.tsx";
import { findCell, leavesRow, showCell } from "./tableCells.ts";
import { handleTableKey } from "./tableKeys.ts";
import { useCellClipboard } from "./useCellClipboard.ts";
import { useFarRows } from "./useFarRows.ts";
import { useHoveredRow } from "./useHoveredRow.ts";
import { useRangePress } from "./useRangePress.ts";
import { useRowDrag } from "./useRowDrag.ts";
import { useKeyboardInGroups } from "./useTableGroups.ts";
import type { TableState } from "./useTableState.ts";

interface TableBodyProps extends LayoutProps {
  table: TableState;
  groups: readonly TableGroup[];
  drawnGroups: readonly DrawnGroup[];
  /** What the rows are grouped by. */
  property?: Column;
  frozen: readonly number[];
  onAddRow(): void;
}

const noCells: CellRange = { rowIds: [], columnIds: [] };

/** The rows, group by group, and the line that adds one. */
export function TableBody({ view, table, groups, drawnGroups, property, frozen, onAddRow }: TableBodyProps) {
  const { block, visibleColumns: columns } = view;
  const body = useRef<HTMLTableSectionElement>(null);
  const [fillTarget, setFillTarget] = useState<string | null>(null);
  const drag = useRowDrag(view);
  const rangePress = useRangePress(table);
  const asStep = useUndoSteps();
  useHoveredRow(body);
  useFarRows(body);
  useKeyboardInGroups(body, groups, table);

  const isOpen = ({ key }: TableGroup) => key === null || !table.collapsedGroups.has(key);
  const idsIn = (some: readonly TableGroup[]) => [
    ...new Set(some.filter(isOpen).flatMap(({ rows }) => rows.map(({ id }) => id))),
  ];
  const drawnRowIds = idsIn(drawnGroups);
  const { activeCell, range } = table;
  const drawn = { rowIds: drawnRowIds, columnIds: columns.map(({ id }) => id) };
  // All cells are more than those that are drawn.
  const isAll = range !== null && !drawnRowIds.includes(range.end.rowId);
  const reach = isAll ? { ...drawn, rowIds: idsIn(groups) } : drawn;
  const { start, end } = range ?? { start: activeCell, end: activeCell };
  const selected = start && end ? rangeBetween(reach, start, end) : noCells;
  useCellClipboard(body, { view, table, selected, allRowIds: () => idsIn(groups) });

  // A row that stands in several groups is named in the first.
  const isEdited = ({ id }: { id: string }) => id === table.editedTitleId;
  const editedIn = drawnGroups.find((group) => isOpen(group) && group.rows.some(isEdited))?.key;

  const filledRowIds = activeCell && fillTarget && idsBetween(drawnRowIds, activeCell.rowId, fillTarget);
  const markedRowIds = new Set(filledRowIds || (range ? selected.rowIds : []));
  const markedColumnIds = useKept(selected.columnIds, isSameList);
  const keepsOrder = block.sort ? "sort" : property ? "group" : undefined;

  return (
    <tbody
      ref={body}
      {...drag.drop}
      {...rangePress}
      onBlur={(event) => leavesRow(event) && table.setHasFocus(false)}
      onKeyDown={(event) =>
        handleTableKey(event, {
          insertRowBelow: view.insertRowBelow,
          showRow: view.showRow,
          removeRow: (rowId) => view.removeRows(new Set([rowId])),
          editTitle: table.editTitle,
          ...(!keepsOrder && { moveRow: view.moveRow }),
          drawMore: () => {
            // Nothing follows the very last row, also when those before it are not drawn.
            if (drawnRowIds.at(-1) === idsIn(groups).at(-1)) return;
            const button = body.current?.closest(".database-table")?.querySelector<HTMLElement>(".load-more");
            if (button) flushSync(() => button.click());
          },
          clearCells: () => asStep(() => view.change((latest) => clearRange(latest, selected))),
          selectAll: () => {
            const [rowId = "", lastRowId = ""] = [drawnRowIds[0], idsIn(groups).at(-1)];
            const [columnId = "", lastColumnId = ""] = [columns[0]?.id, columns.at(-1)?.id];
            // Where the keyboard is, what is typed next replaces that cell.
            if (activeCell) findCell(body.current, activeCell)?.focus({ preventScroll: true });
            table.selectRange({ rowId, columnId }, { rowId: lastRowId, columnId: lastColumnId });
          },
          extendRange: (step) => {
            if (!start || !end) return;
            const next = cellFurtherOn(drawn, end, step);
            table.selectRange(start, next);
            const corner = findCell(body.current, next);
            if (corner) showCell(corner);
          },
          endRange: () => {
            table.endRange();
            return range !== null;
          },
        })
      }
    >
      {drawnGroups.map(({ key, rows, count }) => (
        <Fragment key={key}>
          {property && key !== null && (
            <GroupTitle
              column={property}
              groupKey={key}
              label={groupLabel(property, key, view.databases, view.people)}
              count={count}
              isCollapsed={table.collapsedGroups.has(key)}
              columnCount={columns.length + 2}
              onToggle={() => table.toggleGroup(key)}
              onAdd={() => view.addRow({ [property.id]: cellForGroupKey(property, key) }, true)}
            />
          )}
          {(key === null || !table.collapsedGroups.has(key)) &&
            rows.map((row) => (
              <TableLine
                key={row.id}
                view={view}
                table={table}
                row={row}
                columns={columns}
                results={columns.map((column) => view.cellOf(row, column))}
                frozen={frozen}
                openMode={block.openIn ?? "side"}
                isSelected={table.selectedIds.has(row.id)}
                isEdited={key === editedIn && isEdited(row)}
                activeColumnId={activeCell?.rowId === row.id ? activeCell.columnId : undefined}
                markedColumnIds={markedRowIds.has(row.id) ? markedColumnIds : undefined}
                keepsOrder={keepsOrder}
                isDragged={view.draggedRowId === row.id}
                dropSide={drag.dropSide(row.id)}
                {...drag.handle}
                onFill={(event, source, column) =>
                  startFillDrag(event, {
                    view,
                    drawnIds: drawnRowIds,
                    row: source,
                    column,
                    onTarget: setFillTarget,
                  })
                }
              />
            ))}
        </Fragment>
      ))}
      <tr className="new-row">
        <td className="row-grip" data-frozen={frozen.length > 0 || undefined} />
        <td colSpan={columns.length + 1}>
          <button
            type="button"
            onClick={onAddRow}
            onKeyDown={(event) => {
              // The letter goes into the title of the new row, which has the focus by then.
              const isLetter = event.key.length === 1 && event.key !== " " && isPlainKey(event);
              if (isLetter && !isImeKey(event.nativeEvent)) onAddRow();
            }}
          >
            <span>
              <Plus size={15} />
              New page
            </span>
          </button>
          <NextTitle onBegin={onAddRow} onEnter={onAddRow} />
        </td>
      </tr>
    </tbody>
  );
}
