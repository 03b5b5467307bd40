import type { DatabaseView } from "../views/databaseView.ts";

/** What a cell needs of the view around it. Where there is no view, as on the page of a row, a small one does. */
export type CellHost = Pick<DatabaseView, "block" | "databases" | "cellOf" | "change" | "setCell">;
