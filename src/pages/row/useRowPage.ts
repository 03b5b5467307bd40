import { useSyncExternalStore } from "react";
import type { CellHost } from "../../database/cells/cellHost.ts";
import { databaseCells } from "../../database/engine/computing/databaseCells.ts";
import { addOptionTo } from "../../database/engine/rows/cellEdits.ts";
import { changeRow } from "../../database/engine/rows/rowEdits.ts";
import { stampRow } from "../../database/engine/rows/stampRow.ts";
import { ownSignature } from "../../database/views/ownSignature.ts";
import { useUndoSteps } from "../../database/views/useUndoSteps.ts";
import { followPeople, getPeople } from "../../model/people.ts";
import type { Column, DatabaseBlock, Row } from "../../model/records.ts";
import { useDatabaseIndex } from "../../seams/workspaceContexts.ts";
import { patchRecord } from "../view/pageChanges.ts";
import type { RowPeekProps } from "./rowPeekProps.ts";

/** What the page of a row shows, and how its parts change it. */
export interface RowPage {
  database: DatabaseBlock;
  row: Row;
  isTemplate: boolean;
  /** Nothing may be changed: the row is locked, or the person may only look. */
  isLocked: boolean;
  readOnly: boolean;
  /** Changes the row as it is by then, and notes who did it. */
  change(change: (row: Row) => Row): void;
  /** Replaces fields of the row; those given as undefined go. */
  patch(fields: Partial<Row>): void;
  /** For its cells and properties, which know no row pages. */
  cells: CellHost;
}

export function useRowPage({ request, database, row, view, changeDatabase }: RowPeekProps): RowPage {
  const databases = useDatabaseIndex();
  const people = useSyncExternalStore(followPeople, getPeople);
  const asStep = useUndoSteps();
  const { template = false } = request;
  const { readOnly = false } = view;

  const change: RowPage["change"] = (edit) =>
    changeDatabase((latest) =>
      changeRow(latest, { rowId: row.id, template }, (before) => {
        const after = edit(before);
        return after === before ? before : stampRow(after, ownSignature());
      }),
    );
  const isLocked = readOnly || row.locked === true;
  const setCell = (rowId: string, column: Column["id"], value: Row["cells"][string], option?: string) =>
    asStep(() =>
      changeDatabase((latest) =>
        changeRow(
          option === undefined ? latest : addOptionTo(latest, column, option),
          { rowId, template },
          (before) => stampRow({ ...before, cells: { ...before.cells, [column]: value } }, ownSignature()),
        ),
      ),
    );

  return {
    database,
    row,
    isTemplate: template,
    isLocked,
    readOnly,
    change,
    patch: (fields) => change((before) => patchRecord(before, fields)),
    cells: {
      block: database,
      databases,
      cellOf: databaseCells(database, databases, people).cellOf,
      change: changeDatabase,
      setCell,
    },
  };
}
