import type { DatabaseView } from "../views/databaseView.ts";

/** What the menus and panels of a property need of the view around them; the page of a row makes a small one. */
export type PropertyHost = Pick<DatabaseView, "block" | "databases" | "change">;
