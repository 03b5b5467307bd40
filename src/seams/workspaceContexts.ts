import { createContext, useContext } from "react";
import type { DatabaseIndex } from "../model/databaseIndex.ts";
import type { DatabaseEdits } from "../model/operations/databases.ts";
import type { DatabaseBlock } from "../model/records.ts";

/*
 * What depends on where a component stands: the workspace screen and the page view say it, whatever lies
 * inside them reads it.
 */

/** Changes to databases anywhere in the workspace. */
export interface DatabaseActions {
  updateDatabase(databaseId: string, change: (database: DatabaseBlock) => DatabaseBlock): void;
  /** Several databases in one step of undo: the two sides of a relation. */
  updateDatabases(edit: (databases: DatabaseEdits) => void): void;
  /** Opens a row, or one of the database's row templates, changing page when needed. */
  openRow(databaseId: string, rowId: string, template?: boolean): void;
  /** Asks where to move the database. */
  moveDatabase(databaseId: string): void;
}

export const DatabaseActionsContext = createContext<DatabaseActions | null>(null);
export const useDatabaseActions = (): DatabaseActions | null => useContext(DatabaseActionsContext);

export type DatabaseEditing = Pick<DatabaseActions, "updateDatabases">;

/** Changes the databases on the page that is shown, for hosts that show nothing else of a workspace. */
export const PageDatabasesContext = createContext<DatabaseEditing | null>(null);

/** Changes every database that can be seen here: those of the workspace, else those on the page. */
export function useDatabaseEditing(): DatabaseEditing | null {
  const onPage = useContext(PageDatabasesContext);
  return useDatabaseActions() ?? onPage;
}

/** The place of the blocks being edited: a page, or a row opened inside it. */
export interface BlockPlace {
  pageId: string;
  databaseId?: string;
  rowId?: string;
}

export const BlockPlaceContext = createContext<BlockPlace | null>(null);
export const useBlockPlace = (): BlockPlace | null => useContext(BlockPlaceContext);

/** Whether the page around can only be read: it is locked, or belongs to somebody who lets others read alone. */
export const ReadingContext = createContext(false);
export const useIsOnlyRead = (): boolean => useContext(ReadingContext);

/** Every database of the workspace by id, with the page that holds it. */
export const DatabaseIndexContext = createContext<DatabaseIndex>(new Map());
export const useDatabaseIndex = (): DatabaseIndex => useContext(DatabaseIndexContext);

/** Asks for the notes password while pages hide behind it; null when everything may be seen. */
export const UnlockNotesContext = createContext<(() => void) | null>(null);

/** Begins a new step of undo where the open workspace does not keep the history. */
export const StartUndoStepContext = createContext<(() => void) | null>(null);

export interface RowOpenRequest {
  /** The database block. */
  blockId: string;
  rowId: string;
  mode?: "side" | "center" | "full";
  /** The id names a row template. */
  template?: boolean;
}

/** Opens a row of a database on the page beside or over it. */
export const RowOpenContext = createContext<((request: RowOpenRequest) => void) | null>(null);
export const useRowOpen = () => useContext(RowOpenContext);
