/*
 * Draws one database block and holds the state that its parts share: the search text, whether the
 * filter menu is open, and the table's selection. The stored block passes through useOwnView, what
 * comes out feeds useDatabaseView, and the resulting view object goes to the title row, the
 * toolbar, the chosen layout and the CSV helpers. The file input for imports is mounted here and
 * not in the menu, since the menu is told to close before the import starts and would take the
 * input with it.
 */
import { type ComponentType, type MouseEvent, useEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import type { DatabaseLayout } from "../../model/records.ts";
import { Button } from "../../ui/Button.tsx";
import { returnFocus } from "../../ui/focus.ts";
import { lazyPart } from "../../ui/lazyPart.tsx";
import { TableLayout } from "../table/TableLayout.tsx";
import { type TableState, useTableState } from "../table/useTableState.ts";
import { CsvFileInput, downloadCsv } from "./CsvFileInput.tsx";
import { DatabaseMenu } from "./DatabaseMenu.tsx";
import type { DatabaseBlockViewProps, LayoutProps } from "./databaseView.ts";
import { TitleRow } from "./TitleRow.tsx";
import { Toolbar } from "./Toolbar.tsx";
import { watchTouchDrag } from "./touchDrag.ts";
import { useDatabaseView } from "./useDatabaseView.tsx";
import { useDragScroll } from "./useDragScroll.ts";
import { useOwnView } from "./useOwnView.ts";
import { ViewTabs } from "./ViewTabs.tsx";
import "./databaseView.css";

/** Their code comes when a view first shows one; whatever none of them claims is a table. */
const layouts = new Map<DatabaseLayout, ComponentType<LayoutProps>>([
  ["board", lazyPart(() => import("../layouts/board/BoardLayout.tsx").then((file) => file.BoardLayout))],
  ["list", lazyPart(() => import("../layouts/ListLayout.tsx").then((file) => file.ListLayout))],
  ["gallery", lazyPart(() => import("../layouts/GalleryLayout.tsx").then((file) => file.GalleryLayout))],
  [
    "calendar",
    lazyPart(() => import("../layouts/calendar/CalendarLayout.tsx").then((file) => file.CalendarLayout)),
  ],
  ["chart", lazyPart(() => import("../layouts/chart/ChartLayout.tsx").then((file) => file.ChartLayout))],
]);
/**
 * The toolbar takes this button as a child, outside the board layout, so it needs a lazy part of
 * its own: a plain import would load board code for every database.
 */
const BoardGroupButton = lazyPart(() =>
  import("../layouts/board/BoardGroupButton.tsx").then((file) => file.BoardGroupButton),
);

/** A database on its page: its name and views, what finds and adds rows, and the rows in the chosen layout. */
export function DatabaseBlockView({ block: stored, onUpdate, onRemove, linkedFrom }: DatabaseBlockViewProps) {
  const section = useRef<HTMLElement>(null);
  // From here on `block` and `update` stand in for the props. A part that took `stored` or
  // `onUpdate` instead would pass by whatever useOwnView keeps apart.
  const { block, update, read, onFocus } = useOwnView(section, stored, onUpdate);
  const [search, setSearch] = useState("");
  // Held here because two parts open the same menu: the filter button in the toolbar, and the
  // table through onShowFilters.
  const [isFilterMenuOpen, setFilterMenuOpen] = useState(false);
  // The selection bar and the table have to see the same selection, so it is held above both.
  const table = useTableState();
  const { view, addRowAtEnd } = useDatabaseView({ block, onUpdate: update }, search, table);
  const layout = useRef<HTMLDivElement>(null);
  const csvInput = useRef<HTMLInputElement>(null);
  useDragScroll(layout, view.draggedRowId !== null, view.dragRow);
  // The section is drawn in every case, so the ref is set by the time the effect runs. What
  // watchTouchDrag returns becomes the effect's cleanup.
  useEffect(() => (section.current ? watchTouchDrag(section.current) : undefined), []);
  const Layout = layouts.get(block.view);
  // A linked chart that is not being edited loses its bar and its item count but keeps the title
  // row, which holds the toggle that brings them back.
  const isPlainChart = linkedFrom !== undefined && block.view === "chart" && !linkedFrom.editing;

  return (
    <section ref={section} onFocus={onFocus} className="database-view" data-plain={isPlainChart || undefined}>
      <CsvFileInput view={view} ref={csvInput} />
      <TitleRow
        view={view}
        linkedFrom={linkedFrom}
        renderMenu={(close) => (
          <DatabaseMenu
            view={view}
            isLinked={linkedFrom !== undefined}
            onImport={() => csvInput.current?.click()}
            onExport={() => downloadCsv(view)}
            onRemove={onRemove}
            onClose={close}
          />
        )}
      />
      {!isPlainChart && (
        <div className="database-bar">
          {!linkedFrom && <ViewTabs view={view} onRead={read} />}
          <Toolbar
            view={view}
            search={search}
            onSearch={setSearch}
            isFilterMenuOpen={isFilterMenuOpen}
            onFilterMenu={setFilterMenuOpen}
          >
            {block.view === "board" && <BoardGroupButton view={view} />}
          </Toolbar>
        </div>
      )}
      <SelectionBar view={view} table={table} />
      <div ref={layout}>
        {Layout ? (
          <Layout view={view} />
        ) : (
          <TableLayout
            view={view}
            table={table}
            onAddRow={addRowAtEnd}
            onShowFilters={() => setFilterMenuOpen(true)}
          />
        )}
      </div>
      {!isPlainChart && <ItemCount view={view} />}
    </section>
  );
}

/**
 * Shows how many selected rows still exist and what can be done with them. Of three selected ids
 * with one row deleted elsewhere, the label says 2, while Delete still hands over the whole set of
 * three.
 */
function SelectionBar({ view, table }: LayoutProps & { table: TableState }) {
  const { selectedIds, select } = table;
  // Others may have deleted some of them.
  const count = selectedIds.size && view.block.rows.filter(({ id }) => selectedIds.has(id)).length;
  // Ends both cases: nothing is selected, or every selected row is gone.
  if (count === 0) return null;
  /** The bar goes with the selection: the keyboard is led back to where rows are selected. */
  const end =
    (act: () => void) =>
    ({ currentTarget }: MouseEvent) => {
      // Has to be looked up before the act: once the bar is removed, the button is cut off from
      // the database and closest() would find nothing.
      const database = currentTarget.closest(".database-view");
      // Commits the change at once, so that the query below sees the rows as they are afterwards.
      // Without it the focus could go to a checkbox that is about to vanish.
      flushSync(act);
      returnFocus(database?.querySelector(".row-select") ?? null);
    };
  return (
    <div role="toolbar" aria-label="Selected rows" className="selected-rows">
      <span>{`${count} selected`}</span>
      <Button variant="danger" onClick={end(() => view.removeRows(selectedIds))}>
        Delete
      </Button>
      <Button variant="quiet" data-navigates="" onClick={end(() => select([]))}>
        Clear
      </Button>
    </div>
  );
}

/**
 * Counts against all rows of the block, so both search and filters show up as a difference: 12
 * rows with 3 left read "3 of 12 items", and with all left "12 items".
 */
function ItemCount({ view: { block, filteredRows } }: LayoutProps) {
  const [total, shown] = [block.rows.length, filteredRows.length];
  if (total === 0) return null;
  const all = total === 1 ? "1 item" : `${total} items`;
  return <p className="item-count">{shown === total ? all : `${shown} of ${total} items`}</p>;
}
