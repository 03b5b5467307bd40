import { Square, SquareCheck } from "lucide-react";
import { type CSSProperties, useEffect, useEffectEvent, useRef } from "react";
import { IconButton } from "../../ui/IconButton.tsx";
import { groupingProperty, type TableGroup } from "../engine/rows/grouping.ts";
import { AddPropertyMenu } from "../properties/AddPropertyMenu.tsx";
import { PropertyPanel } from "../properties/PropertyPanel.tsx";
import type { LayoutProps } from "../views/databaseView.ts";
import { CalculationCell } from "./CalculationCell.tsx";
import { drawnGroups } from "./drawnGroups.ts";
import { loneField } from "./loneField.ts";
import { PropertyHeading } from "./PropertyHeading.tsx";
import { StuckHeadings } from "./StuckHeadings.tsx";
import { TableBody } from "./TableBody.tsx";
import { tableWidth } from "./tableWidths.ts";
import { useFrozenOffsets } from "./useFrozenOffsets.ts";
import { usePropertyDrag } from "./usePropertyDrag.ts";
import { useTableGroups } from "./useTableGroups.ts";
import type { TableState } from "./useTableState.ts";
import "./table.css";

export interface TableLayoutProps extends LayoutProps {
  table: TableState;
  /** Adds a row behind all others and writes its title. */
  onAddRow(): void;
  /** Opens the menu of the filters. */
  onShowFilters(): void;
}

const countRows = (groups: readonly TableGroup[]) => groups.reduce((sum, { rows }) => sum + rows.length, 0);

/** The rows as lines and the properties as columns, edited like a spreadsheet. */
export function TableLayout({ view, table, onAddRow, onShowFilters }: TableLayoutProps) {
  const { block, visibleColumns: columns, rowLimit } = view;
  const frame = useRef<HTMLDivElement>(null);
  const frozen = useFrozenOffsets(frame, view);
  const groups = useTableGroups(view, table);
  const drawn = drawnGroups(groups, table.collapsedGroups, rowLimit, table.addedIds);
  const beyondLimit = countRows(groups) - countRows(drawn);
  const close = useEffectEvent(table.close);
  useEffect(() => () => close(), []);
  const { drop, dragOf } = usePropertyDrag(view);
  const frozenGrip = frozen.length > 0 || undefined;
  const lastFrozen = frozen.length - 1;
  const style = {
    inlineSize: tableWidth(columns),
    // What the focus moves to does not stay under the frozen columns.
    "--frozen-width": `${(frozen[lastFrozen] ?? 0) + (columns[lastFrozen]?.width ?? 0)}px`,
  } as CSSProperties;

  return (
    <form className="database-table" {...loneField}>
      <StuckHeadings
        view={view}
        frozen={frozen}
        onOpen={(columnId, anchorRef) => table.setOpenAt({ columnId, part: "menu", anchorRef })}
      />
      <div ref={frame} className="database-table-scroll" {...drop}>
        <table style={style}>
          <thead>
            <tr>
              <th className="row-grip" data-frozen={frozenGrip}>
                <SelectAll view={view} table={table} />
              </th>
              {columns.map((column, index) => (
                <PropertyHeading
                  key={column.id}
                  view={view}
                  table={table}
                  column={column}
                  frozenAt={frozen[index]}
                  onShowFilters={onShowFilters}
                  {...dragOf(column)}
                />
              ))}
              <th className="add-property">
                <AddPropertyMenu onAdd={(type, name) => view.addProperty(type, undefined, name)} />
              </th>
            </tr>
          </thead>
          <TableBody
            view={view}
            table={table}
            groups={groups}
            drawnGroups={drawn}
            property={groupingProperty(block)}
            frozen={frozen}
            onAddRow={onAddRow}
          />
          <tfoot>
            <tr>
              <td className="row-grip" data-frozen={frozenGrip} />
              {columns.map((column, index) => (
                <CalculationCell
                  key={column.id}
                  view={view}
                  table={table}
                  column={column}
                  frozenAt={frozen[index]}
                />
              ))}
              <td />
            </tr>
          </tfoot>
        </table>
      </div>
      {view.loadMoreButton(rowLimit + beyondLimit)}
      <OpenPanel view={view} table={table} />
    </form>
  );
}

function SelectAll({ view: { filteredRows }, table }: LayoutProps & { table: TableState }) {
  const { selectedIds, select } = table;
  const isAll = filteredRows.length > 0 && filteredRows.every(({ id }) => selectedIds.has(id));
  const isTicked = selectedIds.size > 0 && selectedIds.size === filteredRows.length;
  return (
    <IconButton
      icon={isTicked ? SquareCheck : Square}
      size={15}
      label={isAll ? "Deselect all" : "Select all"}
      className="row-select"
      aria-pressed={isAll}
      onClick={() => select(isAll ? [] : filteredRows.map(({ id }) => id))}
    />
  );
}

function OpenPanel({ view, table: { openAt, setOpenAt } }: LayoutProps & { table: TableState }) {
  const { columns } = view.block;
  const column = openAt?.part === "panel" && columns.find(({ id }) => id === openAt.columnId);
  if (!column) return null;
  return (
    <PropertyPanel
      view={view}
      column={column}
      canDelete={columns.length > 1 && column !== columns[0]}
      onBack={() => setOpenAt({ columnId: column.id, part: "menu" })}
      onClose={() => setOpenAt(null)}
    />
  );
}
