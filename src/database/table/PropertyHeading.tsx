import { ArrowDown, ArrowUp, ChevronDown } from "lucide-react";
import { type CSSProperties, type DragEvent, type KeyboardEvent, useId, useRef } from "react";
import type { Column } from "../../model/records.ts";
import { isPlainKey } from "../../ui/shortcuts/keyCombos.ts";
import { propertyTypeIcon } from "../cells/propertyTypeIcon.ts";
import { showsFigures } from "../cells/showsFigures.ts";
import { PropertyMenu } from "../properties/PropertyMenu.tsx";
import { changeProperty } from "../properties/propertyHost.ts";
import type { LayoutProps } from "../views/databaseView.ts";
import { carryingStep, stepAlongLine } from "../views/lineKeys.ts";
import { startColumnResize } from "./startColumnResize.ts";
import { columnWidth, resizedWidths } from "./tableWidths.ts";
import { moveProperty } from "./usePropertyDrag.ts";
import type { TableState } from "./useTableState.ts";

const keyStep = 16;

interface PropertyHeadingProps extends LayoutProps {
  table: TableState;
  column: Column;
  /** Where it stays while the table scrolls sideways; absent when it scrolls along. */
  frozenAt?: number;
  isDragged: boolean;
  dropSide?: "before" | "after";
  onDragStart(event: DragEvent): void;
  onDragEnd(): void;
  onDragOver(event: DragEvent): void;
  onShowFilters(): void;
}

/** The name of a property over its cells: opens its menu, is dragged to another place, and made wider. */
export function PropertyHeading({
  view,
  table,
  column,
  frozenAt,
  isDragged,
  dropSide,
  onDragStart,
  onDragEnd,
  onDragOver,
  onShowFilters,
}: PropertyHeadingProps) {
  const { block, visibleColumns, change } = view;
  const button = useRef<HTMLButtonElement>(null);
  const nameId = useId();
  const isTitle = column.id === block.columns[0]?.id;
  const sort = block.sort?.columnId === column.id ? block.sort.direction : undefined;
  const isOpen = table.openAt?.part === "menu" && table.openAt.columnId === column.id;
  const Icon = propertyTypeIcon(column.type);
  const SortIcon = sort === "asc" ? ArrowUp : sort === "desc" ? ArrowDown : ChevronDown;
  const close = () => table.setOpenAt(null);

  const setWidth = (width: number) => changeProperty(view, column.id, (current) => ({ ...current, width }));
  const resizeByKey = (event: KeyboardEvent<HTMLElement>) => {
    const step = isPlainKey(event) ? stepAlongLine(event) : 0;
    if (step === 0) return;
    event.preventDefault();
    setWidth(resizedWidths(visibleColumns, column, step * keyStep).column);
  };
  const carryByKey = (event: KeyboardEvent<HTMLElement>) => {
    const step = carryingStep(event);
    const neighbour = step !== 0 && visibleColumns[visibleColumns.indexOf(column) + step];
    if (!neighbour) return;
    event.preventDefault();
    change((latest) => moveProperty(latest, column.id, { id: neighbour.id, after: step === 1 }));
  };
  const style: CSSProperties = {
    inlineSize: columnWidth(column),
    insetInlineStart: frozenAt,
    // Of two frozen headings the first lies over the second: its border is pulled from both sides.
    zIndex: frozenAt === undefined ? undefined : 2 + visibleColumns.length - visibleColumns.indexOf(column),
  };

  return (
    <th
      scope="col"
      aria-labelledby={nameId}
      style={style}
      data-live-col={column.id}
      data-frozen={frozenAt === undefined ? undefined : true}
      data-dragged={isDragged || undefined}
      data-drop={dropSide}
      aria-sort={sort === "asc" ? "ascending" : sort === "desc" ? "descending" : "none"}
      onDragOver={onDragOver}
    >
      <button
        ref={button}
        type="button"
        className="property-heading"
        data-figures={showsFigures(view, column) || undefined}
        data-tip={
          isTitle
            ? "Edit, sort, or remove this property"
            : "Edit, sort, or remove this property. Drag to reorder"
        }
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        draggable={!isTitle}
        onDragStart={onDragStart}
        onDragEnd={onDragEnd}
        onKeyDown={carryByKey}
        onClick={() => table.setOpenAt(isOpen ? null : { columnId: column.id, part: "menu" })}
      >
        {Icon && <Icon size={15} />}
        <span id={nameId} dir={column.name ? "auto" : undefined}>
          {column.name || "Untitled"}
        </span>
        <SortIcon size={13} data-sorted={sort ? true : undefined} />
      </button>
      <div
        role="separator"
        aria-orientation="vertical"
        aria-label={`Resize ${column.name || "property"}`}
        aria-valuenow={columnWidth(column)}
        tabIndex={0}
        data-tip="Drag to resize"
        className="column-resize"
        onPointerDown={(event) => startColumnResize(event, visibleColumns, column, setWidth)}
        onKeyDown={resizeByKey}
      />
      {isOpen && (
        <PropertyMenu
          view={view}
          column={column}
          anchorRef={table.openAt?.anchorRef ?? button}
          onOpenPanel={() => table.setOpenAt({ columnId: column.id, part: "panel" })}
          onShowFilters={onShowFilters}
          onClose={close}
        />
      )}
    </th>
  );
}
