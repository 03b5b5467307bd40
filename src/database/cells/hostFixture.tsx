/*
 * Keeps a handful of databases in memory and mounts React content against them, so that edits made
 * by cells show up as they would in use. Edits made through the context actions and those made
 * through a view all end in one update method, which replaces the databases, rebuilds the index
 * and then wakes the mounted tree. What is drawn reads the index from context, while a view is a
 * picture of the moment it was asked for. Showing comes before closing, which empties the document
 * again.
 */
import { type ReactNode, useSyncExternalStore } from "react";
import { createRoot, type Root } from "react-dom/client";
import type { DatabaseIndex } from "../../model/databaseIndex.ts";
import { getPeople } from "../../model/people.ts";
import type { Column, DatabaseBlock, Row } from "../../model/records.ts";
import {
  BlockPlaceContext,
  type DatabaseActions,
  DatabaseActionsContext,
  DatabaseIndexContext,
} from "../../seams/workspaceContexts.ts";
import { databaseCells } from "../engine/computing/databaseCells.ts";
import { indexOf } from "../engine/databaseFixture.ts";
import { createProperty, insertProperty } from "../engine/properties/schemaChanges.ts";
import { addOptionTo, writeCells } from "../engine/rows/cellEdits.ts";
import type { DatabaseView } from "../views/databaseView.ts";
import { ownSignature } from "../views/ownSignature.ts";
import type { CellHost } from "./cellHost.ts";

/** A workspace of a few databases that cells and properties can be tried in. */
export class TestDatabases {
  #databases: readonly DatabaseBlock[];
  #index: DatabaseIndex;
  readonly #listeners = new Set<() => void>();
  #root: Root | undefined;
  /**
   * Row ids in the order they were opened; the database they belong to is not recorded.
   */
  readonly opened: string[] = [];

  constructor(...databases: DatabaseBlock[]) {
    this.#databases = databases;
    this.#index = indexOf(...databases);
  }

  /**
   * The cast hides the undefined of an unknown id, so callers must pass ids that exist; the two
   * lookups below rest on this one.
   */
  get(databaseId: string): DatabaseBlock {
    return this.#databases.find(({ id }) => id === databaseId) as DatabaseBlock;
  }
  column(databaseId: string, columnId: string): Column {
    return this.get(databaseId).columns.find(({ id }) => id === columnId) as Column;
  }
  row(databaseId: string, rowId: string): Row {
    return this.get(databaseId).rows.find(({ id }) => id === rowId) as Row;
  }

  /**
   * An arrow field, so it can be handed on without its object, and declared before the actions
   * that read it. The index has to be rebuilt before the listeners run, as they compare and draw
   * it.
   */
  readonly update = (databaseId: string, change: (database: DatabaseBlock) => DatabaseBlock): void => {
    this.#databases = this.#databases.map((one) => (one.id === databaseId ? change(one) : one));
    this.#index = indexOf(...this.#databases);
    for (const listener of this.#listeners) listener();
  };

  readonly actions: DatabaseActions = {
    updateDatabase: this.update,
    // Each get reads the current state, so a later step of an edit sees what an earlier one wrote.
    updateDatabases: (edit) => edit({ get: (id) => this.get(id), update: this.update }),
    openRow: (_databaseId, rowId) => this.opened.push(rowId),
    moveDatabase: () => {},
  };

  /**
   * Block, index and computed cells are fixed at the call. Call it again inside the draw function
   * to see later changes.
   */
  view(databaseId: string): DatabaseView {
    const change: DatabaseView["change"] = (edit) => this.update(databaseId, edit);
    const block = this.get(databaseId);
    const cells = databaseCells(block, this.#index, getPeople());
    return {
      block,
      databases: this.#index,
      visibleColumns: block.columns,
      filteredRows: block.rows,
      cellOf: cells.cellOf,
      valueOf: cells.valueOf,
      change,
      setCell: (rowId, columnId, value, option) =>
        change((latest) => {
          // A new option joins the schema in the same change as the value, so no drawing happens
          // with a cell that points to an option not yet there.
          const known = option ? addOptionTo(latest, columnId, option) : latest;
          return writeCells(known, new Map([[rowId, { [columnId]: value }]]), ownSignature());
        }),
      addProperty: (type, index, name) =>
        change((latest) => insertProperty(latest, createProperty(latest, type, name), index)),
      // Cells and properties know nothing of what else layouts are given.
      ...({} as Omit<
        DatabaseView,
        keyof CellHost | "visibleColumns" | "filteredRows" | "valueOf" | "addProperty"
      >),
    };
  }

  show(draw: () => ReactNode): void {
    // Made once per call, outside the component: a new function at each render would make React
    // subscribe anew.
    const subscribe = (listener: () => void) => {
      this.#listeners.add(listener);
      return () => this.#listeners.delete(listener);
    };
    const Shown = () => {
      // The index stays the same object between updates, which React needs to tell that nothing
      // changed.
      const databases = useSyncExternalStore(subscribe, () => this.#index);
      return (
        <DatabaseIndexContext value={databases}>
          <DatabaseActionsContext value={this.actions}>
            <BlockPlaceContext value={{ pageId: "page" }}>{draw()}</BlockPlaceContext>
          </DatabaseActionsContext>
        </DatabaseIndexContext>
      );
    };
    const element = document.body.appendChild(document.createElement("div"));
    this.#root = createRoot(element);
    this.#root.render(<Shown />);
  }

  close(): void {
    // Unmounting comes first, while the nodes are still in place; it also drops the listener.
    this.#root?.unmount();
    document.body.replaceChildren();
  }
}
