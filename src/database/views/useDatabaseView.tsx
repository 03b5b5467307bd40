/*
 * Gathers what the layouts of a database draw from and the changes they can make. On a render, the
 * block, the other databases, the people and the day become cells, the cells become a filtered and
 * sorted list of rows, and a count says how many of these to draw now. Edits go the other way, as
 * functions that get the latest block and return the next one. While a row is written in, a held
 * list of places goes into the arranging, and it is dropped once another row or none is written
 * in.
 */
import { useMemo, useState, useSyncExternalStore } from "react";
import { shownProperties } from "../../model/blocks/savedViews.ts";
import { defaultRowCells } from "../../model/constructors.ts";
import { newId } from "../../model/ids.ts";
import { isSameList } from "../../model/merge/mergeLists.ts";
import { followPeople, getPeople } from "../../model/people.ts";
import type { DatabaseBlock, Row } from "../../model/records.ts";
import { useDatabaseEditing, useDatabaseIndex, useRowOpen } from "../../seams/workspaceContexts.ts";
import { useToday } from "../../ui/clock.ts";
import { useKept } from "../../ui/useKept.ts";
import { databaseCells } from "../engine/computing/databaseCells.ts";
import { isWrittenType } from "../engine/properties/propertyTypes.ts";
import { createProperty, insertProperty } from "../engine/properties/schemaChanges.ts";
import { addRows, appendRows } from "../engine/rows/addRows.ts";
import { addOptionTo, addTagsOf, writeCells } from "../engine/rows/cellEdits.ts";
import { cellsOfGroup } from "../engine/rows/grouping.ts";
import { moveById } from "../engine/rows/moveById.ts";
import { defaultTemplateOf, insertRow, insertRowBelow, newRow } from "../engine/rows/newRow.ts";
import { removeRows } from "../engine/rows/rowEdits.ts";
import { stampRow } from "../engine/rows/stampRow.ts";
import { shownRows } from "../engine/views/shownRows.ts";
import { partFor, type TableState } from "../table/useTableState.ts";
import type { DatabaseBlockViewProps, DatabaseView } from "./databaseView.ts";
import { type HeldRows, keepPlaces } from "./heldRows.ts";
import { LoadMoreButton } from "./LoadMoreButton.tsx";
import { ownSignature } from "./ownSignature.ts";
import { useComputeAhead } from "./useComputeAhead.ts";
import { useDrawnRows } from "./useDrawnRows.ts";
import { onPaper, usePrinting } from "./usePrinting.ts";
import { useUndoSteps } from "./useUndoSteps.ts";

/** Formulas read the clock: another day makes other cells of the same rows. */
const cellsOn = (_day: string, ...database: Parameters<typeof databaseCells>) => databaseCells(...database);

/** How many rows a group shows at first, and how many more with each press. */
export const rowPageSize = 50;

/** Everything that the layouts of a database draw from and change it with. */
export function useDatabaseView(
  { block, onUpdate }: Pick<DatabaseBlockViewProps, "block" | "onUpdate">,
  search: string,
  table: TableState,
): { view: DatabaseView; addRowAtEnd(): void } {
  const databases = useDatabaseIndex();
  const people = useSyncExternalStore(followPeople, getPeople);
  const actions = useDatabaseEditing();
  const openRow = useRowOpen();
  const [rowLimit, setRowLimit] = useState(rowPageSize);
  const [draggedRowId, dragRow] = useState<string | null>(null);
  const [held, setHeld] = useState<HeldRows | null>(null);

  const isPrinted = usePrinting();
  const asStep = useUndoSteps();
  // Edits of cells get an undo step of their own; `change` and the edits of rows and properties go
  // straight to `onUpdate`.
  const editCells: typeof onUpdate = (edit) => asStep(() => onUpdate(edit));

  const cells = cellsOn(useToday(), block, databases, people);
  const { openAt } = table;
  // One that undo or somebody else took away was never left.
  const writtenRowId = block.rows.find(({ id }) => id === table.writtenRowId)?.id;
  useComputeAhead(cells, openAt?.part === "menu" ? openAt.columnId : undefined);
  // Setting state while rendering makes React render again before it draws, and the check for
  // `held` ends that after one round. A hold on a new row lasts only if the next render already
  // finds that row in the block and as the written one.
  if (held && held.rowId !== writtenRowId) setHeld(null);
  const arrange = () => shownRows(cells, search);
  const filteredRows = held ? keepPlaces(held, block.rows, arrange) : arrange();
  const drawnRows = useDrawnRows(rowLimit, block, search, filteredRows, writtenRowId !== undefined);

  // Without an `openRow` from the context this only ends what is active in the table. The
  // `template` key is left out unless it is true.
  const open = (rowId: string, template = false) => {
    table.activate(null);
    openRow?.({ blockId: block.id, rowId, mode: block.openIn ?? "side", ...(template && { template }) });
  };

  const makeRow = (database: DatabaseBlock, cells: Row["cells"], template = defaultTemplateOf(database)) =>
    newRow(database, cells, template, ownSignature());

  /** Puts a new row below another, or at the end, and writes its title there. */
  const writeNewRow = (above?: string) => {
    // With `above` third in the list, its index 2 gives place 3. If a search or filter hides
    // `above`, findIndex gives -1 and the new row is shown first.
    const place =
      above === undefined ? filteredRows.length : filteredRows.findIndex(({ id }) => id === above) + 1;
    // The row is made from the latest block, so its id is known only inside the edit. That is why
    // holding it and opening its title start here, too.
    onUpdate((latest) => {
      const row = makeRow(latest, above === undefined ? {} : cellsOfGroup(latest, above));
      const next = above === undefined ? insertRow(latest, row) : insertRowBelow(latest, row, above);
      // It is written where it was made, wherever its empty title would be sorted to.
      setHeld({ rowId: row.id, rows: next.rows, shown: filteredRows.toSpliced(place, 0, row) });
      table.noteAdded(row.id);
      table.editTitle(row.id);
      return next;
    });
  };

  // The lines of a table are drawn again when this list is another one.
  const shownColumns = useKept(shownProperties(block), isSameList);
  // Mapping makes a new list each time, so without the memo every render while printing would draw
  // all lines again.
  const visibleColumns = useMemo(
    () => (isPrinted ? shownColumns.map(onPaper) : shownColumns),
    [isPrinted, shownColumns],
  );
  const view: DatabaseView = {
    block,
    databases,
    people,
    visibleColumns,
    filteredRows,
    cellOf: cells.cellOf,
    valueOf: cells.valueOf,
    rowLimit: isPrinted ? Number.POSITIVE_INFINITY : drawnRows,
    // With 120 rows, a limit of 50 and 20 drawn so far, `more` is 70 and `coming` is 30. With
    // fewer rows than the limit, `more` falls below zero.
    loadMoreButton: (total) => (
      <LoadMoreButton
        more={total - rowLimit}
        coming={Math.min(total, rowLimit) - drawnRows}
        onPress={() => setRowLimit(rowLimit + rowPageSize)}
      />
    ),
    draggedRowId,
    dragRow,

    change: onUpdate,
    setCell(rowId, columnId, value, newOption) {
      // A value typed into the written row could sort or filter it away under the hands. So the
      // order from before the first such edit is held, and later edits keep that first hold.
      const isWritten = block.columns.some(({ id, type }) => id === columnId && isWrittenType(type));
      if (isWritten && rowId === writtenRowId) {
        setHeld((before) => before ?? { rowId, rows: block.rows, shown: filteredRows });
      }
      // A new option and the cell that uses it go into one edit, the option first, so that one
      // undo takes back both.
      editCells((latest) => {
        const database = newOption === undefined ? latest : addOptionTo(latest, columnId, newOption);
        return writeCells(database, new Map([[rowId, { [columnId]: value }]]), ownSignature());
      });
    },
    setCells(columnId, values) {
      const changes = new Map([...values].map(([rowId, value]) => [rowId, { [columnId]: value }]));
      editCells((latest) => writeCells(addTagsOf(latest, changes), changes, ownSignature()));
    },
    stampRow: (row) => stampRow(row, ownSignature()),
    moveRow: (rowId, targetId, after) =>
      onUpdate((latest) => {
        // Without a result from `moveById` the same object is returned, so a comparison by
        // identity finds no change.
        const rows = moveById(latest.rows, rowId, targetId, after);
        return rows ? { ...latest, rows } : latest;
      }),
    removeRows(ids) {
      table.select([]);
      onUpdate((latest) => removeRows(latest, ids));
    },
    addRow(cells = {}, isOpened = false, template) {
      // Made from the block as drawn, not inside the edit, because the caller gets the row back at
      // once.
      const row = makeRow(block, cells, template);
      // Looks only at the cells handed in, not at those of a template. A row with links needs the
      // edit that sees all databases, not just this one.
      const hasLinks = block.columns.some(({ id, type }) => type === "relation" && cells[id] !== undefined);
      if (hasLinks && actions) {
        actions.updateDatabases((all) => addRows(all, block.id, [row], ownSignature()));
      } else onUpdate((latest) => appendRows(latest, [row]));
      if (isOpened) open(row.id);
      return row;
    },
    insertRowBelow: writeNewRow,
    showRow: (rowId) => open(rowId),
    editTemplate: (templateId) => open(templateId, true),
    newTemplate() {
      const template: Row = { id: newId("row"), cells: defaultRowCells(block) };
      onUpdate((latest) => ({ ...latest, templates: [...(latest.templates ?? []), template] }));
      open(template.id, true);
    },
    addProperty(type, index, name) {
      // Created before the edit, so that the id opened in the table is the one inserted.
      const column = createProperty(block, type, name);
      onUpdate((latest) => insertProperty(latest, column, index));
      // It is set up at its heading, which only a table has.
      if (block.view === "table") table.setOpenAt({ columnId: column.id, part: partFor(type) });
    },
  };
  // Wrapped so that no argument of a caller, such as a click event, is taken for `above`.
  return { view, addRowAtEnd: () => writeNewRow() };
}
